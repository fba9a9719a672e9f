/*
 * Fills a page of the debug panel with buttons and values that act straight on the shop's
 * services: the offer without adverts, restored purchases, the daily gift and the pass. Each
 * option is a lambda that holds this object, which therefore has to live as long as the page can
 * call it.
 */
#include "game/shop/ShopDebugOptions.h"

#include "engine/debug/DebugPanel.h"
#include "game/core/adverts/AdFreePassDataManager.h"
#include "game/core/adverts/AdsDataManager.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/core/purchases/IIapPurchaseService.h"
#include "game/shop/gifts/FreeHardOfferService.h"
#include "game/shop/offers/NoAdsOfferCommands.h"

#include <fmt/format.h>

namespace KV
{

void ShopDebugOptions::AddOptions(DebugPage& page)
{
    page.Action("Purchases", "ForceShowNoAdsOffer", [this] {
        // The panel goes first, so that it doesn't lie over the window that opens.
        DebugPanel::Current().Hide();
        // Forced passes over the offer's availability and leaves it unmarked, so a look from here
        // isn't recorded as a showing.
        commands.Create<ShowNoAdsOffersWindowCommand>()->WithPlacement("debug_no_ads")->Forced()->Execute();
    });
    page.Action("Purchases", "RestorePurchases", [this] { Forget(RestoreAsync(), this); });
    page.Action("Store", "ResetFreeHardOfferTimer", [this] { gifts.ResetPeriod(); });

    // The publisher remembers it as well: see "Publisher/IsPremium".
    page.Value(
        "Technical", "NoAds", [this] { return adverts.NoAdsMode().Value(); },
        [this](bool value) { adverts.SetNoAdsMode(value); });
    page.Value("Technical", "AdFreePassActive", [this] { return pass.IsActive(); });
    page.Action("Technical", "ActivateAdFreePassMinute", [this] { pass.TryExtend(std::chrono::minutes(1)); });
    page.Action("Technical", "ResetAdFreePass", [this] { pass.Reset(); });
}

Task<> ShopDebugOptions::RestoreAsync()
{
    const IapRestoreResult result = co_await purchases.RestoreAsync({});
    Log::Info(fmt::format("Restore purchases: {0}, products: {1}", EnumName(result.Result), result.RestoredProducts));
}

} // namespace KV
