/*
 * Turns taps on the menu bar and requests for currency into moves between windows. Want stores a
 * wish in pending, and NavigateAsync takes it out once the frame is interactable and no other move
 * is under way. The table of places ties each tab to its window, to whether the bar stands there,
 * and to the way of opening it. The same table serves in the other direction when the window
 * changes, to mark the right tab and to show or hide the bar.
 */
#include "game/campaign/menu/BottomMenuController.h"

#include "engine/async/Combine.h"
#include "engine/core/Log.h"
#include "game/campaign/StartGameplayScreen.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/hangar/ammo/AmmoScreen.h"
#include "game/hangar/vehicles/HangarScreen.h"
#include "game/hud/BottomMenuVisibility.h"
#include "game/hud/UIFrameExtensions.h"
#include "game/hud/items/CurrencyPanelVisibility.h"
#include "game/pvp/screens/OpenPvpCommand.h"
#include "game/pvp/screens/PvpLockedPopup.h"
#include "game/pvp/screens/PvpScreen.h"
#include "game/shop/screen/OpenShopCommand.h"

#include <algorithm>

namespace KV
{

BottomMenuController::BottomMenuController(UIFrame& uiFrame, BottomMenuViewModel& viewModel, AmmoScreenViewModel& ammo,
                                           CommandsFactory& commands, BottomMenuVisibility& visibility,
                                           CurrencyPanelVisibilityState& currencies)
    : uiFrame(uiFrame), commands(commands), currencies(currencies), viewModel(viewModel), visibility(visibility)
{
    const ViewClass start = TypeOf<StartGameplayScreen>();
    // Battle and duels ignore the back destination: the first goes back to the start screen, the
    // second opens through its own command. The hangar is a tab whose window has no menu bar,
    // hence its false.
    places = {
        {BottomMenuTab::Battle, start, true, [&uiFrame, start](ViewClass) { return uiFrame.Close(start); }},
        {BottomMenuTab::Ammo, TypeOf<AmmoScreen>(), true,
         [this, &ammo](ViewClass backTo) { return OpenAmmoAsync(ammo, backTo); }},
        {BottomMenuTab::Shop, TypeOf<ShopScreen>(), true,
         [&commands](ViewClass backTo) {
             return commands.Create<OpenShopCommand>()->WithBackDestination(backTo)->ExecuteAsync();
         }},
        {BottomMenuTab::Hangar, TypeOf<HangarScreen>(), false,
         [&commands](ViewClass backTo) {
             return commands.Create<OpenHangarCommand>()->WithBackDestination(backTo).ExecuteAsync();
         }},
        {BottomMenuTab::Pvp, TypeOf<PvpScreen>(), true,
         [&commands](ViewClass) { return commands.Create<OpenPvpCommand>()->ExecuteAsync(); }},
    };
}

void BottomMenuController::Initialize()
{
    subscriptions.push_back(
        uiFrame.CurrentChanged.Subscribe([this](UIView*, UIView* current, bool) { HandleWindowChanged(current); }));
    subscriptions.push_back(uiFrame.IsInteractable.Subscribe([this](bool) { TryNavigate(); }));
    // Taps count only while the bar is meant to be shown. If the frame isn't interactable at that
    // moment, the wish stays pending.
    subscriptions.push_back(viewModel.Picked.Subscribe([this](BottomMenuTab tab) {
        if (isShown) Want({tab});
    }));
    subscriptions.push_back(viewModel.PvpButton.Value()->LockedClick.Subscribe(
        [this] { commands.Create<OpenPvpLockedPopupCommand>()->Execute(); }));
    // Not tied to isShown. In contrast to a picked tab, a request made while the frame isn't
    // interactable is dropped, not kept for later.
    subscriptions.push_back(currencies.StoreRequested.Subscribe([this](ItemType missing) {
        if (uiFrame.IsInteractable.Value()) Want({BottomMenuTab::Shop, missing});
    }));
    subscriptions.push_back(
        visibility.IsHidden().Subscribe([this](bool) { RefreshVisibility(GetBaseWindow(uiFrame)); }));
}

void BottomMenuController::Dispose()
{
    // Subscriptions go first, so that no event can store a new wish while the running navigation
    // is being cancelled.
    subscriptions.clear();
    pending.reset();
    lifetime.Cancel();
}

const BottomMenuController::Place* BottomMenuController::Find(UIView* window) const
{
    // A null window matches no place. The pointer returned leads into places, which must not
    // change while it is in use; it is filled once, in the constructor.
    const auto found =
        std::ranges::find_if(places, [&](const Place& place) { return window && place.Window.Includes(*window); });
    return found == places.end() ? nullptr : &*found;
}

bool BottomMenuController::ShowsMenu(UIView* window) const
{
    const Place* place = Find(window);
    return place && place->ShowsMenu;
}

void BottomMenuController::HandleWindowChanged(UIView* current)
{
    // A popup lies over a window without replacing it, so the marked tab, the bar and a waiting
    // wish stay as they are.
    if (current && current->Kind() == ViewKind::Popup) return;
    const Place* place = Find(current);
    viewModel.Select(place ? std::optional(place->Tab) : std::nullopt);
    // A tab wish makes no sense once the bar is gone, for example after entering the hangar. A
    // wish for currency has Missing set and survives.
    if (!ShowsMenu(current) && pending && pending->Missing == ItemType::None) pending.reset();
    RefreshVisibility(current);
}

void BottomMenuController::RefreshVisibility(UIView* window)
{
    const bool isWanted = ShowsMenu(window) && !visibility.IsHidden().Value();
    // Stores the new state and compares it with the old one, so the panel is shown or hidden only
    // on a real change.
    if (std::exchange(isShown, isWanted) == isWanted) return;
    if (isWanted)
        Forget(uiFrame.ShowPanel<BottomMenu>(viewModel));
    else
        Forget(uiFrame.Hide<BottomMenu>());
}

void BottomMenuController::Want(Wish wish)
{
    // Replaces a wish that still waits: whoever taps ammunition and then the shop during one
    // transition is led to the shop alone.
    pending = wish;
    TryNavigate();
}

void BottomMenuController::TryNavigate()
{
    if (!isNavigating && pending && uiFrame.IsInteractable.Value()) Forget(NavigateAsync(lifetime.GetToken()), this);
}

/// A window can take touches again while this still waits for its transition: so it looks again by itself.
Task<> BottomMenuController::NavigateAsync(Token token)
{
    isNavigating = true;
    while (!token.IsCancelled() && pending && uiFrame.IsInteractable.Value())
    {
        // The wish is taken out before the move begins, so one that arrives during the move is
        // kept for the next round. Settle hands a failure back as a value; if it were thrown here,
        // isNavigating would stay true and block later navigation.
        const Outcome<> end = co_await Settle(Transit(GoAsync(*std::exchange(pending, std::nullopt)), token));
        if (!end.IsFailed()) continue;
        // After a failure, a wish that came in meanwhile is given up too, which ends the loop.
        pending.reset();
        Log::Exception(end.Failure(), this);
    }
    isNavigating = false;
}

Task<> BottomMenuController::GoAsync(Wish wish)
{
    if (wish.Missing != ItemType::None) co_return co_await OpenStoreAsync(wish.Missing);
    // Looks at the window that is current now, not at the one where the tap happened, and does
    // nothing if the wanted tab is already there.
    const Place* now = Find(uiFrame.Current());
    if (!now || !now->ShowsMenu || now->Tab == wish.Tab) co_return;
    const auto wanted = std::ranges::find(places, wish.Tab, &Place::Tab);
    if (wanted == places.end()) co_return;
    const ViewClass duels = DuelsBehind();
    co_await wanted->Open(duels ? duels : TypeOf<StartGameplayScreen>());
}

Task<> BottomMenuController::OpenStoreAsync(ItemType missing)
{
    // With no currency on offer for purchase there is nowhere to lead, so the task ends without
    // opening the shop.
    if (currencies.PlusCurrencies().Value() == CurrencyMask::None) return {};
    // Soft currency and components have sections of their own; whatever else is missing leads to
    // hard currency.
    const ShopSection section = missing == ItemType::SoftCurrency ? ShopSection::SoftCurrency
                                : missing == ItemType::Components ? ShopSection::Components
                                                                  : ShopSection::HardCurrency;
    return commands.Create<OpenShopCommand>()->WithSection(section)->WithBackDestination(DuelsBehind())->ExecuteAsync();
}

/// Whoever has come from there goes back. Among duels it is another one, which leads back to them.
Task<> BottomMenuController::OpenAmmoAsync(AmmoScreenViewModel& ammo, ViewClass backTo)
{
    if (!DuelsBehind() && IsOnPath(TypeOf<AmmoScreen>())) return uiFrame.Close(TypeOf<AmmoScreen>());
    return uiFrame.Show<AmmoScreen>(ammo, {.BackTo = backTo});
}

bool BottomMenuController::IsOnPath(ViewClass window) const
{
    // An entry on the path may have no view, and is then passed over.
    return std::ranges::any_of(uiFrame.Path(),
                               [&](const UIFrame::Entry& entry) { return entry.View && window.Includes(*entry.View); });
}

/// The window of the duels, if the player has come from there.
ViewClass BottomMenuController::DuelsBehind() const
{
    const auto duels = std::ranges::find(places, BottomMenuTab::Pvp, &Place::Tab);
    return duels != places.end() && IsOnPath(duels->Window) ? duels->Window : ViewClass();
}

} // namespace KV
