#pragma once

#include "engine/jobs/NativeList.h"

#include <vector>

namespace Engine
{

/// A row of lists, one for each index of a parallel job, so that indices write side by side and the result still reads
/// in index order, whatever worker came first. Copies are the same stream.
template <class T>
class NativeStream
{
public:
    NativeStream() = default;

    explicit NativeStream(int indices)
    {
        if (indices < 0) throw ArgumentOutOfRangeError("indices", std::to_string(indices));
        auto made = std::make_shared<std::vector<NativeList<T>>>();
        made->reserve(static_cast<std::size_t>(indices));
        for (int i = 0; i < indices; i++)
            made->emplace_back(0);
        lists = std::move(made);
    }

    void Reset() { lists.reset(); }

    explicit operator bool() const { return lists != nullptr; }

    int Indices() const { return lists ? static_cast<int>(lists->size()) : 0; }

    /// What the job of this index writes.
    const NativeList<T>& operator[](int index) const
    {
        assert(index >= 0 && index < Indices());
        return (*lists)[static_cast<std::size_t>(index)];
    }

    /// Elements of all indices.
    int Length() const
    {
        int length = 0;
        for (int i = 0; i < Indices(); i++)
            length += (*this)[i].Length();
        return length;
    }

    /// Everything that was written, in index order.
    NativeArray<T> ToArray() const
    {
        NativeArray<T> all(Length(), Fill::None);
        T* next = all.begin();
        for (int i = 0; i < Indices(); i++)
            next = std::ranges::copy((*this)[i].Span(), next).out;
        return all;
    }

private:
    std::shared_ptr<const std::vector<NativeList<T>>> lists;
};

} // namespace Engine
