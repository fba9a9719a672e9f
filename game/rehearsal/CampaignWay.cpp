/*
 * Leads a thumb through the game's windows, from the start screen through the battle to the tap on
 * its result, and in the same way through a duel. Lessons, offers and loading may come between, so
 * the loops look at the window that is open now, do one thing and look again a frame later.
 * ReachStartAsync clears the way to the start button or to a battle that has already begun.
 * FightAsync then alternates between IsOverAsync, which waits, and TakeTurnAsync, which shoots.
 */
#include "game/rehearsal/CampaignWay.h"

#include "engine/async/Waits.h"
#include "engine/ui/UIFrame.h"
#include "game/battle/PresentationAnchor.h"
#include "game/battle/aim/PlayerAimState.h"
#include "game/campaign/StartGameplayScreen.h"
#include "game/campaign/menu/BottomMenu.h"
#include "game/common/WireboxProvider.h"
#include "game/common/scenes/SceneUtils.h"
#include "game/hangar/ammo/AmmoScreen.h"
#include "game/hangar/vehicles/HangarScreen.h"
#include "game/hud/GameplayScreen.h"
#include "game/hud/LoadScreens.h"
#include "game/hud/connection/NoInternetPopup.h"
#include "game/levels/GameResultScreen.h"
#include "game/levels/LevelEntryPoint.h"
#include "game/levels/LevelLoader.h"
#include "game/levels/LevelScope.h"
#include "game/meta/chests/DailyChestsBubble.h"
#include "game/pvp/screens/PvpScreen.h"
#include "game/pvp/screens/PvpSearchScreen.h"
#include "game/shop/revive/ReviveScreen.h"
#include "game/tutorials/controls/Guidance.h"
#include "game/tutorials/lessons/AimTutorial.h"

#include <array>

