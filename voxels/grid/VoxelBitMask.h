#pragma once

#include <algorithm>
#include <bit>
#include <cstdint>
#include <span>

namespace Cindrel
{

// One bit for each cell of a grid, in the order of the cells, 64 to a word.

constexpr int GetBitWordCount(int cells)
{
    return (cells + 63) >> 6;
}

constexpr bool IsBitSet(std::span<const std::uint64_t> bits, int cell)
{
    return bits[static_cast<std::size_t>(cell >> 6)] >> (cell & 63) & 1;
}

constexpr void SetBit(std::span<std::uint64_t> bits, int cell)
{
    bits[static_cast<std::size_t>(cell >> 6)] |= std::uint64_t(1) << (cell & 63);
}

/// Whether any of `length` bits from `start` on is set; `length` is at least 1.
bool AnyBitSetInRange(std::span<const std::uint64_t> bits, int start, int length);

/// Bit i tells whether cell i isn't 0, for at most 64 cells that follow each other.
std::uint64_t OccupiedBits(const std::uint32_t* cells, int count);

/// visit(start, length) for each run of cells that aren't 0, of any number of cells that follow each other.
template <class Visit>
void ForOccupiedRuns(const std::uint32_t* cells, int count, Visit visit)
{
    int open = -1; // where a run has begun that goes on in the next word
    for (int done = 0; done < count; done += 64)
    {
        const int inWord = std::min(64, count - done);
        const std::uint64_t bits = OccupiedBits(cells + done, inWord);
        for (int at = 0; at < inWord;)
        {
            if (open < 0)
            {
                at += std::countr_zero(bits >> at);
                if (at >= inWord) break;
                open = done + at;
            }
            at += std::countr_one(bits >> at);
            if (at >= inWord) break;
            visit(open, done + at - open);
            open = -1;
        }
    }
    if (open >= 0) visit(open, count - open);
}

} // namespace Cindrel
