#pragma once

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

} // namespace Cindrel
