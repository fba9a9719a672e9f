#pragma once

#include "engine/core/Command.h"
#include "engine/ui/UIView.h"
#include "game/core/inventory/ItemViewModel.h"
#include "game/core/startup/IGameEntryPointLoadable.h"
#include "game/hud/IViewFactory.h"
#include "game/hud/items/CurrencyPanelVisibility.h"

namespace KV
{

/// The counter of one currency. What still flies there isn't in its number yet.
class CurrencyPanelItemViewModel : public ViewModel
{
public:
    CurrencyPanelItemViewModel(std::shared_ptr<ItemViewModel> item, CurrencyPanelVisibilityState& visibility);

    Observable<int> Quantity;
    ObservableEvent<> SpendFailed; // somebody wanted more than there is
    Observable<std::shared_ptr<Sprite>> Icon;
    ReadOnly<bool> Visible, ShowPlus;
    Command<> OpenStore;

protected:
    void OnEnabled() override;

    void OnDisabled() override { item->Disable(); }

private:
    std::shared_ptr<ItemViewModel> item;
    CurrencyPanelVisibilityState& visibility;

    BOOST_DESCRIBE_CLASS(CurrencyPanelItemViewModel, (ViewModel),
                         (Quantity, SpendFailed, Icon, Visible, ShowPlus, OpenStore), (), ())
};

class CurrencyPanelViewModel : public ViewModel
{
public:
    CurrencyPanelViewModel(ItemViewModelFactory& items, CurrencyPanelVisibilityState& visibility);

    Observable<std::shared_ptr<CurrencyPanelItemViewModel>> Soft, Hard, Components;

private:
    BOOST_DESCRIBE_CLASS(CurrencyPanelViewModel, (ViewModel), (Soft, Hard, Components), (), ())
};

/// Lies over all windows that ask for it, and is where coins fly to.
class CurrencyPanel : public Panel<CurrencyPanelViewModel>
{};

/// Shows the panel while anything of it is wanted.
class CurrencyPanelStartup : public Living, public IGameEntryPointLoadable, public IDisposable
{
public:
    CurrencyPanelStartup(UIFrame& frame, IViewFactory& views, CurrencyPanelViewModel& viewModel,
                         CurrencyPanelVisibilityState& visibility)
        : frame(frame), views(views), viewModel(viewModel), visibility(visibility)
    {}

    EntryPointLoadStage Stage() const override { return EntryPointLoadStage::AfterSaveLoad; }

    Task<> OnEntryPointLoading() override;
    void Dispose() override;

private:
    /// Never fails: without its panel the game goes on, and the next change tries again.
    Task<> RefreshAsync();
    Task<> FollowAsync();
    void Present();

    UIFrame& frame;
    IViewFactory& views;
    CurrencyPanelViewModel& viewModel;
    CurrencyPanelVisibilityState& visibility;
    Subscription changed;
    CancellationSource lifetime;
    bool isRefreshing = false;
};

} // namespace KV
