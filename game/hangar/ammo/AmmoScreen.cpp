/*
 * Shows the player's projectiles as cards, filtered by tab and padded with placeholders. Cards and
 * placeholders are made once, in the constructor, and RefreshCards() only picks among them. A
 * change of ownership or upgradability renews the list; a change of tab also sets the focus back
 * to the first card. AmmoScreenViewModel makes a new catalog each time it is enabled.
 */
#include "game/hangar/ammo/AmmoScreen.h"

#include "game/hud/UIFrameExtensions.h"

namespace KV
{

ProjectileCollectionViewModel::ProjectileCollectionViewModel(const ProjectileListOrder& order,
                                                             const std::shared_ptr<PlayerAmmoConfig>& config,
                                                             const ProjectileCardViewModel::Factory& cards)
{
    for (const auto& tab : {AllTab, UnlockedTab, UpgradableTab})
        tabs.Add(tab.Value());
    for (PlayerProjectileData* projectile : order.Get())
        allCards.push_back(cards.Create(*projectile));
    // Enough to fill the grid even when a tab shows no card: 12 cards with a minimum of 20 give 20
    // places, 30 cards give 30.
    placeholders.resize(std::max(allCards.size(), static_cast<std::size_t>(config->MinimumCatalogSize)));
    for (auto& placeholder : placeholders)
        placeholder = std::make_shared<ProjectilePlaceholderViewModel>();
}

void ProjectileCollectionViewModel::OnEnabled()
{
    for (const auto& card : allCards)
    {
        card->Enable();
        WhileEnabled(card->IsOwned.Subscribe([this] {
            RefreshCards();
            RefreshCounts();
        }));
        WhileEnabled(card->CanUpgrade.Subscribe([this] { RefreshCards(); }));
    }
    for (const auto& tab : tabs.Group())
        tab->Enable();
    // Comes before the first refresh, because IsShown() reads the selected tab without asking
    // whether there is one. Each opening thus begins with all cards.
    tabs.Select(AllTab.Value().get());
    RefreshCards();
    RefreshCounts();
    FocusFirst();
    WhileEnabled(tabs.Selected.Subscribe([this] {
        RefreshCards();
        FocusFirst();
    }));
}

void ProjectileCollectionViewModel::OnDisabled()
{
    FocusedCard.Clear();
    Cards.Clear();
    for (const auto& tab : tabs.Group())
        tab->Disable();
    for (const auto& card : allCards)
        card->Disable();
}

bool ProjectileCollectionViewModel::IsShown(const ProjectileCardViewModel& card) const
{
    switch (tabs.Selected.Value()->Filter)
    {
    case Tab::FilterMode::All:
        return true;
    case Tab::FilterMode::Unlocked:
        return card.IsOwned.Value();
    case Tab::FilterMode::Upgradable:
        return card.CanUpgrade.Value();
    }
    return false;
}

void ProjectileCollectionViewModel::RefreshCards()
{
    std::vector<std::shared_ptr<ProjectileCollectionItemViewModel>> shown;
    for (const auto& card : allCards)
        if (IsShown(*card)) shown.push_back(card);
    // Of 20 places, 3 cards leave 17 for the first placeholders. The end can't fall before the
    // beginning, as there are at least as many placeholders as cards.
    shown.insert(shown.end(), placeholders.begin(), placeholders.end() - static_cast<std::ptrdiff_t>(shown.size()));
    // Compares pointers, and the placeholders are the same objects each time, so an unchanged
    // choice doesn't tell the grid to change.
    if (!std::ranges::equal(shown, Cards)) Cards.Replace(std::move(shown));
}

void ProjectileCollectionViewModel::RefreshCounts()
{
    OwnedCount.Set(
        static_cast<int>(std::ranges::count_if(allCards, [](const auto& card) { return card->IsOwned.Value(); })));
    TotalCount.Set(static_cast<int>(allCards.size()));
}

void ProjectileCollectionViewModel::FocusFirst()
{
    // Cards stand before placeholders, so a placeholder in the first place means that the tab is
    // empty, and the cast gives null. Setting silently and then notifying tells listeners exactly
    // once, even if the first card is the same as before.
    FocusedCard.SetSilently(Cards.IsEmpty() ? nullptr : std::dynamic_pointer_cast<ProjectileCardViewModel>(Cards[0]));
    FocusedCard.Notify();
}

void AmmoScreenViewModel::OnEnabled()
{
    const auto catalog = catalogs.Create();
    catalog->Enable();
    Catalog.Set(catalog);
    WhileEnabled(HideOnce<AmmoScreen>(uiFrame, Close));
}

void AmmoScreenViewModel::OnDisabled()
{
    // Held here because clearing Catalog may drop the last other reference, and Disable() still
    // needs the object.
    const std::shared_ptr<ProjectileCollectionViewModel> catalog = Catalog.Value();
    Catalog.Set(nullptr);
    catalog->Disable();
}

} // namespace KV
