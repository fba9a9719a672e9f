#include "engine/debug/DebugPanel.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/hangar/levels/PlayerLevelUpScreen.h"
#include "game/hud/GameplayScreen.h"
#include "game/meta/profile/PlayerNameChangePopup.h"
#include "game/pvp/leagues/PvpLeagueScreen.h"
#include "game/pvp/screens/FindPvpMatchCommand.h"
#include "game/pvp/screens/OpenPvpCommand.h"
#include "game/pvp/screens/PvpResultScreen.h"
#include "game/pvp/screens/PvpScreen.h"
#include "tests/game/app/PlayedGame.h"

#include <gtest/gtest.h>

using namespace KV;

namespace
{

class Duels : public testing::Test
{
protected:
    Duels()
    {
        game.BeginAndLoad();
        game.Play(3);
        game.Get<PlayerProgressionDataManager>().SetLevel(game.Get<PvpService>().GetUnlockLevel());
        game.application.Finish(game.Get<CommandsFactory>().Create<OpenPvpCommand>()->ExecuteAsync());
    }

    auto Search()
    {
        game.Get<CommandsFactory>().Create<FindPvpMatchCommand>()->Execute();
        return game.WaitFor<PvpSearchScreen>();
    }

    /// The trophies that the result shows.
    int Win()
    {
        Search();
        EXPECT_TRUE(game.WaitFor<GameplayScreen>());
        game.Play(1);
        DebugPanel::Current().Run("Gameplay/DestroyAllOpponents");
        const auto result = game.WaitFor<WinGameScreen>();
        const auto trophies = std::dynamic_pointer_cast<PvpTrophiesRewardViewModel>(*std::prev(result->Rewards.end()));
        result->Claim.Execute();
        const auto league = game.WaitFor<PvpLeagueScreen>();
        league->Close.Execute();
        game.Play(0.1);
        league->Close.Execute();
        return trophies ? trophies->Quantity.Value() : 0;
    }

    PlayedGame game;
};

TEST_F(Duels, LeadFromTheTanksToABattleAndBack)
{
    const auto cancelled = Search();
    cancelled->Cancel.Execute();
    EXPECT_TRUE(game.WaitFor<PvpScreen>());
    EXPECT_FALSE(cancelled->IsOpponentFound.Value());
    EXPECT_FALSE(game.Get<PvpDataManager>().Data().ActiveMatch);

    EXPECT_EQ(Win(), 5);
    game.WaitFor<PlayerLevelUpScreen>()->ClaimReward.Execute();
    const auto name = game.WaitFor<PlayerNameChangePopup>(); // he has none of his own yet
    ASSERT_TRUE(name);
    name->Close.Execute();
    EXPECT_TRUE(game.WaitFor<PvpScreen>());
    EXPECT_EQ(game.Get<PvpDataManager>().Data().Trophies, 5);

    game.Get<PvpDataManager>().FinishRepairsNow();
    Win();
    game.Play(10);
    EXPECT_TRUE(game.WaitFor<PvpScreen>()); // and he isn't asked again
}

/// A window that goes before its story is told keeps nobody waiting.
TEST_F(Duels, BeginAlsoWhenTheOpponentIsntSeen)
{
    const auto search = Search();
    while (!search->IsOpponentFound.Value())
        game.Play(0.1);
    search->Cancel.Execute(); // too late
    search->Disable();
    EXPECT_TRUE(game.WaitFor<GameplayScreen>());
}

} // namespace
