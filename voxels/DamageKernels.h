#pragma once

#include "engine/jobs/NativeList.h"
#include "voxels/NativeArray3d.h"
#include "voxels/RemovedVoxel.h"

#include <cstdint>
#include <span>

namespace Cindrel
{

/// A box of cells, both ends included; one with a maximum below its minimum is invalid.
struct DamageMutationBounds
{
    Engine::IVec3 Min{0}, Max{-1};

    bool IsValid() const { return Max.x >= Min.x && Max.y >= Min.y && Max.z >= Min.z; }

    bool operator==(const DamageMutationBounds&) const = default;
};

// What one damage request does to the cells of one grid. Removed cells are appended to `Result` in the order z, y, x.
// Cells whose bit in `SupportMask` is set stay; an empty mask protects nothing. Everything is clipped to the grid.

/// Empties the cells within a whole number of cells around one of them.
struct DamageVoxelsJob
{
    int Radius = 0;
    Engine::IVec3 LocalPoint;
    VoxelGrid Voxels;
    Engine::NativeList<RemovedVoxel> Result;
    std::span<const std::uint64_t> SupportMask;

    void Execute() const;
};

/// The same, and scorches the rim of the hole: most at its wall, not at all `FillDistance` cells further out.
struct DamageAndFillVoxelsJob
{
    int Radius = 0;
    float FillDistance = 0;
    Engine::IVec3 LocalPoint;
    Engine::Color32 FillColor;
    VoxelGrid Voxels;
    Engine::NativeList<RemovedVoxel> Result;
    std::span<const std::uint64_t> SupportMask;

    /// A box around all cells whose colour may have changed. When nothing was removed, none was.
    DamageMutationBounds Execute() const;

private:
    DamageMutationBounds FillShell() const;
};

/// Takes material off the exposed surface, layer by layer, within an ellipsoid: `Radius` wide, `PenetrationDepth` deep.
/// Without any surface in reach it hollows out a ball of that depth. Colour creeps on from the hole through the
/// material.
struct SurfaceDepthDamageVoxelsJob
{
    /// Memory that all requests share.
    struct Scratch
    {
        std::vector<std::uint64_t> Bits;
    };

    int Radius = 0;
    float PenetrationDepth = 0;
    float FillDistance = 0;
    Engine::Vec3 LocalCenter;                  // the centre of cell (x, y, z) is (x + 0.5, y + 0.5, z + 0.5)
    Engine::IVec3 RoiMin, RoiSize;             // where colour may go
    Engine::IVec3 DamageRoiMin, DamageRoiSize; // where cells may go
    Engine::Color32 FillColor;
    bool ApplyColorFill = false;
    VoxelGrid Voxels;
    Engine::NativeList<RemovedVoxel> Result;
    std::span<const std::uint64_t> SupportMask;

    /// The box of the cells whose colour changed.
    DamageMutationBounds Execute(Scratch& scratch) const;
};

/// Whether a fill changes anything: white doesn't, nor does one without an end.
bool HasFill(Engine::Color32 color, float distance);

/// New value of a cell that is tinted by `weight`, from 0 to 1. Black stays material.
std::uint32_t TintVoxel(std::uint32_t voxel, Engine::Color32 fill, float weight);

} // namespace Cindrel
