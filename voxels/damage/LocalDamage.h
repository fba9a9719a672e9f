#pragma once

#include "voxels/damage/DamageKernels.h"
#include "voxels/damage/VoxelDamageRequest.h"
#include "voxels/grid/VoxelAnchors.h"

#include <optional>

namespace Cindrel
{

class VoxelsContainer;

/// One damage request as one voxel object meets it: in its own cells. The object may be scaled, the same on all axes.
class LocalDamage
{
public:
    LocalDamage(VoxelsContainer& container, const VoxelDamageRequest& request);

    struct Region
    {
        Engine::IVec3 Min{0}, Size{0};

        std::int64_t CellCount() const { return static_cast<std::int64_t>(Size.x) * Size.y * Size.z; }
    };

    /// All cells of a box whose centre lies within the extent on each axis. Without any the size is 0.
    static Region RegionAround(Engine::Vec3 center, float extent, Engine::IVec3 min, Engine::IVec3 size);

    /// It goes layer by layer, instead of taking everything in reach.
    static bool TakesSurface(const DamageShape& shape);

    /// World units a cell.
    static float CellSize(const VoxelsContainer& container);

    // Lengths and places in cells. They are rounded to a small part of one: transforms add errors, and an object breaks
    // the same however it is turned.
    static float InCells(float length, float cellSize);
    static Engine::Vec3 InCells(Engine::Vec3 worldPoint, const VoxelsContainer& container);

    /// A box around all cells that could go. None when that can't be told.
    std::optional<Region> FindRegion() const;

    /// Changes the cells at once. Those that went are appended in the order z, y, x; cells in the mask stay. Gives a
    /// box around all whose colour may have changed.
    DamageMutationBounds Execute(const Engine::NativeList<RemovedVoxel>& removed,
                                 std::span<const std::uint64_t> supportMask) const;

private:
    Region RegionAround(float extent) const;
    DamageMutationBounds ExecuteSphere(const Engine::NativeList<RemovedVoxel>& removed,
                                       std::span<const std::uint64_t> supportMask) const;
    DamageMutationBounds ExecuteSurface(const Engine::NativeList<RemovedVoxel>& removed,
                                        std::span<const std::uint64_t> supportMask) const;

    VoxelsContainer& container;
    const DamageShape& shape;
    const Engine::Color32 fillColor;
    const float scale; // world units a cell
    const Engine::Vec3 center;
    const float radius, fillDistance; // in cells
};

/// Tells everybody who looks at an object's cells that these were removed, and that others in a box were recoloured.
void ReportRemovedVoxels(VoxelsContainer& container, RemovedVoxelBuffer removed,
                         VoxelObserverCallbackQueue& callbackQueue, const DamageMutationBounds& recolored = {});

} // namespace Cindrel
