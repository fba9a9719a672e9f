#pragma once

#include "engine/ui/binding/ViewModel.h"
#include "game/core/inventory/InventoryStorage.h"

#include <memory>

namespace KV
{

class ItemViewModel;

/// Holds back part of what was just granted, while its icons still fly to the currency panel, and releases it bit by
/// bit: the number on screen climbs with them.
class ItemQuantityReservation
{
public:
    ItemQuantityReservation(ItemViewModel& owner, int amount);
    ItemQuantityReservation(const ItemQuantityReservation&) = delete;
    ItemQuantityReservation& operator=(const ItemQuantityReservation&) = delete;

    ~ItemQuantityReservation() { Dispose(); }

    /// From 0 to 1; a lower value than before changes nothing.
    void SetProgress(float progress);

    /// Gives back the rest. Later calls do nothing.
    void Dispose();

private:
    std::shared_ptr<ItemViewModel> owner;
    int amount, released = 0;
};

/// What screens show of an item: the store's quantity without what is reserved, and never less than 0.
class ItemViewModel : public ViewModel
{
public:
    explicit ItemViewModel(ItemData& data);

    ItemData& Data;
    Observable<int> Quantity{0};
    ObservableEvent<> SpendFailed;

    std::unique_ptr<ItemQuantityReservation> ReserveQuantity(int amount);
    void ReleaseQuantity(int amount);

protected:
    void OnEnabled() override;

private:
    void UpdateQuantity();

    ReadOnly<int> stored; // outlives the store: coins may fly longer than that lives
    std::int64_t pendingQuantity = 0;

    BOOST_DESCRIBE_CLASS(ItemViewModel, (ViewModel), (Quantity, SpendFailed), (), ())
};

/// All screens share one view model for each kind of item.
class ItemViewModelFactory
{
public:
    explicit ItemViewModelFactory(InventoryStorage& inventory) : inventory(inventory) {}

    std::shared_ptr<ItemViewModel> Create(ItemType type);

private:
    InventoryStorage& inventory;
    OrderedMap<ItemType, std::shared_ptr<ItemViewModel>> cache;
};

} // namespace KV
