#pragma once

#include "voxels/grid/NativeArray3d.h"
#include "voxels/grid/Voxel.h"
#include "voxels/mesh/VoxelQuad.h"

#include <vector>

/// The quads of a grid, found cell by cell: slow, and plain enough to be believed.
inline std::vector<Cindrel::VoxelQuad> MeshPlainly(const Cindrel::VoxelGrid& grid, bool ignoreColor)
{
    using namespace Cindrel;
    const int sizes[3] = {grid.SizeX, grid.SizeY, grid.SizeZ};
    std::vector<VoxelQuad> quads;
    for (int axis = 0; axis < 3; axis++)
        for (int plane = 0; plane <= sizes[axis]; plane++)
        {
            const int width = sizes[axis == 0 ? 1 : 0], height = sizes[axis == 2 ? 1 : 2];
            const auto place = [&](int layer, int w, int h) {
                return axis == 0   ? Engine::IVec3(layer, w, h)
                       : axis == 1 ? Engine::IVec3(w, layer, h)
                                   : Engine::IVec3(w, h, layer);
            };
            const auto key = [&](int layer, int w, int h) -> std::uint32_t {
                if (layer < 0 || layer >= sizes[axis]) return 0;
                const Engine::IVec3 cell = place(layer, w, h);
                const std::uint32_t voxel = grid(cell.x, cell.y, cell.z);
                return IsEmpty(voxel) ? 0 : (ignoreColor ? 0 : voxel & 0xFFFFFF00) | 2;
            };
            std::vector<bool> covered[2] = {std::vector<bool>(width * height), std::vector<bool>(width * height)};
            for (int h = 0; h < height; h++)
                for (int w = 0; w < width; w++)
                {
                    const bool below = key(plane - 1, w, h), above = key(plane, w, h);
                    if (below == above || covered[below][w + width * h]) continue;
                    const int owner = below ? plane - 1 : plane;
                    const std::uint32_t seed = key(owner, w, h);
                    const auto joins = [&](int x, int y) {
                        return !covered[below][x + width * y] && key(owner, x, y) == seed;
                    };
                    int wide = 1, high = 1;
                    while (w + wide < width && joins(w + wide, h))
                        wide++;
                    const auto rowJoins = [&](int y) {
                        for (int x = w; x < w + wide; x++)
                            if (!joins(x, y)) return false;
                        return true;
                    };
                    while (h + high < height && rowJoins(h + high))
                        high++;
                    for (int y = h; y < h + high; y++)
                        for (int x = w; x < w + wide; x++)
                            covered[below][x + width * y] = true;
                    quads.push_back(VoxelQuad::Create(axis, below, place(plane, w, h), wide, high, seed));
                }
        }
    return quads;
}
