#pragma once

#include "engine/core/Errors.h"
#include "engine/jobs/NativeMemory.h"

#include <algorithm>
#include <cassert>
#include <limits>
#include <span>
#include <string>
#include <type_traits>
#include <utility>

namespace Engine
{

/// A handle on memory that jobs and the main thread share. Copies refer to the same elements and keep them alive; the
/// last one frees them, on whatever thread. So a job that holds a copy can't be hurt by Reset, and nobody has to wait
/// for it:
///
///     NativeArray<std::int32_t> cells(count, Fill::Zero);
///     Jobs::Schedule(CountCells{cells});
///     cells.Reset();
///
/// Like a pointer, a const handle still gives elements that can be written. An empty handle has no elements.
template <class T>
class NativeArray
{
    static_assert(std::is_trivially_copyable_v<T> && std::is_trivially_destructible_v<T>);
    static_assert(alignof(T) <= alignof(std::max_align_t));

public:
    using value_type = T;

    NativeArray() = default;

    explicit NativeArray(int length, Fill fill = Fill::Zero)
    {
        if (length < 0) throw ArgumentOutOfRangeError("length", std::to_string(length));
        block = NativeBlock::Make(static_cast<std::int64_t>(length) * static_cast<std::int64_t>(sizeof(T)), fill);
        first = reinterpret_cast<T*>(block->Bytes());
        count = length;
    }

    /// A copy of these elements in memory of its own.
    explicit NativeArray(std::span<const T> elements) : NativeArray(CheckedLength(elements.size()), Fill::None)
    {
        std::ranges::copy(elements, first);
    }

    NativeArray(const NativeArray& other) : block(other.block), first(other.first), count(other.count)
    {
        if (block) block->Hold();
    }

    NativeArray(NativeArray&& other) noexcept
        : block(std::exchange(other.block, nullptr)), first(std::exchange(other.first, nullptr)),
          count(std::exchange(other.count, 0))
    {}

    NativeArray& operator=(NativeArray other) noexcept
    {
        std::swap(block, other.block);
        std::swap(first, other.first);
        std::swap(count, other.count);
        return *this;
    }

    ~NativeArray()
    {
        if (block) block->Release();
    }

    /// Drops this handle only.
    void Reset() { *this = NativeArray(); }

    /// Refers to memory, even if it has no elements.
    explicit operator bool() const { return block != nullptr; }

    int Length() const { return count; }

    T* Data() const { return first; }

    T& operator[](int index) const
    {
        assert(index >= 0 && index < count);
        return first[index];
    }

    T* begin() const { return first; }

    T* end() const { return first + count; }

    operator std::span<T>() const { return {first, static_cast<std::size_t>(count)}; }

    operator std::span<const T>() const
        requires(!std::is_const_v<T>)
    {
        return {first, static_cast<std::size_t>(count)};
    }

    std::span<T> Span() const { return *this; }

    /// The same memory seen as elements of another type; what is left at the end is not part of the view.
    template <class U>
    NativeArray<U> As() const
    {
        const auto bytes = static_cast<std::size_t>(count) * sizeof(T);
        assert(reinterpret_cast<std::uintptr_t>(first) % alignof(U) == 0);
        return View<U>(reinterpret_cast<U*>(first), CheckedLength(bytes / sizeof(U)));
    }

    void Clear() const { std::fill(begin(), end(), T{}); }

    /// The id of the memory, which never comes back, unlike its address; 0 for an empty handle.
    std::uint64_t BufferId() const { return block ? block->Id() : 0; }

    /// The same elements of the same memory.
    template <class U>
    bool SameBuffer(const NativeArray<U>& other) const
    {
        return BufferId() == other.BufferId() && static_cast<const void*>(first) == other.first &&
               static_cast<std::size_t>(count) * sizeof(T) == static_cast<std::size_t>(other.count) * sizeof(U);
    }

private:
    template <class U>
    friend class NativeArray;

    static int CheckedLength(std::size_t length)
    {
        if (length > static_cast<std::size_t>(std::numeric_limits<int>::max()))
            throw ArgumentOutOfRangeError("length", std::to_string(length));
        return static_cast<int>(length);
    }

    template <class U>
    NativeArray<U> View(U* start, int length) const
    {
        NativeArray<U> view;
        if (block) block->Hold();
        view.block = block;
        view.first = start;
        view.count = length;
        return view;
    }

    NativeBlock* block = nullptr;
    T* first = nullptr;
    int count = 0;
};

} // namespace Engine
