/*
 * Turns voxel cells into rows of bits, 64 to a word: one set tells which cells are solid, the
 * other which have the colour of the next cell in their row. `VoxelBitRows` does this for a grid,
 * along x and, by transposing, along y, so that `Layer` can point at stored rows for each axis.
 * `Fill` has to cover a z before its bits are of use. `VoxelLayerRows` builds the rows of a single
 * layer by itself.
 */
#include "voxels/VoxelBitRows.h"

#include "voxels/Voxel.h"

#include <algorithm>
#include <cstring>

namespace Cindrel
{

namespace
{

// Divides 64, so 16 bits shifted by x % 64 stay within one word.
constexpr int Lanes = 16;
using Cells = std::uint32_t __attribute__((ext_vector_type(Lanes)));
using Marks = std::int32_t __attribute__((ext_vector_type(Lanes))); // -1 or 0, as comparisons give them
using Bytes = signed char __attribute__((ext_vector_type(Lanes)));
using Bits = bool __attribute__((ext_vector_type(Lanes)));

int WordsFor(int cells)
{
    return (cells + 63) / 64;
}

/// By way of bytes, whose signs every processor gathers with one instruction.
std::uint64_t Pack(const Marks& marks)
{
    const Bytes bytes = __builtin_convertvector(marks, Bytes);
    return __builtin_bit_cast(std::uint16_t, __builtin_convertvector(bytes < 0, Bits));
}

// Both look at 16 cells.

std::uint64_t SolidOf(const std::uint32_t* cells)
{
    Cells mine;
    std::memcpy(&mine, cells, sizeof(mine));
    // A cell with nothing but bits of the mask is no greater than the mask, so such flags alone
    // don't make it solid.
    return Pack(mine > TransientFaceFlagsMask);
}

std::uint64_t SameOf(const std::uint32_t* cells, const std::uint32_t* others)
{
    Cells mine, theirs;
    std::memcpy(&mine, cells, sizeof(mine));
    std::memcpy(&theirs, others, sizeof(theirs));
    // Xor leaves the bits that differ. With the colour in the topmost bits, one differing colour
    // bit makes the value greater than ~ColorMask, while other differences don't.
    return Pack((mine ^ theirs) <= ~ColorMask);
}

/// Calls use(x, inside, cells, above) for 16 cells of a row at a time and those of the row above; one cell more can be
/// read. The bits of `inside` tell which of them belong to the row. Nothing is read from `end` on.
template <class Use>
void ForLanes(const std::uint32_t* row, const std::uint32_t* above, int count, const std::uint32_t* end, Use use)
{
    for (int x = 0; x < count; x += Lanes)
    {
        const std::uint64_t inside = (std::uint64_t(1) << std::min(Lanes, count - x)) - 1;
        // `above` is `row` or lies after it, so checking it covers both. The comparison is strict
        // because one cell beyond the 16 is read. Near the end zeroed copies stand in, with room
        // for that 17th cell.
        if (end - above > x + Lanes)
            use(x, inside, row + x, above + x);
        else
        {
            std::uint32_t last[Lanes + 1] = {}, lastAbove[Lanes] = {};
            std::copy(row + x, row + count, last);
            std::copy(above + x, above + count, lastAbove);
            use(x, inside, last, lastAbove);
        }
    }
}

/// Turns 64 words of 64 bits about their diagonal: bit x of word y becomes bit y of word x.
void Transpose(std::uint64_t (&words)[64])
{
    std::uint64_t mask = 0x00000000FFFFFFFF;
    // Swaps the high half of one word with the low half of its partner, in ever smaller squares.
    // The mask marks the low halves: 32 bits at first, then 0x0000FFFF0000FFFF, and so on.
    for (int size = 32; size > 0; size /= 2, mask ^= mask << size)
        for (int block = 0; block < 64; block += 2 * size)
            for (int i = block; i < block + size; i++)
            {
                const std::uint64_t swapped = (words[i] >> size ^ words[i + size]) & mask;
                words[i] ^= swapped << size;
                words[i + size] ^= swapped;
            }
}

/// Turns `height` rows of `width` bits into `width` rows of `height` bits.
void Transpose(const std::uint64_t* from, int width, int height, std::uint64_t* to)
{
    const int wordsWide = WordsFor(width), wordsHigh = WordsFor(height);
    std::uint64_t block[64];
    for (int blockY = 0; blockY < wordsHigh; blockY++)
        for (int blockX = 0; blockX < wordsWide; blockX++)
        {
            const int rows = std::min(64, height - 64 * blockY), columns = std::min(64, width - 64 * blockX);
            for (int i = 0; i < rows; i++)
                block[i] = from[(64 * blockY + i) * wordsWide + blockX];
            // Rows past the height become 0 rather than what the previous square left in `block`.
            std::fill(block + rows, block + 64, 0);
            Transpose(block);
            for (int i = 0; i < columns; i++)
                to[(64 * blockX + i) * wordsHigh + blockY] = block[i];
        }
}

} // namespace

VoxelBitRows::VoxelBitRows(const VoxelGrid& grid)
    : grid(grid), wordsX(WordsFor(grid.SizeX)), wordsY(WordsFor(grid.SizeY)),
      solidX(static_cast<std::size_t>(wordsX) * grid.SizeY * grid.SizeZ), sameX(solidX.size()),
      solidY(static_cast<std::size_t>(wordsY) * grid.SizeX * grid.SizeZ), sameY(solidY.size())
{}

// Bits are only ORed into `solidX` and `sameX`, which start zeroed, so each layer wants one
// filling. Each z writes words of its own.
void VoxelBitRows::Fill(int firstZ, int countZ)
{
    const int sizeX = grid.SizeX, sizeY = grid.SizeY;
    const std::ptrdiff_t layerX = static_cast<std::ptrdiff_t>(wordsX) * sizeY,
                         layerY = static_cast<std::ptrdiff_t>(wordsY) * sizeX;
    std::vector<std::uint64_t> sameAbove(layerX);
    for (int z = firstZ; z < firstZ + countZ; z++)
    {
        std::uint64_t* solid = solidX.data() + z * layerX;
        std::uint64_t* same = sameX.data() + z * layerX;
        std::ranges::fill(sameAbove, 0);
        for (int y = 0; y < sizeY; y++)
        {
            const std::uint32_t* row = &grid(0, y, z);
            const std::ptrdiff_t first = static_cast<std::ptrdiff_t>(y) * wordsX;
            // Nobody asks the last row for what is above it.
            ForLanes(row, y + 1 < sizeY ? row + sizeX : row, sizeX, grid.NativeArray.end(),
                     [&](int x, std::uint64_t inside, const std::uint32_t* cells, const std::uint32_t* above) {
                         solid[first + x / 64] |= (SolidOf(cells) & inside) << x % 64;
                         same[first + x / 64] |= SameOf(cells, cells + 1) << x % 64;
                         sameAbove[first + x / 64] |= SameOf(cells, above) << x % 64;
                     });
        }
        Transpose(solid, sizeX, sizeY, solidY.data() + z * layerY);
        // Bit x of row y compared (x, y) with (x, y + 1). Turned, it is bit y of row x: a
        // comparison with the next cell along y.
        Transpose(sameAbove.data(), sizeX, sizeY, sameY.data() + z * layerY);
    }
}

VoxelLayer VoxelBitRows::Layer(int axis, int index) const
{
    const int sizes[3] = {grid.SizeX, grid.SizeY, grid.SizeZ};
    if (index < 0 || index >= sizes[axis]) return {};
    if (axis == 0)
    {
        const std::ptrdiff_t start = static_cast<std::ptrdiff_t>(index) * wordsY;
        return {solidY.data() + start, sameY.data() + start, static_cast<std::ptrdiff_t>(sizes[0]) * wordsY};
    }
    // With 100 cells along x and 70 along y, `wordsX` is 2. Layer 3 across z starts at word 3 * 2
    // * 70 = 420 and its rows are 2 words apart; layer 3 across y starts at word 6, with rows 140
    // apart.
    const std::ptrdiff_t start = static_cast<std::ptrdiff_t>(index) * wordsX * (axis == 1 ? 1 : sizes[1]);
    return {solidX.data() + start, sameX.data() + start,
            static_cast<std::ptrdiff_t>(wordsX) * (axis == 1 ? sizes[1] : 1)};
}

void VoxelLayerRows::Fill(const VoxelGrid& grid, int axis, int index)
{
    const int sizes[3] = {grid.SizeX, grid.SizeY, grid.SizeZ};
    isInside = index >= 0 && index < sizes[axis];
    // Outside the grid the rows of an earlier filling stay as they are, so `isInside` has to be
    // looked at first.
    if (!isInside) return;
    const int width = sizes[axis == 0 ? 1 : 0], height = sizes[axis == 2 ? 1 : 2];
    words = WordsFor(width);
    solid.assign(static_cast<std::size_t>(words) * height, 0);
    same.assign(solid.size(), 0);
    // Across x the cells of a row lie apart in memory, so they are gathered here first, and `end`
    // then bounds this column instead of the grid.
    std::vector<std::uint32_t> column(axis == 0 ? width : 0);
    const std::uint32_t* end = axis == 0 ? column.data() + width : grid.NativeArray.end();
    for (int h = 0; h < height; h++)
    {
        if (axis == 0)
            for (int y = 0; y < width; y++)
                column[y] = grid(index, y, h);
        const std::uint32_t* row = axis == 0 ? column.data() : axis == 1 ? &grid(0, index, h) : &grid(0, h, index);
        const std::ptrdiff_t first = static_cast<std::ptrdiff_t>(h) * words;
        ForLanes(row, row, width, end,
                 [&](int x, std::uint64_t inside, const std::uint32_t* cells, const std::uint32_t*) {
                     solid[first + x / 64] |= (SolidOf(cells) & inside) << x % 64;
                     same[first + x / 64] |= SameOf(cells, cells + 1) << x % 64;
                 });
    }
}

} // namespace Cindrel
