#include "voxels/VoxelBitRows.h"

#include "voxels/Voxel.h"

#include <algorithm>
#include <cstring>

namespace Cindrel
{

namespace
{

constexpr int Lanes = 16;
using Cells = std::uint32_t __attribute__((ext_vector_type(Lanes)));
using Flags = bool __attribute__((ext_vector_type(Lanes)));

int WordsFor(int cells)
{
    return (cells + 63) / 64;
}

std::uint64_t Pack(Flags flags)
{
    return __builtin_bit_cast(std::uint16_t, flags);
}

/// The bits of 16 cells that follow each other, and which of them look like the cells at `next`.
struct Sixteen
{
    std::uint64_t Solid, Same;
};

Sixteen Compare(const std::uint32_t* cells, const std::uint32_t* next)
{
    Cells mine, theirs;
    std::memcpy(&mine, cells, sizeof(mine));
    std::memcpy(&theirs, next, sizeof(theirs));
    return {Pack(__builtin_convertvector(mine > TransientFaceFlagsMask, Flags)),
            Pack(__builtin_convertvector((mine ^ theirs) <= ~ColorMask, Flags))};
}

/// A row of `count` cells against the row that starts at `next`, which has `nextCount` cells to read.
void CompareRow(const std::uint32_t* cells, int count, const std::uint32_t* next, int nextCount, std::uint64_t* solid,
                std::uint64_t* same)
{
    std::fill_n(solid, WordsFor(count), 0);
    std::fill_n(same, WordsFor(count), 0);
    for (int x = 0; x < count; x += Lanes)
    {
        Sixteen bits;
        if (x + Lanes <= count && x + Lanes <= nextCount)
            bits = Compare(cells + x, next + x);
        else
        {
            std::uint32_t mine[Lanes] = {}, theirs[Lanes] = {};
            std::copy(cells + x, cells + std::min(x + Lanes, count), mine);
            if (x < nextCount) std::copy(next + x, next + std::min(x + Lanes, nextCount), theirs);
            bits = Compare(mine, theirs);
        }
        solid[x / 64] |= bits.Solid << x % 64;
        same[x / 64] |= bits.Same << x % 64;
    }
}

/// Turns 64 words of 64 bits about their diagonal: bit x of word y becomes bit y of word x.
void Transpose(std::uint64_t (&words)[64])
{
    std::uint64_t mask = 0x00000000FFFFFFFF;
    for (int size = 32; size > 0; size /= 2, mask ^= mask << size)
        for (int i = 0; i < 64; i = (i + size + 1) & ~size)
        {
            const std::uint64_t swapped = (words[i] >> size ^ words[i + size]) & mask;
            words[i] ^= swapped << size;
            words[i + size] ^= swapped;
        }
}

} // namespace

void VoxelBitRows::Resize(int x, int y, int z)
{
    sizeX = x;
    sizeY = y;
    sizeZ = z;
    wordsX = WordsFor(x);
    wordsY = WordsFor(y);
    solidX.resize(static_cast<std::size_t>(wordsX) * y * z);
    sameX.resize(solidX.size());
    solidY.resize(static_cast<std::size_t>(wordsY) * x * z);
    sameY.resize(solidY.size());
}

void VoxelBitRows::Fill(const std::uint32_t* voxels, int firstZ, int countZ, bool ignoreColor)
{
    std::vector<std::uint64_t> sameAbove(ignoreColor ? 0 : static_cast<std::size_t>(wordsX) * sizeY);
    std::vector<std::uint64_t> unused(wordsX);
    for (int z = firstZ; z < firstZ + countZ; z++)
    {
        const std::uint32_t* layer = voxels + static_cast<std::size_t>(z) * sizeX * sizeY;
        std::uint64_t* solid = solidX.data() + static_cast<std::size_t>(z) * sizeY * wordsX;
        std::uint64_t* same = sameX.data() + static_cast<std::size_t>(z) * sizeY * wordsX;
        for (int y = 0; y < sizeY; y++)
        {
            const std::uint32_t* row = layer + static_cast<std::size_t>(y) * sizeX;
            CompareRow(row, sizeX, row + 1, sizeX - 1, solid + y * wordsX, same + y * wordsX);
            if (ignoreColor)
                std::fill_n(same + y * wordsX, wordsX, ~std::uint64_t(0));
            else
                CompareRow(row, sizeX, row + sizeX, y + 1 < sizeY ? sizeX : 0, unused.data(),
                           sameAbove.data() + y * wordsX);
        }

        // X planes need rows along y.
        std::uint64_t* solidUp = solidY.data() + static_cast<std::size_t>(z) * sizeX * wordsY;
        std::uint64_t* sameUp = sameY.data() + static_cast<std::size_t>(z) * sizeX * wordsY;
        if (ignoreColor) std::fill_n(sameUp, static_cast<std::size_t>(sizeX) * wordsY, ~std::uint64_t(0));
        const auto turn = [&](const std::uint64_t* from, std::uint64_t* to) {
            std::uint64_t block[64];
            for (int blockY = 0; blockY < wordsY; blockY++)
                for (int blockX = 0; blockX < wordsX; blockX++)
                {
                    const int rows = std::min(64, sizeY - 64 * blockY), columns = std::min(64, sizeX - 64 * blockX);
                    for (int i = 0; i < rows; i++)
                        block[i] = from[(64 * blockY + i) * wordsX + blockX];
                    std::fill(block + rows, block + 64, 0);
                    Transpose(block);
                    for (int i = 0; i < columns; i++)
                        to[(64 * blockX + i) * wordsY + blockY] = block[i];
                }
        };
        turn(solid, solidUp);
        if (!ignoreColor) turn(sameAbove.data(), sameUp);
    }
}

VoxelLayer VoxelBitRows::Layer(int axis, int index) const
{
    const int sizes[3] = {sizeX, sizeY, sizeZ};
    if (index < 0 || index >= sizes[axis]) return {};
    if (axis == 0)
    {
        const std::ptrdiff_t start = static_cast<std::ptrdiff_t>(index) * wordsY;
        return {solidY.data() + start, sameY.data() + start, static_cast<std::ptrdiff_t>(sizeX) * wordsY};
    }
    const std::ptrdiff_t start = static_cast<std::ptrdiff_t>(index) * wordsX * (axis == 1 ? 1 : sizeY);
    return {solidX.data() + start, sameX.data() + start, static_cast<std::ptrdiff_t>(wordsX) * (axis == 1 ? sizeY : 1)};
}

void VoxelLayerRows::Fill(const std::uint32_t* voxels, int sizeX, int sizeY, int sizeZ, int axis, int index,
                          bool ignoreColor)
{
    const int width = axis == 0 ? sizeY : sizeX, height = axis == 2 ? sizeY : sizeZ;
    words = WordsFor(width);
    solid.resize(static_cast<std::size_t>(words) * height);
    same.resize(solid.size());
    const std::ptrdiff_t layer = static_cast<std::ptrdiff_t>(sizeX) * sizeY;
    std::vector<std::uint32_t> column(axis == 0 ? sizeY : 0);
    for (int h = 0; h < height; h++)
    {
        const std::uint32_t* row = nullptr;
        if (axis == 0)
        {
            const std::uint32_t* from = voxels + h * layer + index;
            for (int y = 0; y < sizeY; y++)
                column[y] = from[static_cast<std::ptrdiff_t>(y) * sizeX];
            row = column.data();
        }
        else
            row = voxels + (axis == 1 ? h * layer + static_cast<std::ptrdiff_t>(index) * sizeX
                                      : index * layer + static_cast<std::ptrdiff_t>(h) * sizeX);
        CompareRow(row, width, row + 1, width - 1, solid.data() + h * words, same.data() + h * words);
    }
    if (ignoreColor) std::ranges::fill(same, ~std::uint64_t(0));
}

} // namespace Cindrel
