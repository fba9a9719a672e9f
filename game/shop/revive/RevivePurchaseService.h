/*
 * Tells what a revive costs, whether the player has that much, and takes the payment.
 */
#pragma once

#include "game/core/inventory/InventoryStorage.h"

namespace KV
{

class PersistenceManager;
class ReviveConfig;

/// A second chance for diamonds.
class RevivePurchaseService
{
public:
    RevivePurchaseService(const ReviveConfig& config, InventoryStorage& inventory, PersistenceManager& persistence)
        : config(config), inventory(inventory), persistence(persistence)
    {}

    ItemValue Cost() const;

    // Only a look at the balance: TryPurchase can still return false if the diamonds are spent in
    // between.
    bool CanAfford() const { return inventory.Has(Cost()); }

    bool TryPurchase();

private:
    const ReviveConfig& config;
    InventoryStorage& inventory;
    PersistenceManager& persistence;
};

} // namespace KV
