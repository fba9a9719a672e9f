#include "tests/support/HeapCount.h"

#include <cstdlib>

static thread_local std::int64_t allocations = 0;

std::int64_t Allocations()
{
    return allocations;
}

// These stand before those of the C library, through which `new` goes, and libraries with allocators of their own.

extern "C" void* __libc_malloc(std::size_t size);
extern "C" void* __libc_calloc(std::size_t count, std::size_t size);

extern "C" void* malloc(std::size_t size)
{
    allocations++;
    return __libc_malloc(size);
}

extern "C" void* calloc(std::size_t count, std::size_t size)
{
    allocations++;
    return __libc_calloc(count, size);
}
