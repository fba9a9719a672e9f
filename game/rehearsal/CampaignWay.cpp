#include "game/rehearsal/CampaignWay.h"

#include "engine/async/Waits.h"
#include "engine/ui/Button.h"
#include "engine/ui/UIFrame.h"
#include "game/battle/PresentationAnchor.h"
#include "game/battle/aim/PlayerAimState.h"
#include "game/campaign/StartGameplayScreen.h"
#include "game/campaign/menu/BottomMenu.h"
#include "game/common/WireboxProvider.h"
#include "game/common/scenes/SceneUtils.h"
#include "game/hangar/ammo/AmmoScreen.h"
#include "game/hangar/levels/PlayerLevelUpScreen.h"
#include "game/hangar/vehicles/HangarScreen.h"
#include "game/hud/GameplayScreen.h"
#include "game/hud/LoadScreens.h"
#include "game/levels/GameResultScreen.h"
#include "game/levels/LevelEntryPoint.h"
#include "game/levels/LevelLoader.h"
#include "game/levels/LevelScope.h"
#include "game/meta/chests/DailyChestScreen.h"
#include "game/meta/chests/DailyChestsBubble.h"
#include "game/pvp/leagues/PvpLeagueChangeScreen.h"
#include "game/pvp/leagues/PvpLeagueScreen.h"
#include "game/pvp/screens/PvpScreen.h"
#include "game/pvp/screens/PvpSearchScreen.h"
#include "game/shop/offers/NoAdsOffersWindow.h"
#include "game/tutorials/controls/Guidance.h"
#include "game/tutorials/lessons/AimTutorial.h"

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
    return window && window->IsInteractable() && !(loading && loading->IsVisible()) ? window : nullptr;
}

template <class Window>
bool IsOpen()
{
    return dynamic_cast<const Window*>(OpenWindow()) != nullptr;
}

} // namespace

const GameplayRoster& CampaignWay::Roster()
{
    const Scene& scene = WireboxProvider::Resolve<LevelLoader>()->GetScene();
    return SceneUtils::TryGetRootComponent<LevelScope>(scene)->Services().Get<LevelEntryPoint>().Roster();
}

Task<> CampaignWay::PlayLevelAsync()
{
    co_await ReachStartAsync();
    if (dynamic_cast<const StartGameplayScreen*>(OpenWindow()))
    {
        listener("start");
        co_await thumb.TapAsync(*OpenWindow(), "Battle");
    }
    co_await FightAsync();
}

Task<> CampaignWay::PlayDuelAsync()
{
    if (!IsOpen<PvpScreen>())
    {
        co_await ReachStartAsync();
        if (IsOpen<GameplayScreen>()) co_await PlayLevelAsync(); // the very first one, which nobody can put off
        co_await ReachStartAsync();
        co_await thumb.TapAsync(*WireboxProvider::Resolve<UIFrame>()->Find<BottomMenu>(), "Bar/Tabs/Duels");
        co_await WaitUntil(&IsOpen<PvpScreen>, token);
    }
    listener("tanks");
    co_await thumb.TapAsync(*OpenWindow(), "Find");
    co_await WaitUntil(&IsOpen<PvpSearchScreen>, token);
    const auto search = std::dynamic_pointer_cast<PvpSearchScreenViewModel>(
        WireboxProvider::Resolve<UIFrame>()->Path().back().ViewModel);
    co_await Delay(0.5, token, Time::Unscaled);
    listener("search");
    co_await WaitUntil([&] { return search->IsOpponentFound.Value(); }, token);
    for (int i = 0; i < 10; i++)
    {
        listener("opponent");
        co_await Delay(0.25, token, Time::Unscaled);
    }
    co_await WaitUntil(&IsOpen<GameplayScreen>, token);
    co_await FightAsync();
    while (!IsOpen<PvpScreen>())
    {
        if (UIView* const window = OpenWindow()) co_await LeaveAsync(*window);
        co_await NextFrame(token);
    }
}

Task<> CampaignWay::FightAsync()
{
    while (!co_await IsOverAsync())
        co_await TakeTurnAsync();
    listener("result");
    co_await thumb.TapAsync(*OpenWindow(), "Continue");
}

/// Whether there was one.
Task<bool> CampaignWay::FollowHandAsync()
{
    const GenericControl* const control = ControlsRegistry::Current().FindPointedAt();
    if (!control || !Guidance::IsReachable(control->Id())) co_return false;
    listener(control->Id());
    const bool isButton = dynamic_cast<const ButtonControl*>(control);
    co_await thumb.TouchAsync(control->Element(), isButton ? 0.1f : 0.7f);
    co_await Delay(0.1, token);
    co_return true;
}

