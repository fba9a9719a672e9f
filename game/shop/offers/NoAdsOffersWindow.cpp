/*
 * Runs the window from opening to answer: OnEnabled enables both offers and listens, and the
 * completion is set by a decline, by the adverts having gone, or by OnDisabled.
 */
#include "game/shop/offers/NoAdsOffersWindow.h"

#include "game/core/adverts/AdFreePassDataManager.h"
#include "game/core/adverts/AdsDataManager.h"

namespace KV
{

NoAdsOffersViewModel::NoAdsOffersViewModel(const ShopOffersFactory& offers, const std::string& placement,
                                           const AdsDataManager& ads, AdFreePassDataManager& pass,
                                           IIapPurchaseService& purchases)
    : NoAdsOffer(offers.CreateNoAds(placement)), AdFreePassOffer(offers.CreateAdFreePass(placement)),
      IsAdFreePassAvailable(AdFreePassOffer.Value()->IsAvailable()), ads(ads), pass(pass), purchases(purchases),
      wereAdsRemoved(AreAdsRemoved())
{}

bool NoAdsOffersViewModel::AreAdsRemoved() const
{
    return ads.NoAdsMode().Value() || pass.IsActive();
}

void NoAdsOffersViewModel::OnEnabled()
{
    NoAdsOffer.Value()->Enable();
    AdFreePassOffer.Value()->Enable();
    WhileEnabled(purchases.Changed.Subscribe([this] { Refresh(); }));
    WhileEnabled(pass.Changed.Subscribe([this] { Refresh(); }));
    WhileEnabled(ads.NoAdsMode().Subscribe([this] { Refresh(); })); // the store may tell of a payment days later
    WhileEnabled(DeclineCommand.Subscribe([this] { completion.TrySetResult(); }));
    Refresh();
}

// Closing by another route ends the wait too, so whoever awaits the answer isn't left hanging.
// After an earlier answer TrySetResult changes nothing.
void NoAdsOffersViewModel::OnDisabled()
{
    NoAdsOffer.Value()->Disable();
    AdFreePassOffer.Value()->Disable();
    completion.TrySetResult();
}

/// The end of a purchase is told, too: then the player has what he has paid for.
void NoAdsOffersViewModel::Refresh()
{
    IsAdFreePassAvailable.Set(AdFreePassOffer.Value()->IsAvailable());
    // OnEnabled comes here at once, so without wereAdsRemoved a window opened for a player who has
    // no adverts already would end immediately.
    if (!purchases.IsBusy() && !wereAdsRemoved && AreAdsRemoved()) completion.TrySetResult();
}

} // namespace KV
