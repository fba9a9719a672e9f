/*
 * Ties the currency counters to what the visibility state wants and puts their panel on the screen
 * accordingly. Loading runs a first refresh; a later change starts another unless one is running,
 * whose loop then notices it by the revision. Each pass presents the panel, waits for the layout
 * and reports the revision it showed, which is what WaitForPanelAsync waits for.
 */
#include "game/hud/items/CurrencyPanel.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Log.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/CanvasGroup.h"
#include "game/hud/UIFrameExtensions.h"

namespace KV
{

namespace
{

constexpr int BelowPopups = 50, AboveLoadScreens = 1001;

} // namespace

// Members are initialised in the order of their declaration, so `item` must stay declared after
// those that read `shown`: the move empties it.
CurrencyPanelItemViewModel::CurrencyPanelItemViewModel(std::shared_ptr<ItemViewModel> shown,
                                                       CurrencyPanelVisibilityState& visibility)
    : Quantity(shown->Quantity), SpendFailed(shown->SpendFailed), Icon(shown->Data.Config.DefaultIcon.Load()),
      Visible(Map(visibility.VisibleCurrencies(),
                  [own = MaskOf(shown->Data.Type)](CurrencyMask mask) { return Includes(mask, own); })),
      ShowPlus(Map(visibility.PlusCurrencies(),
                   [own = MaskOf(shown->Data.Type)](CurrencyMask mask) { return Includes(mask, own); })),
      item(std::move(shown)), visibility(visibility)
{}

void CurrencyPanelItemViewModel::OnEnabled()
{
    item->Enable();
    WhileEnabled(OpenStore.Subscribe([this] { visibility.RequestStore(item->Data.Type); }));
}

CurrencyPanelViewModel::CurrencyPanelViewModel(ItemViewModelFactory& items, CurrencyPanelVisibilityState& visibility)
{
    const auto make = [&](ItemType type) {
        return std::make_shared<CurrencyPanelItemViewModel>(items.Create(type), visibility);
    };
    Soft.Set(make(ItemType::SoftCurrency));
    Hard.Set(make(ItemType::HardCurrency));
    Components.Set(make(ItemType::Components));
}

Task<> CurrencyPanelStartup::OnEntryPointLoading()
{
    changed = visibility.Changed.Subscribe([this] {
        if (!isRefreshing) Forget(RefreshAsync(), this);
    });
    return RefreshAsync();
}

void CurrencyPanelStartup::Dispose()
{
    changed.Reset();
    lifetime.Cancel();
}

Task<> CurrencyPanelStartup::RefreshAsync()
{
    isRefreshing = true;
    // Settling turns an exception into a value, so the flag falls after a failure too and the next
    // change can start a refresh.
    const Outcome<> outcome = co_await Settle(FollowAsync());
    isRefreshing = false;
    if (!outcome.IsFailed()) co_return;
    // Lets those who wait for the panel go on, with false as their answer.
    visibility.FailPresentation();
    Log::Exception(outcome.Failure(), this);
}

Task<> CurrencyPanelStartup::FollowAsync()
{
    co_await NextFrame(lifetime.GetToken(), Phase::PreLateUpdate); // a window may take the place of another meanwhile
    int shown;
    do
    {
        // Read before presenting, so that a change during the wait is noticed: with 4 read here
        // and 5 at the end, the panel isn't marked as ready and the loop presents once more.
        shown = visibility.Revision();
        Present();
        co_await Reach(Phase::AfterLayout, lifetime.GetToken());
        visibility.MarkPanelReady(shown);
    } while (shown != visibility.Revision());
}

void CurrencyPanelStartup::Present()
{
    UIView& panel = FindOrCreate<CurrencyPanel>(frame, views);
    const bool isOnTop = visibility.IsOnTop();
    panel.Get<Canvas>()->SortingOrder = isOnTop ? AboveLoadScreens : BelowPopups;
    panel.Object().GetOrAdd<CanvasGroup>().BlocksTouches = !isOnTop;
    if (visibility.VisibleCurrencies().Value() == CurrencyMask::None)
        Forget(frame.Hide(panel, Transition::None), this);
    else
        Forget(frame.Show(panel, viewModel, {.Transition = Transition::None}), this);
}

} // namespace KV
