/*
 * Keeps an offer's price and state current on screen and sends its purchase on. While enabled, a
 * view model reads them again in Refresh whenever the purchase service reports a change, and the
 * pass offer does so each second as well. The result of PurchaseAsync isn't read here: what it
 * changes comes back through the subscriptions.
 */
#include "game/shop/offers/ShopOffers.h"

#include "engine/async/Combine.h"
#include "engine/async/EverySecond.h"
#include "game/common/TimeText.h"
#include "game/core/adverts/AdFreePassDataManager.h"
#include "game/core/adverts/AdFreePassOfferConfig.h"
#include "game/core/restrictions/RestrictionsProcessor.h"
#include "game/shop/offers/NoAdsOfferDataManager.h"

namespace KV
{

void ShopOfferViewModel::OnEnabled()
{
    WhileEnabled(purchases.Changed.Subscribe([this] { Refresh(); }));
    WhileEnabled(PurchaseCommand.Subscribe([this] {
        // A press while IsPurchasable is false gives Refused, and the service isn't asked.
        if (!IsPurchasable.Value()) return Refused.Raise();
        const Task<IapPurchaseResult> purchase = purchases.PurchaseAsync(product, placement, Activity());
        if (purchases.HasAskedNobody(purchase)) Refused.Raise();
        Forget(purchase, this);
    }));
    Refresh();
}

void ShopOfferViewModel::Refresh()
{
    const IapProductInfo info = purchases.GetProduct(product);
    Price.Set(info.LocalizedPrice);
    // The store has to sell it and the subclass has to agree: while a pass runs, CanPurchase makes
    // this false although the product is available.
    IsPurchasable.Set(info.IsAvailable && CanPurchase());
}

// ---- No adverts, for good

ShopNoAdsOfferViewModel::ShopNoAdsOfferViewModel(std::string placement, const NoAdsOfferDataManager& offer,
                                                 IIapPurchaseService& purchases)
    : ShopOfferViewModel(offer.Config().Product, std::move(placement), purchases), offer(offer)
{}

bool ShopNoAdsOfferViewModel::IsAvailable() const
{
    return offer.IsAvailable();
}

// ---- For some days

ShopAdFreePassOfferViewModel::ShopAdFreePassOfferViewModel(std::string placement, const AdFreePassOfferConfig& offer,
                                                           AdFreePassDataManager& pass,
                                                           const RestrictionsProcessor& restrictions,
                                                           IIapPurchaseService& purchases)
    : ShopOfferViewModel(offer.Product, std::move(placement), purchases), DurationDays(offer.DurationDays),
      offer(offer), pass(pass), restrictions(restrictions)
{}

bool ShopAdFreePassOfferViewModel::IsAvailable() const
{
    return restrictions.IsPassed(offer.ActivityRestrictions);
}

bool ShopAdFreePassOfferViewModel::CanPurchase() const
{
    return !pass.IsActive();
}

void ShopAdFreePassOfferViewModel::OnEnabled()
{
    // The base ends with the virtual Refresh, so the values of this class are set at once and not
    // after the first second.
    ShopOfferViewModel::OnEnabled();
    WhileEnabled(pass.Changed.Subscribe([this] { Refresh(); }));
    // The time left runs down without an event, so it has to be read again and again.
    WhileEnabled(EverySecond([this] { Refresh(); }));
}

void ShopAdFreePassOfferViewModel::Refresh()
{
    // The base asks the CanPurchase of this class, so the button is freed soon after the pass has
    // run out.
    ShopOfferViewModel::Refresh();
    IsActive.Set(pass.IsActive());
    TimeLeft.Set(ToClock(pass.Remaining()));
    DurationDays.Set(Limited(&AdFreePassOfferConfig::DurationDays, offer.DurationDays));
}

// ---- Both

std::shared_ptr<ShopNoAdsOfferViewModel> ShopOffersFactory::CreateNoAds(std::string placement) const
{
    // A new view model for each call, so the shop and the window have their own placement and are
    // enabled apart.
    return std::make_shared<ShopNoAdsOfferViewModel>(std::move(placement), noAds, purchases);
}

std::shared_ptr<ShopAdFreePassOfferViewModel> ShopOffersFactory::CreateAdFreePass(std::string placement) const
{
    return std::make_shared<ShopAdFreePassOfferViewModel>(std::move(placement), passOffer, pass, restrictions,
                                                          purchases);
}

} // namespace KV
