#pragma once

#include "engine/inject/Roles.h"
#include "game/core/analytics/AnalyticsService.h"
#include "game/core/inventory/InventoryStorage.h"
#include "game/core/startup/IGameEntryPointLoadable.h"

namespace KV
{

/// Reports every change of the player's items from the moment on that his progress is loaded.
class InventoryAnalyticsTracker : public Living, public IGameEntryPointLoadable, public IDisposable
{
public:
    InventoryAnalyticsTracker(InventoryStorage& inventory, AnalyticsService& analytics)
        : inventory(inventory), analytics(analytics)
    {}

    EntryPointLoadStage Stage() const override { return EntryPointLoadStage::AfterSaveLoad; }

    Task<> OnEntryPointLoading() override;

    void Dispose() override { subscription = {}; }

private:
    void HandleQuantityChanged(const ItemQuantityChange& change);

    InventoryStorage& inventory;
    AnalyticsService& analytics;
    Subscription subscription;
};

} // namespace KV
