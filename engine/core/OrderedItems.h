#pragma once

#include "engine/core/Hash.h"

#include <list>
#include <unordered_set>

namespace Engine
{

/// What OrderedMap and OrderedSet have in common: a list in the order of insertion, and a table of its places by key.
/// KeyOf gives the key of an item.
template <class Item, class KeyOf>
class OrderedItems
{
public:
    std::size_t Count() const { return items.size(); }

    bool IsEmpty() const { return items.empty(); }

    bool Contains(const auto& key) const { return places.contains(key); }

    /// Keeps the order of the others. False when there was none.
    bool Remove(const auto& key)
    {
        const auto found = places.find(key);
        if (found == places.end()) return false;
        const Place place = *found;
        places.erase(found);
        items.erase(place);
        return true;
    }

    /// Removes the items of which `isUnwanted` says so.
    void RemoveIf(auto isUnwanted)
    {
        for (auto item = items.begin(); item != items.end();)
        {
            const Place place = item++;
            if (!isUnwanted(std::as_const(*place))) continue;
            places.erase(place);
            items.erase(place);
        }
    }

    void Clear()
    {
        places.clear();
        items.clear();
    }

    auto begin() const { return items.begin(); }

    auto end() const { return items.end(); }

    /// Equal items in the same order.
    bool operator==(const OrderedItems& other) const { return items == other.items; }

protected:
    using Place = std::list<Item>::iterator;

    OrderedItems() = default;

    OrderedItems(const OrderedItems& other) : items(other.items)
    {
        places.reserve(items.size());
        for (auto item = items.begin(); item != items.end(); ++item)
            places.insert(item);
    }

    OrderedItems(OrderedItems&& other) noexcept { Swap(other); }

    OrderedItems& operator=(const OrderedItems& other)
    {
        OrderedItems copy(other);
        Swap(copy);
        return *this;
    }

    OrderedItems& operator=(OrderedItems&& other) noexcept
    {
        Swap(other);
        return *this;
    }

    ~OrderedItems() = default;

    Item* FindItem(const auto& key) const
    {
        const auto found = places.find(key);
        return found == places.end() ? nullptr : &**found;
    }

    /// At the end. The key must be new.
    template <class... Args>
    Item& Append(Args&&... args)
    {
        items.emplace_back(std::forward<Args>(args)...);
        places.insert(std::prev(items.end()));
        return items.back();
    }

    std::list<Item> items;

private:
    struct PlaceHash : Hash
    {
        using Hash::operator();

        std::size_t operator()(Place place) const noexcept { return Hash::operator()(KeyOf()(*place)); }
    };

    struct SameKey
    {
        using is_transparent = void;

        static const auto& Key(const Place& place) { return KeyOf()(*place); }

        static const auto& Key(const auto& key) { return key; }

        bool operator()(const auto& a, const auto& b) const { return Key(a) == Key(b); }
    };

    void Swap(OrderedItems& other) noexcept
    {
        items.swap(other.items);
        places.swap(other.places);
    }

    std::unordered_set<Place, PlaceHash, SameKey> places;
};

} // namespace Engine
