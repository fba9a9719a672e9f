#pragma once

#include "engine/jobs/NativeArray.h"

#include <cstring>
#include <memory>

namespace Engine
{

/// A growing list that a job may fill while the main thread keeps a handle on it: copies are the same list. It never
/// shrinks its memory. One thread at a time may lengthen it.
template <class T>
class NativeList
{
public:
    using value_type = T;

    NativeList() = default;

    explicit NativeList(int capacity) : items(std::make_shared<Items>())
    {
        if (capacity > 0) items->array = NativeArray<T>(capacity, Fill::None);
        if (capacity < 0) throw ArgumentOutOfRangeError("capacity", std::to_string(capacity));
    }

    void Reset() { items.reset(); }

    int Length() const { return items ? items->length : 0; }

    int Capacity() const { return items ? items->array.Length() : 0; }

    void Add(const T& element) const
    {
        const T copy = element; // it may be one of ours, and growing moves them
        if (items->length == items->array.Length()) Grow(items->length + 1);
        items->array.Data()[items->length++] = copy;
    }

    void AddRange(std::span<const T> elements) const
    {
        const NativeArray<T> before = items->array; // the elements may be some of ours
        const int start = Length();
        if (elements.size() > static_cast<std::size_t>(std::numeric_limits<int>::max() - start))
            throw ArgumentOutOfRangeError("elements", std::to_string(elements.size()));
        Resize(start + static_cast<int>(elements.size()));
        std::ranges::copy(elements, begin() + start);
    }

    /// New elements hold whatever lay in the memory.
    void Resize(int length) const
    {
        if (length < 0) throw ArgumentOutOfRangeError("length", std::to_string(length));
        if (length > Capacity()) Grow(length);
        items->length = length;
    }

    void Clear() const { items->length = 0; }

    T& operator[](int index) const
    {
        assert(index >= 0 && index < Length());
        return items->array.Data()[index];
    }

    T* begin() const { return items ? items->array.Data() : nullptr; }

    T* end() const { return begin() + Length(); }

    operator std::span<T>() const { return {begin(), static_cast<std::size_t>(Length())}; }

    operator std::span<const T>() const { return {begin(), static_cast<std::size_t>(Length())}; }

    std::span<T> Span() const { return *this; }

private:
    struct alignas(64) Items // lists of neighbouring jobs don't share a cache line
    {
        NativeArray<T> array;
        int length = 0;
    };

    void Grow(int needed) const
    {
        constexpr int most = std::numeric_limits<int>::max();
        const int capacity = Capacity() > most / 2 ? most : std::max({needed, Capacity() * 2, 16});
        NativeArray<T> larger(capacity, Fill::None);
        std::ranges::copy(Span(), larger.Data());
        items->array = std::move(larger);
    }

    std::shared_ptr<Items> items;
};

} // namespace Engine
