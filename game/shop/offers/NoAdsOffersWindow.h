/*
 * Declares the view model that sets the two offers against adverts side by side, and its popup;
 * the caller awaits WaitForCompletionAsync for the end.
 */
#pragma once

#include "engine/async/CompletionSource.h"
#include "engine/ui/UIView.h"
#include "game/shop/offers/ShopOffers.h"

namespace KV
{

class AdsDataManager;

/// Both ways out of adverts, side by side. It closes by itself once one of them was bought.
class NoAdsOffersViewModel : public ViewModel
{
public:
    NoAdsOffersViewModel(const ShopOffersFactory& offers, const std::string& placement, const AdsDataManager& ads,
                         AdFreePassDataManager& pass, IIapPurchaseService& purchases);

    Observable<std::shared_ptr<ShopNoAdsOfferViewModel>> NoAdsOffer;
    // Must stay declared above IsAdFreePassAvailable, whose initial value is asked of this offer.
    Observable<std::shared_ptr<ShopAdFreePassOfferViewModel>> AdFreePassOffer;
    Observable<bool> IsAdFreePassAvailable;
    Command<> DeclineCommand;

    // Doesn't tell how it ended: a decline and a purchase look the same here.
    Task<> WaitForCompletionAsync() const { return completion.GetTask(); }

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    bool AreAdsRemoved() const;
    void Refresh();

    const AdsDataManager& ads;
    AdFreePassDataManager& pass;
    IIapPurchaseService& purchases;
    // The state at creation. Must stay declared below ads and pass, since its initialiser reads
    // both through AreAdsRemoved.
    bool wereAdsRemoved;
    CompletionSource<> completion;

    BOOST_DESCRIBE_CLASS(NoAdsOffersViewModel, (ViewModel),
                         (NoAdsOffer, AdFreePassOffer, IsAdFreePassAvailable, DeclineCommand), (), ())
};

class NoAdsOffersWindow : public Popup<NoAdsOffersViewModel>
{};

} // namespace KV
