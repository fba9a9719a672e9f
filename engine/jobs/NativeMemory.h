#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>

namespace Engine
{

/// What the new elements of a buffer hold.
enum class Fill
{
    None, // whatever lay in the memory
    Zero
};

/// One piece of counted memory below the native buffers. Callable from any thread.
class alignas(std::max_align_t) NativeBlock
{
public:
    static NativeBlock* Make(std::int64_t bytes, Fill fill);

    void Hold() { holders.fetch_add(1, std::memory_order_relaxed); }

    void Release()
    {
        if (holders.fetch_sub(1, std::memory_order_acq_rel) == 1) Free();
    }

    std::byte* Bytes() { return reinterpret_cast<std::byte*>(this + 1); }

    /// Never used again, unlike the address.
    std::uint64_t Id() const { return id; }

private:
    NativeBlock() = default;
    void Free();

    std::atomic<int> holders = 1;
    std::uint64_t id = 0;
    std::int64_t size = 0;
};

/// How much memory the native buffers of the whole program hold now.
class NativeMemory
{
public:
    static std::int64_t LiveBlocks();
    static std::int64_t LiveBytes();
};

} // namespace Engine
