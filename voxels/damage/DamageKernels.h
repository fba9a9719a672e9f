#pragma once

#include "engine/jobs/NativeList.h"
#include "voxels/grid/NativeArray3d.h"
#include "voxels/grid/RemovedVoxel.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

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

/// How the cells of a grid lie among others of the same size with parallel axes: moved, turned, mirrored.
struct LatticeMap
{
    std::array<Engine::IVec3, 3> Steps{{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}}; // where the grid's own axes point
    Engine::IVec3 Offset{0};                                               // of its cell (0, 0, 0)

    Engine::IVec3 FromGrid(Engine::IVec3 cell) const
    {
        return Offset + cell.x * Steps[0] + cell.y * Steps[1] + cell.z * Steps[2];
    }

    Engine::IVec3 ToGrid(Engine::IVec3 cell) const;

    bool IsTurned() const { return Steps[0].x != 1 || Steps[1].y != 1; }
};

/// Grids that are damaged as if they were one: their cells have the same size and lie in one lattice. The cells of the
/// sheet are those of its first grid, continued without end.
struct DamageSheet
{
    struct Member
    {
        VoxelGrid Voxels;
        Engine::NativeList<RemovedVoxel> Result;
        std::span<const std::uint64_t> SupportMask;
        LatticeMap Place;
        DamageMutationBounds Recolored = {}; // found by the damage
    };

    float CellSize = 1;                        // in cells of the first sheet
    Engine::Vec3 LocalCenter;                  // the centre of cell (x, y, z) is (x + 0.5, y + 0.5, z + 0.5)
    Engine::IVec3 RoiMin, RoiSize;             // where colour may go
    Engine::IVec3 DamageRoiMin, DamageRoiSize; // where cells may go
    std::vector<Member> Members;
};

/// Two cells of different sheets that touch: the face of each is covered, and damage goes on from one to the other.
struct DamageSheetContact
{
    struct End
    {
        int Sheet = -1; // -1 where it doesn't count: out of reach
        Engine::IVec3 Cell{0};
        int Face = -1; // 2 · axis, and 1 more towards its end; -1 when it can't be told
    };

    End A, B;
};

/// Takes material off the exposed surface, layer by layer, within an ellipsoid: `Radius` wide, `PenetrationDepth` deep.
/// Without any surface in reach it hollows out a ball of that depth. Colour creeps on from the hole through the
/// material. Lengths are cells of the first sheet, and each layer counts as one of these.
struct SurfaceDepthDamage
{
    /// Memory that all requests share.
    struct Scratch
    {
        std::vector<std::uint64_t> Bits;
    };

    int Radius = 0;
    float PenetrationDepth = 0;
    float FillDistance = 0;
    Engine::Color32 FillColor;
    bool ApplyColorFill = false;
    std::span<DamageSheet> Sheets;
    std::span<const DamageSheetContact> Contacts;

    void Execute(Scratch& scratch) const;
};

/// The same for one grid.
struct SurfaceDepthDamageVoxelsJob
{
    using Scratch = SurfaceDepthDamage::Scratch;

    int Radius = 0;
    float PenetrationDepth = 0;
    float FillDistance = 0;
    Engine::Vec3 LocalCenter;
    Engine::IVec3 RoiMin, RoiSize;
    Engine::IVec3 DamageRoiMin, DamageRoiSize;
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
