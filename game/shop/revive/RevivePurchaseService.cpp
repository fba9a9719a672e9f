/*
 * Takes the configured price of a revive from the inventory, as a change that is to be saved.
 */
#include "game/shop/revive/RevivePurchaseService.h"

#include "game/battle/revive/ReviveConfig.h"
#include "game/core/save/SavedChange.h"

namespace KV
{

ItemValue RevivePurchaseService::Cost() const
{
    return {ItemType::HardCurrency, config.HardCurrencyCost};
}

bool RevivePurchaseService::TryPurchase()
{
    SavedChange change(persistence, "A revive was paid, but saving failed: {0}", inventory);
    if (inventory.TrySpend(Cost(), "revive")) return true;
    // The spend was refused, so there is no payment to save.
    change.LeaveUnsaved();
    return false;
}

} // namespace KV
