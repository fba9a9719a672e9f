#pragma once

#include "voxels/grid/NativeArray3d.h"
#include "voxels/grid/RemovedVoxel.h"

#include <span>

namespace Cindrel
{

struct RemovedVoxelSummary
{
    int Count = 0;
    Engine::IVec3 BoundsMin, BoundsSize;
    std::int64_t PositionSumX = 0, PositionSumY = 0, PositionSumZ = 0; // divided by the count: the centre

    bool operator==(const RemovedVoxelSummary&) const = default;
};

namespace RemovedVoxelReductions
{

/// Both ends included; for no voxels the minimum lies above the maximum.
void CalculateBounds(std::span<const RemovedVoxel> voxels, Engine::IVec3& min, Engine::IVec3& max);

RemovedVoxelSummary Summarize(std::span<const RemovedVoxel> voxels);

/// Of all solid cells, as if they had been removed.
RemovedVoxelSummary Summarize(const VoxelGrid& voxels);

/// Puts the voxels into a grid of their own whose first cell is `min`.
void FillFragmentData(std::span<const RemovedVoxel> voxels, Engine::IVec3 min, const VoxelGrid& data);

} // namespace RemovedVoxelReductions

namespace VoxelRegionQuery
{

/// Whether anything is in the box, which lies inside the grid. It looks from the middle outwards.
bool HasOccupiedVoxel(const VoxelGrid& voxels, Engine::IVec3 minimum, Engine::IVec3 size);

/// middle, middle + 1, middle - 1, middle + 2, …
constexpr int OutwardCoordinate(int middle, int step)
{
    return step % 2 ? middle + (step + 1) / 2 : middle - (step + 1) / 2;
}

} // namespace VoxelRegionQuery

} // namespace Cindrel