Task<> CampaignWay::ReachStartAsync()
{
    bool hasLookedAround = false; // perhaps a lesson begins
    while (!dynamic_cast<const GameplayScreen*>(OpenWindow()))
    {
        UIView* const window = OpenWindow();
        const auto* start = dynamic_cast<const StartGameplayScreen*>(window);
        const bool isPlaceToLearn =
            start || dynamic_cast<const HangarScreen*>(window) || dynamic_cast<const AmmoScreen*>(window);
        const bool isTaught = isPlaceToLearn && WireboxProvider::Resolve<TutorialController>()->IsActive();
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

/// A window that isn't where battles begin.
Task<> CampaignWay::LeaveAsync(Ref<UIView> window)
{
    const auto* chest = dynamic_cast<const DailyChestScreen*>(window.Get());
    const auto* levelUp = dynamic_cast<const PlayerLevelUpScreen*>(window.Get());
    const auto* league = dynamic_cast<const PvpLeagueScreen*>(window.Get());
    const auto* promotion = dynamic_cast<const PvpLeagueChangeScreen*>(window.Get());
    if (dynamic_cast<const NoAdsOffersWindow*>(window.Get()))
    {
        listener("no-ads-offer");
        co_await thumb.TapAsync(window, "Body/Decline");
    }
    else if (levelUp)
    {
        PlayerLevelUpViewModel& model = *levelUp->GetViewModel();
        const bool isPaid = model.ShowRewards.Value();
        if (!(isPaid ? model.ClaimReward : model.Continue).CanExecute().Value()) co_return; // it is on its way out
        listener("level-up");
        co_await thumb.TapAsync(window, isPaid ? "Claim" : "Continue");
    }
    else if (chest)
    {
        if (!chest->GetViewModel()->ShowContinue.Value()) co_return;
        listener("chest");
        co_await thumb.TapAsync(window, "Continue");
    }
    else if (league && league->GetViewModel()->ShowCloseButton.Value())
    {
        listener("league");
        co_await thumb.TapAsync(window, "Back");
    }
    else if (promotion && window->GetTransform().Find("Answers")->Object().IsActive())
    {
        listener("promotion");
        co_await thumb.TapAsync(window,
                                promotion->GetViewModel()->ShowReward.Value() ? "Answers/Claim" : "Answers/Continue");
    }
    else if (dynamic_cast<const PvpLeagueDemotionScreen*>(window.Get()))
    {
        listener("demotion");
        co_await thumb.TapAsync(window, "Continue");
    }
    else
        for (const char* way : {"Close", "Back", "Continue"})
        {
            const Transform* found = window->GetTransform().Find(way);
            const auto* button = found && found->Object().IsActive() ? found->Get<Button>() : nullptr;
            if (!button || !button->IsInteractable()) continue;
            co_await thumb.TouchAsync(button->Element(), 0.1f);
            co_return co_await Delay(0.3, token);
        }
}

/// Waits until the player's turn or the result has come. More chests for an advert may be offered first.
Task<bool> CampaignWay::IsOverAsync()
{
    const auto isOver = [] { return IsOpen<WinGameScreen>() || IsOpen<LoseGameScreen>(); };
    const auto mayAim = [] {
        const auto* aim = TryResolve<PlayerAimState>(Roster().Player());
        return aim && aim->IsArmed().Value();
    };
    co_await WaitUntil([&] { return isOver() || IsOpen<DailyChestAdPopup>() || mayAim(); }, token);
    if (IsOpen<DailyChestAdPopup>())
    {
        listener("chests-offer");
        co_await thumb.TapAsync(*OpenWindow(), "Body/Battle");
        co_await WaitUntil([&] { return isOver() || mayAim(); }, token);
    }
    co_return isOver();
}

Task<> CampaignWay::TakeTurnAsync()
{
    if (co_await FollowHandAsync()) co_return;
    const GameplayRoster& roster = Roster();
    const auto target = std::ranges::find_if(roster.Opponents(), &IsAlive);
    if (target == roster.Opponents().end()) co_return co_await NextFrame(token);
    listener("turn");
    const auto* hint = WireboxProvider::Resolve<UIFrame>()->Find<AimTutorialScreen>();
    if (hint && hint->IsVisible())
        co_await thumb.CopyAsync(hint->GetViewModel()->Stroke.Value());
    else
        co_await thumb.ShootAsync(roster.Player(), PresentationAnchorOf(**target).Position());
    listener("shot");
}

} // namespace KV
