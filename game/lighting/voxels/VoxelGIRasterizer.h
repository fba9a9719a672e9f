#pragma once

#include "game/lighting/voxels/VoxelGITracing.h"
#include "voxels/grid/NativeArray3d.h"

#include <memory>
#include <vector>

namespace KV
{

/// A voxel object as the light sees it.
struct VoxelGISource
{
    Cindrel::VoxelGrid Voxels;
    Matrix4 LocalToGrid; // from its cells to those of the light
    Box Bounds;          // in cells of the light

    VoxelGISource(Cindrel::VoxelGrid voxels, const Matrix4& localToWorld, const VoxelGIGrid& grid);
};

/// Fills bricks of the grid anew from the voxels of all objects. A cell is solid when the middle of a voxel lies in it,
/// and has the colour of the last one: by the order of the sources, then by z, y and x.
///
/// A layer of bricks is worked on by itself, so nobody waits for anybody.
struct VoxelGIRasterizeJob
{
    VoxelGIGridData Grid;
    VoxelGIRegion Bricks;
    std::shared_ptr<const std::vector<VoxelGISource>> Sources;

    void Execute(int layer) const;

private:
    void Draw(const VoxelGISource& source, const VoxelGIRegion& cells) const;
    void DrawUpright(const VoxelGISource& source, const VoxelGIRegion& cells, const VoxelGIRegion& voxels) const;
    void DrawTurned(const VoxelGISource& source, const VoxelGIRegion& cells, const VoxelGIRegion& voxels) const;
    void CountBricks(int z) const;
};

} // namespace KV
