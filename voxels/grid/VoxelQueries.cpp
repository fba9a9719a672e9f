/*
 * Sums up removed voxels, copies them into a grid of their own and looks for solid cells in a box.
 * The two Summarize functions give equal results for the same cells, whether these come as a list
 * or as the solid part of a grid. Where a grid is read, a cell value of 0 means empty.
 */
#include "voxels/grid/VoxelQueries.h"

#include "voxels/grid/Voxel.h"

#include <limits>

namespace Cindrel
{

using namespace Engine;

void RemovedVoxelReductions::CalculateBounds(std::span<const RemovedVoxel> voxels, IVec3& min, IVec3& max)
{
    min = IVec3(std::numeric_limits<int>::max());
    max = IVec3(std::numeric_limits<int>::min());
    for (const RemovedVoxel& voxel : voxels)
    {
        min = Min(min, voxel.Position());
        max = Max(max, voxel.Position());
    }
}

RemovedVoxelSummary RemovedVoxelReductions::Summarize(std::span<const RemovedVoxel> voxels)
{
    RemovedVoxelSummary summary;
    // Without voxels the bounds are reversed extremes, and max - min would overflow.
    if (voxels.empty()) return summary;
    IVec3 max;
    CalculateBounds(voxels, summary.BoundsMin, max);
    summary.Count = static_cast<int>(voxels.size());
    // Both ends count: x from 3 to 7 is 5 cells wide, hence the 1.
    summary.BoundsSize = max - summary.BoundsMin + IVec3(1);
    for (const RemovedVoxel& voxel : voxels)
    {
        summary.PositionSumX += voxel.X;
        summary.PositionSumY += voxel.Y;
        summary.PositionSumZ += voxel.Z;
    }
    return summary;
}

RemovedVoxelSummary RemovedVoxelReductions::Summarize(const VoxelGrid& voxels)
{
    RemovedVoxelSummary summary;
    IVec3 min(std::numeric_limits<int>::max()), max(std::numeric_limits<int>::min());
    const std::uint32_t* cells = voxels.NativeArray.Data();
    for (int z = 0; z < voxels.SizeZ; z++)
        for (int y = 0; y < voxels.SizeY; y++)
            for (int x = 0; x < voxels.SizeX; x++)
            {
                // The pointer moves on for empty cells too, which keeps it in step with x, y and
                // z. The loops must nest as the cells are stored, x innermost.
                if (*cells++ == 0) continue;
                const IVec3 cell(x, y, z);
                min = Min(min, cell);
                max = Max(max, cell);
                summary.Count++;
                summary.PositionSumX += x;
                summary.PositionSumY += y;
                summary.PositionSumZ += z;
            }
    if (summary.Count == 0) return summary;
    summary.BoundsMin = min;
    summary.BoundsSize = max - min + IVec3(1);
    return summary;
}

void RemovedVoxelReductions::FillFragmentData(std::span<const RemovedVoxel> voxels, IVec3 min, const VoxelGrid& data)
{
    // Cells of data that no voxel falls on keep what they held. Each position less min must lie
    // inside data.
    for (const RemovedVoxel& voxel : voxels)
        data(voxel.X - min.x, voxel.Y - min.y, voxel.Z - min.z) = CleanVoxel(voxel.EncodedVoxel);
}

bool VoxelRegionQuery::HasOccupiedVoxel(const VoxelGrid& voxels, IVec3 minimum, IVec3 size)
{
    // Four rows from 10 on have their middle at 11 and are visited as 11, 12, 10, 13. The middle
    // is rounded down because OutwardCoordinate steps up first; rounded up, an even size would
    // leave the box.
    const int middleY = minimum.y + (size.y - 1) / 2, middleZ = minimum.z + (size.z - 1) / 2;
    for (int stepZ = 0; stepZ < size.z; stepZ++)
        for (int stepY = 0; stepY < size.y; stepY++)
        {
            const std::uint32_t* row =
                &voxels(minimum.x, OutwardCoordinate(middleY, stepY), OutwardCoordinate(middleZ, stepZ));
            std::uint32_t any = 0;
            for (int x = 0; x < size.x; x++)
                any |= row[x];
            if (any) return true;
        }
    return false;
}

} // namespace Cindrel
