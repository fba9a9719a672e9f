/*
 * Declares the view models of two lasting purchases and the factory that builds them. The base
 * class holds the product, the placement and the way to buy; a subclass adds whether the offer is
 * made at all, whether it can be bought now, and what else Refresh shows. IsAvailable can be asked
 * before enabling, but Price and IsPurchasable are filled in by the first Refresh.
 */
#pragma once

#include "engine/data/LocalizedString.h"
#include "engine/ui/binding/ViewModel.h"
#include "game/core/purchases/IIapPurchaseService.h"

namespace KV
{

class AdFreePassDataManager;
class AdFreePassOfferConfig;
class NoAdsOfferDataManager;
class RestrictionsProcessor;

/// Something that lasts, for money. `placement` is what the purchase is called.
class ShopOfferViewModel : public ViewModel
{
public:
    Observable<std::string> Price;
    // False until Refresh has asked the service, so the offer doesn't look purchasable too soon.
    Observable<bool> IsPurchasable{false};
    Command<> PurchaseCommand;
    // Raised when a press finds IsPurchasable false, or when HasAskedNobody is true of the
    // purchase just started.
    ObservableEvent<> Refused;

    /// It is offered at all.
    virtual bool IsAvailable() const = 0;

protected:
    ShopOfferViewModel(std::shared_ptr<IapProductConfig> product, std::string placement, IIapPurchaseService& purchases)
        : product(std::move(product)), placement(std::move(placement)), purchases(purchases)
    {}

    void OnEnabled() override;

    // Asked by Refresh on top of the store's own answer. Override it for a condition that passes,
    // such as a pass that still runs.
    virtual bool CanPurchase() const { return true; }

    // An override has to call this one too, or Price and IsPurchasable stand still.
    virtual void Refresh();

private:
    std::shared_ptr<IapProductConfig> product;
    std::string placement;
    IIapPurchaseService& purchases;

    BOOST_DESCRIBE_CLASS(ShopOfferViewModel, (ViewModel), (Price, IsPurchasable, PurchaseCommand, Refused), (), ())
};

/// Nothing between battles, for good.
class ShopNoAdsOfferViewModel : public ShopOfferViewModel
{
public:
    ShopNoAdsOfferViewModel(std::string placement, const NoAdsOfferDataManager& offer, IIapPurchaseService& purchases);

    // Asks the manager: false in no-ads mode and where the restrictions aren't passed.
    bool IsAvailable() const override;

private:
    const NoAdsOfferDataManager& offer;

    BOOST_DESCRIBE_CLASS(ShopNoAdsOfferViewModel, (ShopOfferViewModel), (), (), ())
};

/// Some days without any advert, and with the time that is left of them.
class ShopAdFreePassOfferViewModel : public ShopOfferViewModel
{
public:
    ShopAdFreePassOfferViewModel(std::string placement, const AdFreePassOfferConfig& offer, AdFreePassDataManager& pass,
                                 const RestrictionsProcessor& restrictions, IIapPurchaseService& purchases);

    Observable<bool> IsActive{false};
    // Hours aren't folded into days: 6 days and 18 hours begin with 162, which is 6 times 24 plus
    // 18.
    Observable<std::string> TimeLeft; // "162:12:44"
    Observable<int> DurationDays;
    // Follows DurationDays, which must stay declared above it, because this initialiser reads it.
    ReadOnly<LocalizedString> Title =
        Map(DurationDays, [](int days) { return LocalizedString("@Shop/DaysWithoutAds").With(days); });

    bool IsAvailable() const override;

protected:
    void OnEnabled() override;
    void Refresh() override;

    // False while a pass runs. IsAvailable doesn't look at the pass, so the offer can stay in
    // sight with its time left.
    bool CanPurchase() const override;

private:
    const AdFreePassOfferConfig& offer;
    AdFreePassDataManager& pass;
    const RestrictionsProcessor& restrictions;

    BOOST_DESCRIBE_CLASS(ShopAdFreePassOfferViewModel, (ShopOfferViewModel), (IsActive, TimeLeft, DurationDays, Title),
                         (), ())
};

/// Makes the two of them, for the shop and for the offer that opens by itself.
class ShopOffersFactory
{
public:
    ShopOffersFactory(const NoAdsOfferDataManager& noAds, const AdFreePassOfferConfig& passOffer,
                      AdFreePassDataManager& pass, const RestrictionsProcessor& restrictions,
                      IIapPurchaseService& purchases)
        : noAds(noAds), passOffer(passOffer), pass(pass), restrictions(restrictions), purchases(purchases)
    {}

    std::shared_ptr<ShopNoAdsOfferViewModel> CreateNoAds(std::string placement) const;
    std::shared_ptr<ShopAdFreePassOfferViewModel> CreateAdFreePass(std::string placement) const;

private:
    // Kept as references here and in the view models, so these objects must outlive both.
    const NoAdsOfferDataManager& noAds;
    const AdFreePassOfferConfig& passOffer;
    AdFreePassDataManager& pass;
    const RestrictionsProcessor& restrictions;
    IIapPurchaseService& purchases;
};

} // namespace KV
