#pragma once

#include "engine/ui/UIFrame.h"
#include "game/hud/IHidesLevel.h"
#include "game/hud/widgets/SelectableButton.h"
#include "game/shop/screen/ShopSections.h"

namespace KV
{

enum class ShopTab
{
    Currency,
    Offers
};

class ShopTabViewModel : public SelectableButtonViewModel<ShopTabViewModel>
{
public:
    explicit ShopTabViewModel(ShopTab tab) : Tab(tab) {}

    const ShopTab Tab;
};

/// The shop has two pages: currencies, and what lasts. Its shelves are filled anew for each visit.
class ShopScreenViewModel : public ViewModel
{
public:
    ShopScreenViewModel(const ShopViewModelFactory& factory, UIFrame& uiFrame);

    ObservableCollection<ShopSectionViewModel> Sections;              // of the page
    Observable<std::shared_ptr<ShopSectionViewModel>> FocusedSection; // to scroll to; null for the top of the page
    Observable<std::shared_ptr<ShopTabViewModel>> CurrencyTab, OffersTab;
    Command<> Close;

    /// Opens the page of that section and scrolls there, now or with the next visit.
    void FocusSection(ShopSection section);

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void ShowPage();
    void Focus();

    const ShopViewModelFactory& factory;
    UIFrame& uiFrame;
    SelectableButtonsViewModelsGroup<ShopTabViewModel> tabs;
    std::vector<std::shared_ptr<ShopSectionViewModel>> all;
    ShopSection requested = ShopSection::HardCurrency;

    BOOST_DESCRIBE_CLASS(ShopScreenViewModel, (ViewModel), (Sections, FocusedSection, CurrencyTab, OffersTab, Close),
                         (), ())
};

class ShopScreen : public Window<ShopScreenViewModel>, public IHidesLevel
{};

} // namespace KV
