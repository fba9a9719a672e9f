#pragma once

#include "engine/jobs/NativeArray.h"
#include "game/lighting/voxels/VoxelGIGrid.h"

#include <cstdint>
#include <span>

namespace KV
{

/// Which cells are solid, as jobs read it. Copies share the memory.
struct VoxelGIGridData
{
    explicit VoxelGIGridData(const VoxelGIGrid& grid = {})
        : Size(grid.Size), BrickSize(grid.BrickSize), BlockSize((BrickSize + IVec3(3)) / 4),
          Occupancy(grid.CellCount()), Bricks(grid.BrickCount()), Blocks(BlockSize.x * BlockSize.y * BlockSize.z)
    {}

    IVec3 Size, BrickSize, BlockSize;
    NativeArray<std::uint8_t> Occupancy; // of each cell: 0, or the code of its colour
    NativeArray<std::uint64_t> Bricks;   // a bit for each solid cell, x fastest
    NativeArray<std::uint64_t> Blocks;   // of four by four by four bricks: a bit for each that isn't empty

    /// Which of its cells are solid.
    void SetBrick(IVec3 brick, std::uint64_t solid) const;

    bool IsInside(IVec3 cell) const
    {
        return cell.x >= 0 && cell.y >= 0 && cell.z >= 0 && cell.x < Size.x && cell.y < Size.y && cell.z < Size.z;
    }

    std::uint8_t At(IVec3 cell) const { return Occupancy[VoxelGIGrid::Index(cell, Size)]; }

    bool IsSolid(IVec3 cell) const { return IsInside(cell) && At(cell) != 0; }
};

/// Where a ray enters a solid cell. Distances are in cells, for directions of length 1.
struct VoxelGIHit
{
    IVec3 Cell;
    IVec3 PreviousCell; // on the near side of the face
    int Axis = 0;       // of the face
    float Distance = 0;
};

/// Rays through the cells, and other sums that all jobs share. One unit is one cell.
namespace VoxelGITracing
{

constexpr int AlbedoCodes = 129; // 0 is none

/// The bit of a cell in its brick, or of a brick in its block.
constexpr int MemberOf(IVec3 in)
{
    return in.x + 4 * (in.y + 4 * in.z);
}

std::uint8_t EncodeAlbedo(std::uint32_t voxel);
void CreateAlbedoTable(std::span<Vec3> albedo);

/// False when the ray leaves the grid or is too long. The cell in which it starts isn't tested.
bool Trace(const VoxelGIGridData& grid, Vec3 origin, Vec3 direction, float maxDistance, VoxelGIHit& hit);

/// Where the ray is inside the grid; false when it never is, ahead of its origin.
bool ClipToGrid(Vec3 origin, Vec3 direction, IVec3 size, float& enter, float& exit);

/// All directions on a square, upwards in its middle.
Vec2 EncodeOctahedral(Vec3 direction);
Vec3 DecodeOctahedral(Vec2 place);

/// Evenly spread over all sides, from above to below.
void CreateSphereDirections(std::span<Vec3> directions);

inline float Luminance(Vec3 color)
{
    return 0.2126f * color.x + 0.7152f * color.y + 0.0722f * color.z;
}

} // namespace VoxelGITracing

} // namespace KV
