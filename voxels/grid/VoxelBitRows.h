#pragma once

#include "voxels/grid/NativeArray3d.h"

#include <cstddef>
#include <cstdint>
#include <vector>

namespace Cindrel
{

/// One layer of cells as rows of bits, 64 cells a word: which are solid, and which have the colour of the next cell in
/// their row. Rows run along the width of the planes beside the layer.
struct VoxelLayer
{
    const std::uint64_t* Solid = nullptr; // null: the layer lies outside the grid
    const std::uint64_t* SameNext = nullptr;
    std::ptrdiff_t RowStride = 0; // words from one row to the next

    explicit operator bool() const { return Solid != nullptr; }
};

/// The bits of a whole grid, made once and shared by all that mesh it.
class VoxelBitRows
{
public:
    explicit VoxelBitRows(const VoxelGrid& grid);

    /// Makes those of the layers from firstZ on. Threads may do different ones at once.
    void Fill(int firstZ, int countZ);

    VoxelLayer Layer(int axis, int index) const;

private:
    VoxelGrid grid;
    int wordsX, wordsY;
    Engine::NativeArray<std::uint64_t> solidX, sameX; // rows along x, for y and z planes
    Engine::NativeArray<std::uint64_t> solidY, sameY; // rows along y, for x planes
};

/// The bits of one layer, for whoever needs only a few.
class VoxelLayerRows
{
public:
    /// A layer outside the grid is empty.
    void Fill(const VoxelGrid& grid, int axis, int index);

    VoxelLayer Layer() const { return isInside ? VoxelLayer{solid.data(), same.data(), words} : VoxelLayer{}; }

private:
    bool isInside = false;
    int words = 0;
    std::vector<std::uint64_t> solid, same;
};

} // namespace Cindrel
