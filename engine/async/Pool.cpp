/*
 * Keeps returned blocks of up to 2048 bytes in free lists for each thread, sorted by size in steps
 * of 64, and hands them out again.
 */
#include "engine/async/Pool.h"

#include <array>
#include <new>

namespace Engine
{

namespace
{

constexpr std::size_t Step = 64, Largest = 2048;

// Sanitizers watch the use of freed memory only when it is really freed.
#if __has_feature(address_sanitizer)
constexpr bool IsReused = false;
#else
constexpr bool IsReused = true;
#endif

struct Block
{
    Block* Next;
};

thread_local constinit std::array<Block*, Largest / Step + 1> freeBlocks{};

} // namespace

void* Pool::Take(std::size_t size)
{
    if (!IsReused || size > Largest) return ::operator new(size);
    // Rounds up: 65 bytes give kind 2, a block of 128, which can later serve any size from 65 to
    // 128.
    const std::size_t kind = (size + Step - 1) / Step;
    Block*& first = freeBlocks[kind];
    if (!first) return ::operator new(kind * Step);
    Block* block = first;
    first = block->Next;
    return block;
}

void Pool::Return(void* memory, std::size_t size) noexcept
{
    if (!IsReused || size > Largest) return ::operator delete(memory);
    // The size must be of the same kind as in Take, or the block lands in the wrong list.
    Block*& first = freeBlocks[(size + Step - 1) / Step];
    first = new (memory) Block{first};
}

} // namespace Engine
