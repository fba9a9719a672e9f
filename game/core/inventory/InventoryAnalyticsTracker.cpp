/*
 * Passes each quantity change that the inventory announces on to analytics. The subscription is
 * made in OnEntryPointLoading, at a stage after the save is loaded, and lasts until Dispose
 * replaces it. Hard and soft currency have calls of their own, while other kinds are reported
 * under their enum name.
 */
#include "game/core/inventory/InventoryAnalyticsTracker.h"

namespace KV
{

Task<> InventoryAnalyticsTracker::OnEntryPointLoading()
{
    subscription = inventory.ItemQuantityChanged.Subscribe(
        [this](const ItemQuantityChange& change) { HandleQuantityChanged(change); });
    return {};
}

void InventoryAnalyticsTracker::HandleQuantityChanged(const ItemQuantityChange& change)
{
    switch (change.Type)
    {
    case ItemType::HardCurrency:
        return analytics.TrackHardChange(change.Delta, change.Before, change.Source);
    case ItemType::SoftCurrency:
        return analytics.TrackSoftChange(change.Delta, change.Before, change.Source);
    default:
        return analytics.TrackCustomCurrencyChange(EnumName(change.Type), change.Delta, change.Before, change.Source);
    }
}

} // namespace KV