namespace KV
{

namespace
{

/// The window in charge, when it is fully there and nothing is being loaded.
UIView* OpenWindow()
{
    const UIFrame& frame = *WireboxProvider::Resolve<UIFrame>();
    const UIView* loading = frame.Find<LevelLoadScreen>();
    UIView* window = frame.Current();
    // Null also while the loading screen is visible, even if a window below would take a touch.
    // Callers take null as a sign to wait.
    return window && window->IsInteractable() && !(loading && loading->IsVisible()) ? window : nullptr;
}

template <class Window>
bool IsOpen()
{
    // Without a window in charge the cast gives null, so nothing counts as open during loading.
    return dynamic_cast<const Window*>(OpenWindow()) != nullptr;
}

} // namespace

const GameplayRoster& CampaignWay::Roster()
{
    const Scene& scene = WireboxProvider::Resolve<LevelLoader>()->GetScene();
    // A level has to lie open. The roster belongs to that level, so ask again after a change
    // instead of keeping the reference.
    return SceneUtils::TryGetRootComponent<LevelScope>(scene)->Services().Get<LevelEntryPoint>().Roster();
}

Task<> CampaignWay::PlayLevelAsync()
{
    for (bool isLeaving = false; !isLeaving;)
    {
        co_await ReachStartAsync();
        // No start screen here means that the battle already runs, and there is no button to
        // press. If a lesson gets in the way of the press, the loop goes back to reaching the
        // start.
        if (!IsOpen<StartGameplayScreen>()) break;
        listener("start");
        isLeaving = co_await PressAsync(*OpenWindow(), "Battle");
    }
    co_await FightAsync();
}

Task<> CampaignWay::PlayDuelAsync()
{
    // After a duel the player is already among his tanks, and the way through the menu is left
    // out.
    if (!IsOpen<PvpScreen>())
    {
        co_await ReachStartAsync();
        if (IsOpen<GameplayScreen>()) co_await PlayLevelAsync(); // the very first one, which nobody can put off
        const Ref<UIView> menu = WireboxProvider::Resolve<UIFrame>()->Find<BottomMenu>();
        // A lesson may begin before the tab has opened; then it has to be gone through before the
        // next try.
        do
            co_await ReachStartAsync();
        while (!co_await PressAsync(menu, "Bar/Tabs/Duels"));
        co_await WaitUntil(&IsOpen<PvpScreen>, token);
    }
    listener("tanks");
    co_await PressAsync(*OpenWindow(), "Find");
    co_await WaitUntil([] { return IsOpen<PvpSearchScreen>() || IsOpen<NoInternetPopup>(); }, token);
    if (IsOpen<NoInternetPopup>()) co_return; // no network, no duel
    // Held as a shared pointer, so the wait below can still read it when the search window has
    // closed.
    const auto search = std::dynamic_pointer_cast<PvpSearchScreenViewModel>(
        WireboxProvider::Resolve<UIFrame>()->Path().back().ViewModel);
    co_await Delay(0.5, token, Time::Unscaled);
    listener("search");
    co_await WaitUntil([&] { return search->IsOpponentFound.Value(); }, token);
    // The listener hears this stage ten times, a quarter of a second apart, so for about 2.5 s of
    // the opponent's showing.
    for (int i = 0; i < 10; i++)
    {
        listener("opponent");
        co_await Delay(0.25, token, Time::Unscaled);
    }
    co_await WaitUntil(&IsOpen<GameplayScreen>, token);
    co_await FightAsync();
    // Whatever opens after the duel is left window by window. Without a window in charge only a
    // frame passes.
    while (!IsOpen<PvpScreen>())
    {
        if (UIView* const window = OpenWindow()) co_await LeaveAsync(*window);
        co_await NextFrame(token);
    }
}

Task<> CampaignWay::FightAsync()
{
    // False means that the player may aim, true that the result is there.
    while (!co_await IsOverAsync())
        co_await TakeTurnAsync();
    co_await Delay(2, token, Time::Unscaled); // until it has told everything
    listener("result");
    co_await thumb.TapAsync(*OpenWindow(), "Continue");
}

/// Until another window comes: a call, or what somebody else shows over the game, may take a touch away. False when a
/// lesson has begun instead.
Task<bool> CampaignWay::PressAsync(Ref<UIView> view, std::string button)
{
    // Any change of the window in charge ends the loop, also to none at all. If none was there
    // from the start, the answer is true without a touch.
    for (const Ref<UIView> before = OpenWindow(); before && OpenWindow() == before.Get();)
    {
        if (ControlsRegistry::Current().FindPointedAt()) co_return false;
        if (thumb.CanTap(*view, button))
        {
            co_await thumb.TapAsync(view, button);
            // Gives the window time to change, so that the button isn't tapped again at once.
            co_await Delay(0.5, token, Time::Unscaled);
        }
        co_await NextFrame(token);
    }
    co_return true;
}

/// Whether there was one.
Task<bool> CampaignWay::FollowHandAsync()
{
    const GenericControl* const control = ControlsRegistry::Current().FindPointedAt();
    if (!control || !Guidance::IsReachable(control->Id())) co_return false;
    // The hand points at a button that can't be tapped yet. True without a touch tells the caller
    // to ask again instead of going its own way.
    if (const auto* button = control->Get<Button>(); button && !thumb.CanTap(*button)) co_return true;
    listener(control->Id());
    co_await thumb.FollowAsync(*control);
    co_await Delay(0.1, token);
    co_return true;
}

Task<> CampaignWay::ReachStartAsync()
{
    bool hasLookedAround = false; // perhaps a lesson begins
    // A battle may begin without the start screen, so this ends at either, and the caller has to
    // look which one it is.
    while (!dynamic_cast<const GameplayScreen*>(OpenWindow()))
    {
        UIView* const window = OpenWindow();
        const auto* start = dynamic_cast<const StartGameplayScreen*>(window);
        const bool isPlaceToLearn =
            start || dynamic_cast<const HangarScreen*>(window) || dynamic_cast<const AmmoScreen*>(window);
        const bool isTaught = isPlaceToLearn && WireboxProvider::Resolve<TutorialController>()->IsActive();
        // Lessons come first, as they may block all else. A place to learn then gets half a
        // second, once, for a lesson to begin; a lesson or a gap without a window grants it anew.
        // After that any window but the start screen is left, and the start screen ends the way as
        // soon as its button works.
        if (co_await FollowHandAsync() || isTaught || !window)
            hasLookedAround = false;
        else if (isPlaceToLearn && !std::exchange(hasLookedAround, true))
            co_await Delay(0.5, token);
        else if (!start)
            co_await LeaveAsync(*window);
        else if (start->GetViewModel()->StartGameplay.CanExecute().Value())
            co_return;
        co_await NextFrame(token);
    }
}

/// A window that isn't where battles begin. One without a way out of its own is left by the menu bar.
Task<> CampaignWay::LeaveAsync(Ref<UIView> window)
{
    // The order is the order of preference: a window with both "Claim" and "Close" is claimed.
    constexpr std::array exits{"Claim",        "Continue", "Answers/Claim", "Answers/Continue",
                               "Body/Decline", "Back",     "Close"};
    if (thumb.CanTap(*window, "Elsewhere")) // a touch beside it closes it
        co_return co_await DrawAsync({.From = {0.02f, 0.02f}, .To = {0.02f, 0.02f}, .Lift = 0.1f}, token);
    const auto exit = std::ranges::find_if(exits, [&](const char* name) { return thumb.CanTap(*window, name); });
    UIView* const menu = WireboxProvider::Resolve<UIFrame>()->Find<BottomMenu>();
    const bool hasMenu = menu && menu->IsVisible() && thumb.CanTap(*menu, "Bar/Tabs/Battle");
    // Nothing can be tapped yet, perhaps. The callers' loops come back a frame later.
    if (exit == exits.end() && !hasMenu) co_return;
    listener(window->Name());
    co_await (exit != exits.end() ? thumb.TapAsync(window, *exit) : thumb.TapAsync(*menu, "Bar/Tabs/Battle"));
}

/// Waits until the player's turn or the result has come. More chests or a second life may be offered before.
Task<bool> CampaignWay::IsOverAsync()
{
    // The aim state may be missing, which counts as not being able to aim.
    const auto mayAim = [] {
        const auto* aim = TryResolve<PlayerAimState>(Roster().Player());
        return aim && aim->IsArmed().Value();
    };
    while (true)
    {
        co_await NextFrame(token); // the last touch has to arrive
        UIView* const window = OpenWindow();
        // The result goes before all else, and an offer whose button can be tapped goes before
        // aiming, even if the player is already armed. After an offer the loop goes on waiting.
        if (IsOpen<Window<GameResultScreenViewModel>>()) co_return true;
        if (IsOpen<DailyChestAdPopup>() && thumb.CanTap(*window, "Body/Battle"))
        {
            listener(window->Name());
            co_await thumb.TapAsync(*window, "Body/Battle");
        }
        else if (IsOpen<ReviveScreen>() && thumb.CanTap(*window, "Watch"))
        {
            listener("revive");
            co_await thumb.TapAsync(*window, "Watch");
        }
        else if (mayAim())
            co_return false;
    }
}

Task<> CampaignWay::TakeTurnAsync()
{
    // What the hand asks for takes the place of a shot, and FightAsync then looks again whose turn
    // it is.
    if (co_await FollowHandAsync()) co_return;
    const GameplayRoster& roster = Roster();
    const auto target = std::ranges::find_if(roster.Opponents(), &IsAlive);
    // Everybody is dead, but the result isn't there yet, so only a frame passes.
    if (target == roster.Opponents().end()) co_return co_await NextFrame(token);
    listener("turn");
    const auto* hint = WireboxProvider::Resolve<UIFrame>()->Find<AimTutorialScreen>();
    // While the lesson shows a stroke, the thumb repeats that one instead of aiming by itself at
    // the first living opponent.
    if (hint && hint->IsVisible())
        co_await thumb.CopyAsync(hint->GetViewModel()->Stroke.Value());
    else
        co_await thumb.ShootAsync(roster.Player(), PresentationAnchorOf(**target).Position());
    listener("shot");
}

} // namespace KV
