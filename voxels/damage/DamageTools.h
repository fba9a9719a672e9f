#pragma once

#include "engine/core/Math.h"
#include "voxels/grid/NativeArray3d.h"
#include "voxels/grid/RemovedVoxel.h"
#include "voxels/grid/VoxelBitMask.h"

// What all damage kernels need.

namespace Cindrel
{

struct NoVoxelProtectionFilter
{
    static bool IsProtected(std::int64_t) { return false; }
};

struct VoxelSupportMaskFilter
{
    std::span<const std::uint64_t> mask;

    bool IsProtected(std::int64_t cell) const { return IsBitSet(mask, static_cast<int>(cell)); }
};

/// Calls work(filter) with the filter that the mask asks for, so that unprotected grids pay nothing.
template <class Work>
auto WithFilter(std::span<const std::uint64_t> mask, Work work)
{
    return mask.empty() ? work(NoVoxelProtectionFilter{}) : work(VoxelSupportMaskFilter{mask});
}

/// Lists the solid cells from `first` to `last` in one row, and empties them if asked. Protected ones stay.
template <class Filter>
void TakeFromRow(const VoxelGrid& grid, int first, int last, int y, int z,
                 const Engine::NativeList<RemovedVoxel>& taken, Filter filter, bool clears = true)
{
    // Room for the whole row; a cell that doesn't count is overwritten by the next.
    const int start = taken.Length();
    taken.Resize(start + last - first + 1);
    RemovedVoxel* next = taken.begin() + start;
    const std::int64_t row = grid.CoordToIndex(0, y, z);
    std::uint32_t* const cells = grid.NativeArray.Data() + row;
    for (int x = first; x <= last; x++)
    {
        const std::uint32_t voxel = cells[x];
        const bool goes = voxel != 0 && !filter.IsProtected(row + x);
        *next = {x, y, z, voxel};
        next += goes;
        cells[x] = goes && clears ? 0 : voxel;
    }
    taken.Resize(static_cast<int>(next - taken.begin()));
}

inline constexpr float PerChannel = 0.003921569f; // 1 / 255

/// Rounds to the nearest integer, halves to the even one. Right for the small numbers that channels are.
inline std::uint32_t RoundChannel(float value)
{
    constexpr float magic = 12582912; // 1.5 * 2^23: what follows the point drops out of the mantissa
    return __builtin_bit_cast(std::uint32_t, value + magic) & 0xFF;
}

/// Mixes a colour into cells: not at all with weight 0, and fully with 1. Black stays material.
struct Tint
{
    explicit Tint(Engine::Color32 fill)
        : red(static_cast<float>(fill.r) * PerChannel - 1), green(static_cast<float>(fill.g) * PerChannel - 1),
          blue(static_cast<float>(fill.b) * PerChannel - 1)
    {}

    std::uint32_t Apply(std::uint32_t voxel, float weight) const
    {
        const std::uint32_t r = RoundChannel((red * weight + 1) * static_cast<float>(static_cast<int>(voxel >> 24)));
        const std::uint32_t g =
            RoundChannel((green * weight + 1) * static_cast<float>(static_cast<int>(voxel >> 16 & 255)));
        const std::uint32_t b =
            RoundChannel((blue * weight + 1) * static_cast<float>(static_cast<int>(voxel >> 8 & 255)));
        const std::uint32_t color = r << 24 | g << 16 | b << 8;
        return color | (voxel & 255) | (color == 0 ? 64 : 0);
    }

    float red, green, blue;
};

} // namespace Cindrel
