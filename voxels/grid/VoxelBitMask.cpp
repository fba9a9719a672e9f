/*
 * Answers questions about many cells at once, by masking whole words of bits and by turning up to
 * 64 cells into one word.
 */
#include "voxels/grid/VoxelBitMask.h"

#include <cstring>

namespace Cindrel
{

bool AnyBitSetInRange(std::span<const std::uint64_t> bits, int start, int length)
{
    const int last = start + length - 1;
    const std::size_t first = static_cast<std::size_t>(start >> 6), end = static_cast<std::size_t>(last >> 6);
    // Start 60 and length 10 end at bit 69: `fromStart` keeps bits 60 to 63 of word 0, `toLast`
    // bits 0 to 5 of word 1. Within a single word both masks apply.
    const std::uint64_t fromStart = ~std::uint64_t(0) << (start & 63), toLast = ~std::uint64_t(0) >> (63 - (last & 63));
    if (first == end) return bits[first] & fromStart & toLast;
    if (bits[first] & fromStart) return true;
    for (std::size_t word = first + 1; word < end; word++)
        if (bits[word]) return true;
    return bits[end] & toLast;
}

std::uint64_t OccupiedBits(const std::uint32_t* cells, int count)
{
    constexpr int Lanes = 16;
    using Cells = std::uint32_t __attribute__((ext_vector_type(Lanes)));
    using Flags = bool __attribute__((ext_vector_type(Lanes)));
    std::uint64_t bits = 0;
    int x = 0;
    for (; x + Lanes <= count; x += Lanes)
    {
        Cells loaded;
        std::memcpy(&loaded, cells + x, sizeof(loaded));
        const Flags occupied = __builtin_convertvector(loaded != 0u, Flags);
        bits |= std::uint64_t(__builtin_bit_cast(std::uint16_t, occupied)) << x;
    }
    // The cells left over from groups of 16 go one by one, so nothing past `count` is read.
    for (; x < count; x++)
        bits |= std::uint64_t(cells[x] != 0) << x;
    return bits;
}

} // namespace Cindrel
