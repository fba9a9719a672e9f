#pragma once

#include "engine/ui/UIFrame.h"
#include "game/hangar/ammo/ProjectileCardViewModel.h"
#include "game/hangar/ammo/ProjectileListOrder.h"
#include "game/hud/IHidesLevel.h"
#include "game/hud/widgets/SelectableButton.h"

namespace KV
{

class ProjectileCatalogTabViewModel : public SelectableButtonViewModel<ProjectileCatalogTabViewModel>
{
public:
    enum class FilterMode
    {
        All,
        Unlocked,
        Upgradable
    };

    explicit ProjectileCatalogTabViewModel(FilterMode filter) : Filter(filter) {}

    const FilterMode Filter;
};

/// All projectiles of the player in a grid that always has the same number of places, with tabs that choose among them.
/// It lives for one opening of its window.
class ProjectileCollectionViewModel : public ViewModel
{
public:
    using Factory = Engine::Factory<ProjectileCollectionViewModel>;

    ProjectileCollectionViewModel(const ProjectileListOrder& order, const std::shared_ptr<PlayerAmmoConfig>& config,
                                  const ProjectileCardViewModel::Factory& cards);

    using Tab = ProjectileCatalogTabViewModel;

    ObservableCollection<ProjectileCollectionItemViewModel> Cards;
    Observable<std::shared_ptr<Tab>> AllTab{std::make_shared<Tab>(Tab::FilterMode::All)};
    Observable<std::shared_ptr<Tab>> UnlockedTab{std::make_shared<Tab>(Tab::FilterMode::Unlocked)};
    Observable<std::shared_ptr<Tab>> UpgradableTab{std::make_shared<Tab>(Tab::FilterMode::Upgradable)};
    Observable<std::shared_ptr<ProjectileCardViewModel>> FocusedCard; // the first one; told with each change of the tab
    Observable<int> OwnedCount, TotalCount;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    bool IsShown(const ProjectileCardViewModel& card) const;
    void RefreshCards();
    void RefreshCounts();
    void FocusFirst();

    SelectableButtonsViewModelsGroup<Tab> tabs;
    std::vector<std::shared_ptr<ProjectileCardViewModel>> allCards;
    std::vector<std::shared_ptr<ProjectilePlaceholderViewModel>> placeholders; // as many as there are places

    BOOST_DESCRIBE_CLASS(ProjectileCollectionViewModel, (ViewModel),
                         (Cards, AllTab, UnlockedTab, UpgradableTab, FocusedCard, OwnedCount, TotalCount), (), ())
};

class AmmoScreenViewModel : public ViewModel
{
public:
    AmmoScreenViewModel(UIFrame& uiFrame, const ProjectileCollectionViewModel::Factory& catalogs)
        : uiFrame(uiFrame), catalogs(catalogs)
    {}

    Observable<std::shared_ptr<ProjectileCollectionViewModel>> Catalog{nullptr}; // null while it is hidden
    Command<> Close;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    UIFrame& uiFrame;
    const ProjectileCollectionViewModel::Factory catalogs;

    BOOST_DESCRIBE_CLASS(AmmoScreenViewModel, (ViewModel), (Catalog, Close), (), ())
};

class AmmoScreen : public Window<AmmoScreenViewModel>, public IHidesLevel
{};

} // namespace KV
