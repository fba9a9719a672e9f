/*
 * Declares the sections of the shop screen and the factory that makes them. The base section holds
 * a list of tiles given at construction. One derived section adds an optional gift, and the other
 * leaves the base list empty and keeps a changing list of its own. The screen sees them all as
 * base sections, and enables and disables them through that type.
 */
#pragma once

#include "game/shop/gifts/FreeHardOfferViewModel.h"
#include "game/shop/offers/ShopOffers.h"
#include "game/shop/screen/ShopItems.h"

namespace KV
{

class FreeHardOfferService;

// The screen shows Offers on a page of its own and every other value on the currency page, so a
// new value lands there unless TabOf is changed too.
enum class ShopSection
{
    HardCurrency,
    SoftCurrency,
    Components,
    Offers
};
BOOST_DESCRIBE_ENUM(ShopSection, HardCurrency, SoftCurrency, Components, Offers)

/// A shelf of the shop, with tiles. It enables them with itself.
class ShopSectionViewModel : public ViewModel
{
public:
    ShopSectionViewModel(ShopSection kind, std::vector<std::shared_ptr<ShopItemViewModel>> items);

    // Constant, since the screen picks the page by it and also finds the section to scroll to by
    // it.
    const ShopSection Kind;
    Observable<LocalizedString> Title;
    // Enabling and disabling each walk this list, so a tile added or removed in between would miss
    // one of the two calls.
    ObservableCollection<ShopItemViewModel> Items;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    BOOST_DESCRIBE_CLASS(ShopSectionViewModel, (ViewModel), (Title, Items), (), ())
};

/// Diamonds, and above them the gift of the day.
class ShopHardCurrencySectionViewModel : public ShopSectionViewModel
{
public:
    /// The gift may be null.
    ShopHardCurrencySectionViewModel(std::vector<std::shared_ptr<ShopItemViewModel>> items,
                                     std::shared_ptr<FreeHardOfferViewModel> gift);

    Observable<std::shared_ptr<FreeHardOfferViewModel>> FreeHardOffer;
    // Set once in the constructor from the gift. It doesn't follow a later change of
    // FreeHardOffer.
    Observable<bool> HasFreeHardOffer;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    BOOST_DESCRIBE_CLASS(ShopHardCurrencySectionViewModel, (ShopSectionViewModel), (FreeHardOffer, HasFreeHardOffer),
                         (), ())
};

/// What lasts. Offers come and go while the player looks.
class ShopOffersSectionViewModel : public ShopSectionViewModel
{
public:
    explicit ShopOffersSectionViewModel(std::vector<std::shared_ptr<ShopOfferViewModel>> offers);

    // The available part of all, in the same order. Empty while the section is disabled.
    ObservableCollection<ShopOfferViewModel> Offers;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void Refresh();

    // Every candidate, kept for the life of the section, so that an offer which went away can
    // return.
    std::vector<std::shared_ptr<ShopOfferViewModel>> all;

    BOOST_DESCRIBE_CLASS(ShopOffersSectionViewModel, (ShopSectionViewModel), (Offers), (), ())
};

/// Fills the shelves for one visit. Empty ones take no room.
class ShopViewModelFactory
{
public:
    ShopViewModelFactory(const ShopConfig& config, FreeHardOfferService& gifts, ShopExchangeService& exchange,
                         IIapPurchaseService& purchases, const ShopOffersFactory& offers,
                         const ItemFlowViewModelFactory& flights, const RewardedAdButtonViewModelFactory& adverts)
        : config(config), gifts(gifts), exchange(exchange), purchases(purchases), offers(offers), flights(flights),
          adverts(adverts)
    {}

    // Makes new, not yet enabled sections on each call, in this order: hard currency, soft
    // currency, components, offers. The caller enables and disables them.
    std::vector<std::shared_ptr<ShopSectionViewModel>> CreateSections() const;

private:
    // This and the members below are references, so all of them must outlive the factory.
    const ShopConfig& config;
    FreeHardOfferService& gifts;
    ShopExchangeService& exchange;
    IIapPurchaseService& purchases;
    const ShopOffersFactory& offers;
    const ItemFlowViewModelFactory& flights;
    const RewardedAdButtonViewModelFactory& adverts;
};

} // namespace KV
