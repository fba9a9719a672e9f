#include "game/rehearsal/CampaignWay.h"

#include "engine/async/Waits.h"
#include "engine/ui/UIFrame.h"
#include "game/battle/PresentationAnchor.h"
#include "game/battle/aim/PlayerAimState.h"
#include "game/campaign/StartGameplayScreen.h"
#include "game/common/WireboxProvider.h"
#include "game/common/scenes/SceneUtils.h"
#include "game/hangar/levels/PlayerLevelUpScreen.h"
#include "game/levels/GameResultScreen.h"
#include "game/levels/LevelEntryPoint.h"
#include "game/levels/LevelLoader.h"
#include "game/levels/LevelScope.h"
#include "game/meta/chests/DailyChestScreen.h"
#include "game/shop/offers/NoAdsOffersWindow.h"

namespace KV
{

namespace
{

/// The window in charge, when it is fully there.
UIView* OpenWindow()
{
    UIView* window = WireboxProvider::Resolve<UIFrame>()->Current();
    return window && window->IsInteractable() ? window : nullptr;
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
    listener("start");
    co_await thumb.TapAsync(*OpenWindow(), "Battle");
    while (!co_await IsOverAsync())
        co_await TakeTurnAsync();
    listener("result");
    co_await thumb.TapAsync(*OpenWindow(), "Continue");
}

/// Through everything that wants to be seen before a battle.
Task<> CampaignWay::ReachStartAsync()
{
    while (true)
    {
        UIView* const window = OpenWindow();
        const auto* start = dynamic_cast<const StartGameplayScreen*>(window);
        if (start && start->GetViewModel()->StartGameplay.CanExecute().Value()) co_return;
        const auto* chest = dynamic_cast<const DailyChestScreen*>(window);
        if (dynamic_cast<const NoAdsOffersWindow*>(window))
        {
            listener("no-ads-offer");
            co_await thumb.TapAsync(*window, "Body/Decline");
        }
        else if (const auto* levelUp = dynamic_cast<const PlayerLevelUpScreen*>(window))
        {
            listener("level-up");
            co_await thumb.TapAsync(*window, levelUp->GetViewModel()->ShowRewards.Value() ? "Claim" : "Continue");
        }
        else if (chest && chest->GetViewModel()->ShowContinue.Value())
        {
            listener("chest");
            co_await thumb.TapAsync(*window, "Continue");
        }
        co_await NextFrame(token);
    }
}

/// Waits until the player's turn or the result has come.
Task<bool> CampaignWay::IsOverAsync()
{
    const auto isOver = [] {
        const UIView* window = OpenWindow();
        return dynamic_cast<const WinGameScreen*>(window) || dynamic_cast<const LoseGameScreen*>(window);
    };
    const auto mayAim = [] {
        const auto* aim = TryResolve<PlayerAimState>(Roster().Player());
        return aim && aim->IsArmed().Value();
    };
    co_await WaitUntil([&] { return isOver() || mayAim(); }, token);
    co_return isOver();
}

Task<> CampaignWay::TakeTurnAsync()
{
    const GameplayRoster& roster = Roster();
    const auto target = std::ranges::find_if(roster.Opponents(), &IsAlive);
    if (target == roster.Opponents().end()) co_return co_await NextFrame(token);
    listener("turn");
    co_await thumb.ShootAsync(roster.Player(), PresentationAnchorOf(**target).Position());
    listener("shot");
}

} // namespace KV
