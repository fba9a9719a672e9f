#pragma once

#include <cstddef>

namespace Engine
{

/// Memory for coroutine frames, task states and the like: small blocks that come and go many times in a frame.
class Pool
{
public:
    static void* Take(std::size_t size);
    static void Return(void* block, std::size_t size) noexcept;
};

/// Base of what lives in the pool.
class Pooled
{
public:
    static void* operator new(std::size_t size) { return Pool::Take(size); }

    static void operator delete(void* block, std::size_t size) noexcept { Pool::Return(block, size); }
};

} // namespace Engine
