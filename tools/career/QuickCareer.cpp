/*
 * Books battles whose results are given, without fighting them, and lets a shopper spend after
 * each.
 */
#include "tools/career/QuickCareer.h"

#include "game/meta/chests/DailyChestsService.h"
#include "game/meta/rewards/BattleRewardsService.h"

namespace KV
{

namespace
{

constexpr int BattlesPerDay = 6;

}

void QuickCareer::Enter()
{
    shopper.emplace(Game.Services(), [this] {
        if (Game.Ads.IsShowing()) Game.Ads.Close(true);
    });
}

void QuickCareer::Restart()
{
    // The shopper was made with the services of the game that now ends, so it goes first and Enter
    // makes another.
    shopper.reset();
    Game.Restart();
    Enter();
}

void QuickCareer::Fight(bool hasWon)
{
    if (++battles % BattlesPerDay == 0) Game.Get<DailyChestsService>().DebugStartNewDay();
    auto& rewards = Game.Get<BattleRewardsService>();
    rewards.CompleteBattle(rewards.BeginBattle(), hasWon ? MatchOutcome::PlayerWon : MatchOutcome::PlayerLost);
    if (hasWon) Game.Get<DailyChestsService>().DebugEarn();
    shopper->ShopAsync().Result();
}

} // namespace KV
