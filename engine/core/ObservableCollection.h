#pragma once

#include "engine/core/Bindable.h"
#include "engine/core/Event.h"
#include "engine/core/Living.h"

#include <algorithm>
#include <vector>

namespace Engine
{

/// What all handles of one collection share.
template <class T>
class Collection : public AnyCollection
{
public:
    using Items = std::vector<std::shared_ptr<T>>;

    const Items& All() const { return items; }

    template <class Change>
    void Edit(Change change)
    {
        const auto keep = shared_from_this();
        change(items);
        changed.Raise();
    }

    std::size_t Count() const override { return items.size(); }

    std::shared_ptr<Living> At(std::size_t index) const override { return items.at(index); }

    Subscription Follow(std::move_only_function<void()> handler) override
    {
        return changed.Subscribe(std::move(handler));
    }

private:
    Items items;
    Event<> changed;
};

/// The reading half of an ObservableCollection, and like it a handle.
template <class T>
class ReadOnlyCollection
{
public:
    using ValueType = T;

    ReadOnlyCollection() : collection(std::make_shared<Collection<T>>()) {}

    ReadOnlyCollection(const ReadOnlyCollection&) = default; // there is no move: a handle is never empty
    ReadOnlyCollection& operator=(const ReadOnlyCollection&) = default;

    std::size_t Count() const { return collection->Count(); }

    bool IsEmpty() const { return Count() == 0; }

    const std::shared_ptr<T>& operator[](std::size_t index) const { return collection->All().at(index); }

    auto begin() const { return collection->All().begin(); }

    auto end() const { return collection->All().end(); }

    /// Calls once for each change, after it.
    Subscription Subscribe(std::move_only_function<void()> changed) const
    {
        return collection->Follow(std::move(changed));
    }

    const std::shared_ptr<Collection<T>>& Any() const { return collection; }

protected:
    std::shared_ptr<Collection<T>> collection;
};

/// An ordered list of view models that a view shows item by item; classes derived from T may stand side by side. Each
/// call is one change, also one that replaces everything. Copies are handles on the same collection.
template <class T>
class ObservableCollection : public ReadOnlyCollection<T>
{
public:
    using Items = std::vector<std::shared_ptr<T>>;

    ObservableCollection() = default;

    explicit ObservableCollection(Items items) { Replace(std::move(items)); }

    void Add(std::shared_ptr<T> item) { Insert(this->Count(), std::move(item)); }

    /// At the end when the index lies beyond it.
    void Insert(std::size_t index, std::shared_ptr<T> item)
    {
        Edit([&](Items& items) {
            items.insert(items.begin() + static_cast<std::ptrdiff_t>(std::min(index, items.size())), std::move(item));
        });
    }

    /// False, and no change, when it isn't there.
    bool Remove(const std::shared_ptr<T>& item)
    {
        const auto found = std::find(this->begin(), this->end(), item);
        if (found == this->end()) return false;
        const auto index = found - this->begin();
        Edit([&](Items& items) { items.erase(items.begin() + index); });
        return true;
    }

    void Replace(Items next)
    {
        Edit([&](Items& items) { items.swap(next); });
    }

    void Clear()
    {
        if (!this->IsEmpty()) Replace({});
    }

private:
    template <class Change>
    void Edit(Change change)
    {
        const auto shared = this->collection; // lives through the call, whatever handlers do
        shared->Edit(std::move(change));
    }
};

} // namespace Engine
