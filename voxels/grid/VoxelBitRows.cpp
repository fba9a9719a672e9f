/*
 * Reduces voxels to rows of bits that tell which cells are solid and which have the colour of
 * their next neighbour. LookAt compares 16 cells at a time into words of 64. VoxelBitRows does
 * this for whole layers along z and gets its rows along y by transposing those along x, so the
 * cells are read in memory order. Its Fill has to cover a layer before the bits from Layer mean
 * anything. VoxelLayerRows works out one layer on any axis into its own storage.
 */
#include "voxels/grid/VoxelBitRows.h"

#include "voxels/grid/Voxel.h"
#include "voxels/grid/VoxelBitMask.h"

#include <algorithm>
#include <cstring>

namespace Cindrel
{

using namespace Engine;

namespace
{

constexpr int Lanes = 16;
using Cells = std::uint32_t __attribute__((ext_vector_type(Lanes)));
using Marks = std::int32_t __attribute__((ext_vector_type(Lanes))); // -1 or 0, as comparisons give them
using Bytes = signed char __attribute__((ext_vector_type(Lanes)));
using Bits = bool __attribute__((ext_vector_type(Lanes)));

/// By way of bytes, whose signs every processor gathers with one instruction.
std::uint64_t Pack(const Marks& marks)
{
    // Marks of -1 and 0 keep their value in a byte. The first lane ends up in the lowest bit.
    const Bytes bytes = __builtin_convertvector(marks, Bytes);
    return __builtin_bit_cast(std::uint16_t, __builtin_convertvector(bytes < 0, Bits));
}

// Both look at 16 cells.

std::uint64_t SolidOf(const std::uint32_t* cells)
{
    Cells mine;
    std::memcpy(&mine, cells, sizeof(mine));
    return Pack(mine > TransientFaceFlagsMask);
}

std::uint64_t SameOf(const std::uint32_t* cells, const std::uint32_t* others)
{
    Cells mine, theirs;
    std::memcpy(&mine, cells, sizeof(mine));
    std::memcpy(&theirs, others, sizeof(theirs));
    // An XOR of at most 0xFF means equal colour bytes, whatever the low 8 bits hold. Empty 0 and
    // black 0x40 therefore count as the same, and only Solid tells them apart.
    return Pack((mine ^ theirs) <= ~ColorMask);
}

/// What up to 64 cells of a row look like beside the next one in the row, and beside those at `above`.
struct Word
{
    std::uint64_t Solid = 0, SameNext = 0, SameAbove = 0;
};

/// Nothing is read from `end` on. The last cell's SameNext means nothing.
Word LookAt(const std::uint32_t* cells, const std::uint32_t* above, int count, const std::uint32_t* end)
{
    Word word;
    for (int x = 0; x < count; x += Lanes)
    {
        // One more than 16, since SameNext compares cells 1 to 16 with cells 0 to 15.
        std::uint32_t last[Lanes + 1] = {}, lastAbove[Lanes] = {};
        const std::uint32_t *mine = cells + x, *theirs = above + x;
        // With 16 or fewer cells left before `end`, reading the 17th would run over. The rest is
        // then copied into zeroed buffers; the later of the two pointers decides, as it gets there
        // first.
        if (end - std::max(mine, theirs) <= Lanes)
        {
            std::copy(mine, cells + count, last);
            std::copy(theirs, above + count, lastAbove);
            mine = last;
            theirs = lastAbove;
        }
        word.Solid |= SolidOf(mine) << x;
        word.SameNext |= SameOf(mine, mine + 1) << x;
        word.SameAbove |= SameOf(mine, theirs) << x;
    }
    // The last group of 16 may reach into the following row, so its bits are cut off. A count of
    // 64 is left out because shifting by 64 is undefined. The two Same words keep such stray bits.
    if (count < 64) word.Solid &= (std::uint64_t(1) << count) - 1;
    return word;
}

/// Turns 64 words of 64 bits about their diagonal: bit x of word y becomes bit y of word x.
void Transpose(std::uint64_t (&words)[64])
{
    std::uint64_t mask = 0x00000000FFFFFFFF;
    // Swaps ever smaller squares: 32 bits, then 16, down to 1. The mask follows the size, from
    // 0x00000000FFFFFFFF to 0x0000FFFF0000FFFF and so on.
    for (int size = 32; size > 0; size /= 2, mask ^= mask << size)
        for (int block = 0; block < 64; block += 2 * size)
            for (int i = block; i < block + size; i++)
            {
                // Holds the bits in which the high half of one word and the low half of its
                // partner differ; XOR into both exchanges the halves.
                const std::uint64_t swapped = (words[i] >> size ^ words[i + size]) & mask;
                words[i] ^= swapped << size;
                words[i + size] ^= swapped;
            }
}

/// Turns `height` rows of `width` bits into `width` rows of `height` bits.
void Transpose(const std::uint64_t* from, int width, int height, std::uint64_t* to)
{
    const int wordsWide = GetBitWordCount(width), wordsHigh = GetBitWordCount(height);
    std::uint64_t block[64];
    for (int blockY = 0; blockY < wordsHigh; blockY++)
        for (int blockX = 0; blockX < wordsWide; blockX++)
        {
            // With 100 x 70 bits the last block has 70 - 64 = 6 rows and 100 - 64 = 36 columns.
            const int rows = std::min(64, height - 64 * blockY), columns = std::min(64, width - 64 * blockX);
            for (int i = 0; i < rows; i++)
                block[i] = from[(64 * blockY + i) * wordsWide + blockX];
            // Missing rows count as zeros, so the unused high bits of each turned row are 0. Stray
            // bits past `width` land in columns that aren't written.
            std::fill(block + rows, block + 64, 0);
            Transpose(block);
            for (int i = 0; i < columns; i++)
                to[(64 * blockX + i) * wordsHigh + blockY] = block[i];
        }
}

} // namespace

// Each row starts on a new word, so a width of 100 takes 2 words per row. Only the storage is set
// up here.
VoxelBitRows::VoxelBitRows(const VoxelGrid& grid)
    : grid(grid), wordsX(GetBitWordCount(grid.SizeX)), wordsY(GetBitWordCount(grid.SizeY)),
      solidX(wordsX * grid.SizeY * grid.SizeZ, Fill::None), sameX(solidX.Length(), Fill::None),
      solidY(wordsY * grid.SizeX * grid.SizeZ, Fill::None), sameY(solidY.Length(), Fill::None)
{}

void VoxelBitRows::Fill(int firstZ, int countZ)
{
    const int layerX = wordsX * grid.SizeY, layerY = wordsY * grid.SizeX;
    // Needed just until it is turned, hence one layer, reused for each z. Everything else written
    // belongs to layer z alone, so separate ranges of z don't touch each other's words.
    std::vector<std::uint64_t> sameAbove(layerX);
    for (int z = firstZ; z < firstZ + countZ; z++)
    {
        std::uint64_t* solid = solidX.Data() + z * layerX;
        std::uint64_t* same = sameX.Data() + z * layerX;
        for (int y = 0; y < grid.SizeY; y++)
            for (int w = 0; w < wordsX; w++)
            {
                const std::uint32_t* cells = &grid(64 * w, y, z);
                // Nobody asks the last row for what is above it.
                const std::uint32_t* above = y + 1 < grid.SizeY ? cells + grid.SizeX : cells;
                const Word word = LookAt(cells, above, std::min(64, grid.SizeX - 64 * w), grid.NativeArray.end());
                solid[y * wordsX + w] = word.Solid;
                same[y * wordsX + w] = word.SameNext;
                sameAbove[y * wordsX + w] = word.SameAbove;
            }
        Transpose(solid, grid.SizeX, grid.SizeY, solidY.Data() + z * layerY);
        // Being the same as the cell above along x rows is, once turned, being the same as the
        // next cell along y rows.
        Transpose(sameAbove.data(), grid.SizeX, grid.SizeY, sameY.Data() + z * layerY);
    }
}

VoxelLayer VoxelBitRows::Layer(int axis, int index) const
{
    const int sizes[3] = {grid.SizeX, grid.SizeY, grid.SizeZ};
    // An index beyond either border gives a default VoxelLayer.
    if (index < 0 || index >= sizes[axis]) return {};
    if (axis == 0)
    {
        const std::ptrdiff_t start = static_cast<std::ptrdiff_t>(index) * wordsY;
        return {solidY.Data() + start, sameY.Data() + start, static_cast<std::ptrdiff_t>(sizes[0]) * wordsY};
    }
    // The third value returned is the step in words from row to row. For 100 x 70 x 30 cells and
    // index 5, axis 1 starts at 5 * 2 = 10 with a step of 140, axis 2 at 5 * 2 * 70 = 700 with a
    // step of 2.
    const std::ptrdiff_t start = static_cast<std::ptrdiff_t>(index) * wordsX * (axis == 1 ? 1 : sizes[1]);
    return {solidX.Data() + start, sameX.Data() + start,
            static_cast<std::ptrdiff_t>(wordsX) * (axis == 1 ? sizes[1] : 1)};
}

void VoxelLayerRows::Fill(const VoxelGrid& grid, int axis, int index)
{
    const int sizes[3] = {grid.SizeX, grid.SizeY, grid.SizeZ};
    isInside = index >= 0 && index < sizes[axis];
    // The vectors keep what an earlier call left; isInside tells that it doesn't count.
    if (!isInside) return;
    const int width = sizes[axis == 0 ? 1 : 0], height = sizes[axis == 2 ? 1 : 2];
    words = GetBitWordCount(width);
    solid.resize(static_cast<std::size_t>(words) * height);
    same.resize(solid.size());
    // Cells along y don't lie side by side in the grid, so for axis 0 each row is gathered here
    // first. `end` then has to be the end of this buffer.
    std::vector<std::uint32_t> column(axis == 0 ? width : 0);
    const std::uint32_t* end = axis == 0 ? column.data() + width : grid.NativeArray.end();
    for (int h = 0; h < height; h++)
    {
        if (axis == 0)
            for (int y = 0; y < width; y++)
                column[y] = grid(index, y, h);
        const std::uint32_t* row = axis == 0 ? column.data() : axis == 1 ? &grid(0, index, h) : &grid(0, h, index);
        for (int w = 0; w < words; w++)
        {
            // The row stands in for the one above, as SameAbove isn't used here.
            const Word word = LookAt(row + 64 * w, row + 64 * w, std::min(64, width - 64 * w), end);
            solid[h * words + w] = word.Solid;
            same[h * words + w] = word.SameNext;
        }
    }
}

} // namespace Cindrel
