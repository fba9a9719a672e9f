#pragma once

#include "game/lighting/voxels/VoxelGITracing.h"

namespace KV
{

/// How open each cell is to its surroundings: 255 in the open air and on a flat floor, less in corners, 0 where all is
/// solid. A solid cell has the mean of the air that touches it, so that surfaces find a value.
///
/// First the solid cells of each square across are counted, then those of cubes, then the solid cells take theirs.
struct VoxelGIOcclusion
{
    VoxelGIOcclusion(VoxelGIGridData grid, NativeArray<std::uint8_t> openness, int radius, const VoxelGIRegion& cells);

    /// The whole bricks whose openness depends on the cells.
    static VoxelGIRegion CellsAround(const VoxelGIRegion& cells, int radius, IVec3 size);

    /// One layer along z of SumsRegion.
    void SumSquares(int layer) const;

    /// One layer along y of Cells.
    void FindOpenness(int layer) const;

    /// One layer along z of bricks.
    void FillSolid(int layer) const;

    VoxelGIGridData Grid;
    NativeArray<std::uint8_t> Openness;
    int Radius;
    VoxelGIRegion Cells, SumsRegion;
    NativeArray<std::uint8_t> Sums;
};

} // namespace KV
