#pragma once

#include "engine/core/Observable.h"
#include "engine/inject/All.h"
#include "game/core/startup/IGameEntryPointLoadable.h"
#include "game/shop/gifts/IShopAlertSource.h"

namespace KV
{

/// Counts what deserves a look in the shop, for the badge of its tab.
class ShopAlertsSystem : public Living, public IGameEntryPointLoadable
{
public:
    explicit ShopAlertsSystem(All<IShopAlertSource> sources) : sources(std::move(sources)) {}

    const ReadOnly<int>& AlertsCount() const { return count; }

    EntryPointLoadStage Stage() const override { return EntryPointLoadStage::AfterSaveLoad; }

    int Priority() const override { return 200; } // the offers that it counts have begun

    Task<> OnEntryPointLoading() override;

private:
    void Refresh();

    All<IShopAlertSource> sources;
    Observable<int> count{0};
    Subscription seconds;
};

} // namespace KV
