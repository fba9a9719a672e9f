/*
 * Builds the sections of the shop and ties the life of their tiles to their own. CreateSections
 * turns config entries into tiles and puts the sections in their fixed order. Most sections enable
 * and disable one list of tiles; the offers section instead keeps all candidates and shows those
 * available now, which it checks again while it is enabled.
 */
#include "game/shop/screen/ShopSections.h"

#include "engine/async/EverySecond.h"
#include "game/shop/gifts/FreeHardOfferService.h"

namespace KV
{

// The title key comes from the name of the enumerator: HardCurrency gives "@Shop/HardCurrency".
ShopSectionViewModel::ShopSectionViewModel(ShopSection kind, std::vector<std::shared_ptr<ShopItemViewModel>> items)
    : Kind(kind), Title(LocalizedString("@Shop/" + EnumName(kind))), Items(std::move(items))
{}

void ShopSectionViewModel::OnEnabled()
{
    for (const auto& item : Items)
        item->Enable();
}

void ShopSectionViewModel::OnDisabled()
{
    for (const auto& item : Items)
        item->Disable();
}

// ---- Diamonds

ShopHardCurrencySectionViewModel::ShopHardCurrencySectionViewModel(
    std::vector<std::shared_ptr<ShopItemViewModel>> items, std::shared_ptr<FreeHardOfferViewModel> gift)
    : ShopSectionViewModel(ShopSection::HardCurrency, std::move(items)), FreeHardOffer(gift),
      HasFreeHardOffer(gift != nullptr)
{}

void ShopHardCurrencySectionViewModel::OnEnabled()
{
    ShopSectionViewModel::OnEnabled();
    if (FreeHardOffer.Value()) FreeHardOffer.Value()->Enable();
}

void ShopHardCurrencySectionViewModel::OnDisabled()
{
    // The reverse order of OnEnabled: the gift goes first, then the tiles.
    if (FreeHardOffer.Value()) FreeHardOffer.Value()->Disable();
    ShopSectionViewModel::OnDisabled();
}

// ---- Offers

ShopOffersSectionViewModel::ShopOffersSectionViewModel(std::vector<std::shared_ptr<ShopOfferViewModel>> offers)
    : ShopSectionViewModel(ShopSection::Offers, {}), all(std::move(offers))
{}

// The base version isn't called, since Items is empty here and the tiles are in Offers.
void ShopOffersSectionViewModel::OnEnabled()
{
    WhileEnabled(EverySecond([this] { Refresh(); }));
    // Fills the section at once, without relying on the timer for the first list.
    Refresh();
}

void ShopOffersSectionViewModel::OnDisabled()
{
    for (const auto& offer : Offers)
        offer->Disable();
    Offers.Clear();
}

void ShopOffersSectionViewModel::Refresh()
{
    std::vector<std::shared_ptr<ShopOfferViewModel>> available;
    for (const auto& offer : all)
        if (offer->IsAvailable()) available.push_back(offer);
    // Compares pointers and their order. While the same offers are available, the tiles and the
    // collection are left alone.
    if (std::ranges::equal(available, Offers)) return;
    // New tiles are enabled before they are shown, and old ones disabled after they are gone. From
    // {A} to {A, B}, A gets one Enable and one Disable, and B only an Enable, so the calls stay in
    // balance.
    for (const auto& offer : available)
        offer->Enable();
    // A copy, because Replace overwrites the list that still has to be disabled.
    const std::vector before(Offers.begin(), Offers.end());
    Offers.Replace(std::move(available));
    for (const auto& offer : before)
        offer->Disable();
}

// ---- All of them

std::vector<std::shared_ptr<ShopSectionViewModel>> ShopViewModelFactory::CreateSections() const
{
    std::vector<std::shared_ptr<ShopItemViewModel>> diamonds;
    for (const ShopIapEntry& entry : config.HardCurrency)
        diamonds.push_back(std::make_shared<ShopHardCurrencyItemViewModel>(entry, flights, purchases));
    std::shared_ptr<FreeHardOfferViewModel> gift;
    // Decided once, when the sections are created. Otherwise the pointer stays null and the
    // section reports no gift.
    if (gifts.IsAvailable()) gift = std::make_shared<FreeHardOfferViewModel>(gifts, flights, adverts);

    std::vector<std::shared_ptr<ShopSectionViewModel>> sections{
        std::make_shared<ShopHardCurrencySectionViewModel>(std::move(diamonds), std::move(gift))};
    const auto addExchange = [&](ShopSection kind, const std::vector<ShopExchangeEntry>& entries) {
        std::vector<std::shared_ptr<ShopItemViewModel>> items;
        for (const ShopExchangeEntry& entry : entries)
            items.push_back(std::make_shared<ShopExchangeItemViewModel>(entry, flights, exchange));
        // An exchange section without entries is left out altogether.
        if (!items.empty()) sections.push_back(std::make_shared<ShopSectionViewModel>(kind, std::move(items)));
    };
    addExchange(ShopSection::SoftCurrency, config.SoftCurrency);
    addExchange(ShopSection::Components, config.Components);
    // Both are only candidates. Refresh decides whether they are shown.
    sections.push_back(std::make_shared<ShopOffersSectionViewModel>(std::vector<std::shared_ptr<ShopOfferViewModel>>{
        offers.CreateAdFreePass("shop_ad_free_pass"), offers.CreateNoAds("shop_no_ads")}));
    return sections;
}

} // namespace KV
