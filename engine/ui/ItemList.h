#pragma once

#include "engine/ui/ItemPicker.h"
#include "engine/ui/binding/Slot.h"

namespace Engine
{

/// A collection of view models, or the one that a variable holds.
class CollectionSlot final : public Slot
{
public:
    CollectionSlot() = default;

    CollectionSlot(const CollectionSlot& other) : Slot(other) {}

    CollectionSlot& operator=(const CollectionSlot& other) { return Copy(*this, other); }

    bool Accepts(const Bindable& bindable, const TypeInfo& handle) const override;

    std::vector<std::shared_ptr<ViewModel>> All() const;

private:
    friend class Slots;

    void Disconnect() override;
    void Refresh() override;

    std::function<void()> changed;
    Subscription subscription;
};

/// Shows one item for each element of a bound collection, in its order, as the children of its own element:
///
///     "Content/ItemList": { "Items": "{Cards}", "Templates": { "ProjectileCardViewModel": "UI/Ammo/Card" } }
class ItemList : public ItemPicker
{
public:
    struct Item
    {
        Ref<SceneObject> Object;
        std::shared_ptr<Engine::ViewModel> ViewModel;
    };

    /// Gives the path of the collection; files do it with the member "Items".
    void BindItems(std::string path) { source.Bind(std::move(path)); }

    /// In the order of the collection.
    const std::vector<Item>& Items() const { return items; }

    /// The items are as the collection says.
    Event<> Changed;

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

    static void Mark(Marks<ItemList>& marks) { marks[&ItemList::source].Named("Items"); }

private:
    void Refresh();
    void Match(const std::vector<std::shared_ptr<ViewModel>>& wanted);

    CollectionSlot source;
    Slots slots;
    std::vector<Item> items;
    bool isRefreshing = false, isStale = false;

    BOOST_DESCRIBE_CLASS(ItemList, (ItemPicker), (), (), (source))
};

} // namespace Engine
