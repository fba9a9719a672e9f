#pragma once

#include "engine/core/OrderedItems.h"

#include <initializer_list>

namespace Engine
{

/// A set that keeps the order of insertion, with fast lookup and removal.
template <class T>
class OrderedSet : public OrderedItems<T, std::identity>
{
public:
    OrderedSet() = default;

    OrderedSet(std::initializer_list<T> given)
    {
        for (const T& item : given)
            Add(item);
    }

    /// False when it is there already; then it keeps its place.
    bool Add(T item)
    {
        if (this->Contains(item)) return false;
        this->Append(std::move(item));
        return true;
    }
};

} // namespace Engine
