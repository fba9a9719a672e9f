#include "game/campaign/StartGameplayScreen.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/meta/chests/DailyChestCommands.h"
#include "game/rehearsal/Thumb.h"
#include "tests/game/app/PlayedGame.h"

#include <gtest/gtest.h>

using namespace KV;

namespace
{

struct Chests : testing::Test
{
    Chests()
    {
        game.BeginAndLoad();
        game.Play(3);
    }

    static DailyChestsService& Service() { return PlayedGame::Get<DailyChestsService>(); }

    static UIFrame& Frame() { return PlayedGame::Get<UIFrame>(); }

    static int CardsOf(std::string_view id) { return PlayedGame::Get<ProjectileCardsDataManager>().GetStock(id); }

    /// Until the chest's cards lie on the table.
    std::shared_ptr<DailyChestScreenViewModel> AwaitCards()
    {
        for (int i = 0; i < 200; i++)
        {
            game.Play(0.1);
            const auto* screen = dynamic_cast<DailyChestScreen*>(Frame().Current());
            if (screen && screen->GetViewModel()->ShowContinue.Value()) return screen->GetViewModel();
        }
        ADD_FAILURE() << "no chest was opened";
        return nullptr;
    }

    PlayedGame game;
};

TEST_F(Chests, OpenOneAfterTheOtherAndPayOnce)
{
    Service().DebugEarn();
    Service().DebugEarn();
    const Task<> showing = PlayedGame::Get<CommandsFactory>().Create<TryShowDailyChestCommand>()->ExecuteAsync();
    const auto first = AwaitCards();
    ASSERT_TRUE(first);
    const auto* card = dynamic_cast<DailyChestCardViewModel*>(first->Cards[0].get());
    ASSERT_TRUE(card);
    EXPECT_GT(card->Tile.Value()->Quantity.Value(), 0);
    EXPECT_TRUE(PlayedGame::Get<PlayerProjectileDataManager>().IsOwned("Volley")) << "the first chest opens it";
    const int volleys = CardsOf("Volley");

    game.KillAndRestart(); // open, but not yet taken
    game.Play(6);
    const auto again = AwaitCards();
    ASSERT_TRUE(again);
    EXPECT_EQ(CardsOf("Volley"), volleys) << "it has paid already";
    again->Continue.Execute();
    const auto second = AwaitCards();
    ASSERT_TRUE(second);
    EXPECT_NE(second, again);
    second->Continue.Execute();
    game.Play(3);
    EXPECT_TRUE(dynamic_cast<StartGameplayScreen*>(Frame().Current()));
    EXPECT_FALSE(Service().TryGetNextPending());
    EXPECT_EQ(Service().OpenedCount(), 2);
    EXPECT_TRUE(Frame().Current()->TakesTouches());
}

TEST_F(Chests, OfferARoundBeforeTheBattle)
{
    Service().DebugLockChests();
    EXPECT_TRUE(Service().CanOpenAdRound());
    const auto start = [&] {
        dynamic_cast<StartGameplayScreen*>(Frame().Current())->GetViewModel()->StartGameplay.Execute();
    };
    const auto popup = [&] { return dynamic_cast<DailyChestAdPopup*>(Frame().Current()); };

    start();
    game.Play(1);
    ASSERT_TRUE(popup());
    popup()->GetViewModel()->Close.Execute();
    game.Play(1);
    ASSERT_TRUE(dynamic_cast<StartGameplayScreen*>(Frame().Current())) << "the player stays";

    start();
    game.Play(1);
    ASSERT_TRUE(popup());
    popup()->GetViewModel()->ToggleMute.Execute();
    popup()->GetViewModel()->StartBattle.Execute();
    game.Play(3);
    EXPECT_FALSE(popup() || dynamic_cast<StartGameplayScreen*>(Frame().Current())) << "the battle has begun";
    EXPECT_TRUE(Service().IsAdOfferMuted());
}

} // namespace
