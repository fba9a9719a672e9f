#pragma once

#include <bit>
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

/// The bits of a whole grid, made once and shared by all that mesh it. Threads may fill different layers of z at once.
class VoxelBitRows
{
public:
    VoxelBitRows() = default;

    void Resize(int sizeX, int sizeY, int sizeZ);

    /// The layers from firstZ on. Without colours every cell has the colour of its neighbour.
    void Fill(const std::uint32_t* voxels, int firstZ, int countZ, bool ignoreColor);

    VoxelLayer Layer(int axis, int index) const;

private:
    int sizeX = 0, sizeY = 0, sizeZ = 0;
    int wordsX = 0, wordsY = 0;
    std::vector<std::uint64_t> solidX, sameX; // rows along x, for y and z planes
    std::vector<std::uint64_t> solidY, sameY; // rows along y, for x planes
};

/// The bits of one layer, for whoever needs only a few.
class VoxelLayerRows
{
public:
    void Fill(const std::uint32_t* voxels, int sizeX, int sizeY, int sizeZ, int axis, int index, bool ignoreColor);

    VoxelLayer Layer() const { return {solid.data(), same.data(), words}; }

private:
    int words = 0;
    std::vector<std::uint64_t> solid, same;
};

} // namespace Cindrel
