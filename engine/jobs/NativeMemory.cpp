#include "engine/jobs/NativeMemory.h"

#include <cstdlib>
#include <new>

namespace Engine
{

namespace
{
std::atomic<std::uint64_t> lastId = 0;
std::atomic<std::int64_t> liveBlocks = 0;
std::atomic<std::int64_t> liveBytes = 0;
} // namespace

static_assert(sizeof(NativeBlock) % alignof(std::max_align_t) == 0);

NativeBlock* NativeBlock::Make(std::int64_t bytes, Fill fill)
{
    const std::size_t whole = sizeof(NativeBlock) + static_cast<std::size_t>(bytes);
    void* memory = fill == Fill::Zero ? std::calloc(1, whole) : std::malloc(whole);
    if (!memory) throw std::bad_alloc();
    NativeBlock* block = new (memory) NativeBlock();
    block->id = ++lastId;
    block->size = bytes;
    liveBlocks++;
    liveBytes += bytes;
    return block;
}

void NativeBlock::Free()
{
    liveBlocks--;
    liveBytes -= size;
    this->~NativeBlock();
    std::free(this);
}

std::int64_t NativeMemory::LiveBlocks()
{
    return liveBlocks;
}

std::int64_t NativeMemory::LiveBytes()
{
    return liveBytes;
}

} // namespace Engine
