#include "engine/jobs/NativeMemory.h"

#include <cstdlib>
#include <new>
#include <sys/mman.h>

namespace Engine
{

namespace
{
std::atomic<std::uint64_t> lastId = 0;
std::atomic<std::int64_t> liveBlocks = 0;
std::atomic<std::int64_t> liveBytes = 0;

constexpr std::size_t HugePage = 2 << 20;

/// Large blocks get pages of their own, huge ones, whose first use takes a third of the time.
bool IsLarge(std::size_t size)
{
    return size >= 2 * HugePage;
}

std::size_t PagesFor(std::size_t size)
{
    return (size + HugePage - 1) / HugePage * HugePage;
}

/// All zero. Mappings begin anywhere, so this takes one page more and gives back what lies around the aligned part.
void* MapPages(std::size_t size)
{
    const std::size_t whole = PagesFor(size);
    void* const mapped = mmap(nullptr, whole + HugePage, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (mapped == MAP_FAILED) return nullptr;
    const std::size_t before = (HugePage - reinterpret_cast<std::uintptr_t>(mapped) % HugePage) % HugePage;
    char* const first = static_cast<char*>(mapped) + before;
    if (before > 0) munmap(mapped, before);
    munmap(first + whole, HugePage - before);
    madvise(first, whole, MADV_HUGEPAGE);
    return first;
}

} // namespace

static_assert(sizeof(NativeBlock) % alignof(std::max_align_t) == 0);

NativeBlock* NativeBlock::Make(std::int64_t bytes, Fill fill)
{
    const std::size_t whole = sizeof(NativeBlock) + static_cast<std::size_t>(bytes);
    void* memory = IsLarge(whole) ? MapPages(whole) : fill == Fill::Zero ? std::calloc(1, whole) : std::malloc(whole);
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
    const std::size_t whole = sizeof(NativeBlock) + static_cast<std::size_t>(size);
    this->~NativeBlock();
    if (IsLarge(whole))
        munmap(this, PagesFor(whole));
    else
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
