#pragma once

#include "engine/core/OrderedItems.h"

#include <initializer_list>

namespace Engine
{

[[noreturn]] void ThrowKeyNotFound();

struct KeyOfPair
{
    template <class K, class V>
    const K& operator()(const std::pair<const K, V>& item) const
    {
        return item.first;
    }
};

/// A map that keeps the order of insertion, with fast lookup and removal. References to values stay good until their
/// item is removed, whatever happens to the others.
///
///     for (auto& [type, amount] : inventory)
template <class K, class V>
class OrderedMap : public OrderedItems<std::pair<const K, V>, KeyOfPair>
{
public:
    OrderedMap() = default;

    /// Of equal keys the first counts.
    OrderedMap(std::initializer_list<std::pair<const K, V>> given)
    {
        for (const auto& [key, value] : given)
            Add(key, value);
    }

    /// False, and nothing changes, when the key is there already.
    bool Add(K key, V value)
    {
        if (this->Contains(key)) return false;
        this->Append(std::move(key), std::move(value));
        return true;
    }

    /// A missing value is made, at the end.
    V& operator[](const K& key)
    {
        V* found = Find(key);
        return found ? *found : this->Append(std::piecewise_construct, std::tuple(key), std::tuple()).second;
    }

    /// Null when missing.
    V* Find(const auto& key)
    {
        auto* item = this->FindItem(key);
        return item ? &item->second : nullptr;
    }

    const V* Find(const auto& key) const { return const_cast<OrderedMap*>(this)->Find(key); }

    /// KeyNotFoundError when missing.
    V& At(const auto& key)
    {
        V* found = Find(key);
        if (!found) ThrowKeyNotFound();
        return *found;
    }

    const V& At(const auto& key) const { return const_cast<OrderedMap*>(this)->At(key); }

    using OrderedMap::OrderedItems::begin, OrderedMap::OrderedItems::end;

    auto begin() { return this->items.begin(); }

    auto end() { return this->items.end(); }
};

} // namespace Engine
