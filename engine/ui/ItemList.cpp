/*
 * Keeps the children of an element in step with a bound collection. CollectionSlot follows its
 * target and calls back into ItemList::Refresh, which compares the items with All() until no
 * further change has come in, and then raises Changed. Match keeps the objects of view models that
 * remain, returns the others to the pool of ItemPicker and takes what is missing from there.
 */
#include "engine/ui/ItemList.h"

#include "engine/core/Log.h"

#include <algorithm>

namespace Engine
{

bool CollectionSlot::Accepts(const Bindable& bindable, const TypeInfo& handle) const
{
    return dynamic_cast<const AnyCollection*>(&bindable) ||
           (dynamic_cast<const AnyVariable*>(&bindable) && handle.Element().Kind() == TypeKind::Pointer);
}

std::vector<std::shared_ptr<ViewModel>> CollectionSlot::All() const
{
    std::vector<std::shared_ptr<ViewModel>> all;
    const std::shared_ptr<Bindable> target = Target().Target;
    if (const auto collection = std::dynamic_pointer_cast<AnyCollection>(target))
        for (std::size_t i = 0; i < collection->Count(); i++)
            all.push_back(std::dynamic_pointer_cast<ViewModel>(collection->At(i)));
    else if (const auto variable = std::dynamic_pointer_cast<AnyVariable>(target))
        all.push_back(std::dynamic_pointer_cast<ViewModel>(variable->Object()));
    // Empty elements and objects that are no view models are left out, so there may be fewer than
    // the collection counts.
    std::erase(all, nullptr);
    return all;
}

void CollectionSlot::Disconnect()
{
    subscription.Reset();
    Slot::Disconnect();
}

void CollectionSlot::Refresh()
{
    const auto collection = std::dynamic_pointer_cast<AnyCollection>(Target().Target);
    // The assignment also ends the subscription to an earlier collection, even when the new target
    // is none.
    subscription = collection ? collection->Follow([this] { changed(); }) : Subscription();
    changed();
}

void ItemList::OnCreated()
{
    slots.On(source, [this] { Refresh(); });
}

void ItemList::OnEnabled()
{
    ItemPicker::OnEnabled();
    slots.Connect(*this);
}

void ItemList::OnDisabled()
{
    ItemPicker::OnDisabled();
    slots.Disconnect();
}

/// What items do when they come and go may change the collection again.
void ItemList::Refresh()
{
    isStale = true;
    // A call from within Match only leaves its mark and returns. The outer loop then matches
    // again, so Match never runs inside itself and Changed comes once, after the last round.
    if (std::exchange(isRefreshing, true)) return;
    while (std::exchange(isStale, false))
        Match(source.All());
    isRefreshing = false;
    Changed.Raise();
}

void ItemList::Match(const std::vector<std::shared_ptr<ViewModel>>& wanted)
{
    // The beginning that still fits is left alone. With A B C shown and A C D wanted, A stays, C
    // keeps its object, B is returned and D is taken. An item that has lost its object ends the
    // beginning, too, and so gets a new one.
    const auto [changed, added] = std::ranges::mismatch(items, wanted, [](const Item& item, const auto& viewModel) {
        return item.Object && item.ViewModel == viewModel;
    });
    const auto first = static_cast<int>(changed - items.begin());
    std::vector<Item> old(changed, items.end()), next;
    items.erase(changed, items.end());
    for (const std::shared_ptr<ViewModel>& viewModel : std::ranges::subrange(added, wanted.end()))
    {
        const auto known = std::ranges::find(old, viewModel, &Item::ViewModel);
        next.push_back({known == old.end() ? Ref<SceneObject>() : known->Object, viewModel});
        // Each object is given out once, so a view model that is in the collection twice gets two.
        if (known != old.end()) old.erase(known);
    }
    for (const Item& item : old)
        if (item.Object) Return(*item.Object);
    for (std::size_t i = 0; i < next.size(); i++)
    {
        Item& item = next[i];
        if (!item.Object) LogErrors([&] { item.Object = Take(item.ViewModel, Object()); }, this);
        if (item.Object) item.Object->GetTransform().SetSiblingIndex(first + static_cast<int>(i));
    }
    // Until here Items() holds just the unchanged beginning, which is what code called by Return
    // and Take finds.
    items.insert(items.end(), next.begin(), next.end());
}

} // namespace Engine
