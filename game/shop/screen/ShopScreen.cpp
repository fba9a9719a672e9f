/*
 * Runs the two pages of the shop. Enabling creates all sections anew and enables them, also those
 * of the hidden page. The selected tab then decides which of them stand in Sections, and requested
 * decides where that page is scrolled. Disabling takes this down again and resets the request.
 */
#include "game/shop/screen/ShopScreen.h"

#include "engine/async/Combine.h"

#include <algorithm>

namespace KV
{

namespace
{

ShopTab TabOf(ShopSection section)
{
    return section == ShopSection::Offers ? ShopTab::Offers : ShopTab::Currency;
}

} // namespace

ShopScreenViewModel::ShopScreenViewModel(const ShopViewModelFactory& factory, UIFrame& uiFrame)
    : CurrencyTab(std::make_shared<ShopTabViewModel>(ShopTab::Currency)),
      OffersTab(std::make_shared<ShopTabViewModel>(ShopTab::Offers)), factory(factory), uiFrame(uiFrame)
{
    tabs.Add(CurrencyTab.Value());
    tabs.Add(OffersTab.Value());
    tabs.Select(0);
}

void ShopScreenViewModel::FocusSection(ShopSection section)
{
    // The constructor adds the tabs in the order of ShopTab, so the enum value is also the index:
    // Offers gives 1.
    tabs.Select(static_cast<int>(TabOf(section)));
    // Stored after the selection, because the subscription on the selected tab sets requested to
    // the first section of the new page.
    requested = section;
    Focus();
}

/// Nothing changes on a page without that section.
void ShopScreenViewModel::Focus()
{
    const auto found = std::ranges::find(Sections, requested, &ShopSectionViewModel::Kind);
    if (found == Sections.end()) return;
    // Set silently and then announced, so that a second request for the same section scrolls
    // again.
    FocusedSection.SetSilently(found == Sections.begin() ? nullptr : *found);
    FocusedSection.Notify();
}

void ShopScreenViewModel::OnEnabled()
{
    all = factory.CreateSections();
    for (const auto& section : all)
        section->Enable();
    for (const auto& tab : tabs.Group())
        tab->Enable();
    WhileEnabled(Close.Subscribe([this] {
        if (uiFrame.IsInteractable.Value()) Forget(uiFrame.Hide<ShopScreen>(), this);
    }));
    WhileEnabled(tabs.Selected.Subscribe([this] {
        ShowPage();
        // There is a first section on both pages: CreateSections adds hard currency and offers
        // even when they have no tiles.
        requested = Sections[0]->Kind;
        Focus();
    }));
    ShowPage();
    Focus();
}

void ShopScreenViewModel::OnDisabled()
{
    for (const auto& tab : tabs.Group())
        tab->Disable();
    FocusedSection.Clear();
    Sections.Clear();
    for (const auto& section : std::exchange(all, {}))
        section->Disable();
    // Sections is empty by now, so Focus returns early.
    FocusSection(ShopSection::HardCurrency); // the next visit begins there
}

void ShopScreenViewModel::ShowPage()
{
    std::vector<std::shared_ptr<ShopSectionViewModel>> page;
    for (const auto& section : all)
        if (TabOf(section->Kind) == tabs.Selected.Value()->Tab) page.push_back(section);
    Sections.Replace(std::move(page));
}

} // namespace KV
