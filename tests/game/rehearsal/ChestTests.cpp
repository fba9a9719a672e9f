/*
 * Plays the daily chests through in a whole running game whose clock the tests move by hand. Debug
 * calls put chests in place, a command begins to show them, and the tests press what a player
 * would press by executing commands of the view models. Screens and popups need played time to
 * come and go, so a test plays on and then asks the frame what is current. Payment, the advert
 * offer before a battle, the answers of an advert and a window that vanishes halfway are covered
 * in turn.
 */
#include "engine/async/Combine.h"
#include "game/campaign/StartGameplayScreen.h"
#include "game/core/adverts/GuardedAdsService.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/meta/chests/DailyChestCommands.h"
#include "partners/MoravelSdk.h"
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
        // The start screen needs this time to come up, and PressBattle expects to find it current.
        game.Play(3);
    }

    static DailyChestsService& Service() { return PlayedGame::Get<DailyChestsService>(); }

    static UIFrame& Frame() { return PlayedGame::Get<UIFrame>(); }

    // Null whenever anything else is current, so this also serves as the question whether the
    // offer is up.
    static DailyChestAdPopup* Popup() { return dynamic_cast<DailyChestAdPopup*>(Frame().Current()); }

    // Ends either in battle or at the advert offer. A failed ASSERT leaves only this helper and
    // not the test, so callers check what is current afterwards.
    void PressBattle()
    {
        auto* const start = dynamic_cast<StartGameplayScreen*>(Frame().Current());
        ASSERT_TRUE(start);
        start->GetViewModel()->StartGameplay.Execute();
        game.Play(1);
    }

    static int CardsOf(std::string_view id) { return PlayedGame::Get<ProjectileCardsDataManager>().GetStock(id); }

    /// Until the chest's cards lie on the table.
    std::shared_ptr<DailyChestScreenViewModel> AwaitCards()
    {
        // At most 200 steps of 0.1, which is 20 played seconds.
        for (int i = 0; i < 200; i++)
        {
            // Time passes before the look, so that a press on Continue can take effect; otherwise
            // the chest just left could be returned again.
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
    // Started but not waited for: it needs played time, which AwaitCards supplies.
    const Task<> showing = PlayedGame::Get<CommandsFactory>().Create<TryShowDailyChestCommand>()->ExecuteAsync();
    const auto first = AwaitCards();
    ASSERT_TRUE(first);
    const auto* card = dynamic_cast<DailyChestCardViewModel*>(first->Cards[0].get());
    ASSERT_TRUE(card);
    EXPECT_GT(card->Tile.Value()->Quantity.Value(), 0);
    EXPECT_TRUE(PlayedGame::Get<PlayerProjectileDataManager>().IsOwned("Volley")) << "the first chest opens it";
    // Continue has not been pressed yet, so the chest pays on opening. This stock is the measure
    // for a second payment after the restart.
    const int volleys = CardsOf("Volley");

    game.KillAndRestart(); // open, but not yet taken
    // No command is started after the restart, so the chest has to come back by itself.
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
    // The first chest was shown twice but counts once.
    EXPECT_EQ(Service().OpenedCount(), 2);
    EXPECT_TRUE(Frame().Current()->TakesTouches());
}

TEST_F(Chests, OfferARoundBeforeTheBattle)
{
    Service().DebugLockChests();
    EXPECT_TRUE(Service().CanOpenAdRound());
    PressBattle();
    ASSERT_TRUE(Popup());
    Popup()->GetViewModel()->Close.Execute();
    game.Play(1);
    ASSERT_TRUE(dynamic_cast<StartGameplayScreen*>(Frame().Current())) << "the player stays";

    // Closing the popup does not mute the offer, so the next press brings it again.
    PressBattle();
    ASSERT_TRUE(Popup());
    Popup()->GetViewModel()->ToggleMute.Execute();
    Popup()->GetViewModel()->StartBattle.Execute();
    game.Play(3);
    EXPECT_FALSE(Popup() || dynamic_cast<StartGameplayScreen*>(Frame().Current())) << "the battle has begun";
    EXPECT_TRUE(Service().IsAdOfferMuted());
}

/// Only one that was watched opens a round, and after each the player can go to battle.
TEST_F(Chests, FollowAnAdvertToItsFate)
{
    using enum Partners::AdvertAnswer;
    // Watching from the popup stands last because it leads into battle, where no start screen is
    // left for a further case.
    const std::pair<bool, Partners::AdvertAnswer> cases[] = {{false, Watch},    {false, Skip}, {false, Throw},
                                                             {false, NeverEnd}, {true, Skip},  {true, Throw},
                                                             {true, NeverEnd},  {true, Watch}};
    for (const auto& [isPopup, fate] : cases)
    {
        SCOPED_TRACE(EnumName(fate));
        // Starts each case from zero, so the count can be compared with a truth value: 1 after
        // Watch, 0 after the others.
        Service().DebugResetAdRounds();
        Partners::MoravelSdk::Current().Behaviour.Adverts = fate;
        if (isPopup)
        {
            PressBattle();
            ASSERT_TRUE(Popup());
            Popup()->GetViewModel()->RewardedAdButton.Value()->ShowRewardedVideo.Execute();
        }
        else
            PlayedGame::Get<DailyChestsBubbleViewModel>().ShowHint.Execute();
        // An advert that never ends is given up after LongestSeconds, so the game plays five
        // seconds beyond that.
        game.Play(fate == NeverEnd ? GuardedAdsService::LongestSeconds + 5 : 2);
        EXPECT_EQ(Service().AdRoundsToday(), fate == Watch);
        // An advert not watched leads back to the popup, which must be closed before the next case
        // can press battle.
        if (isPopup && fate != Watch)
        {
            ASSERT_TRUE(Popup());
            Popup()->GetViewModel()->Close.Execute();
            game.Play(1);
        }
    }
    EXPECT_FALSE(Popup() || dynamic_cast<StartGameplayScreen*>(Frame().Current())) << "the battle has begun";
    EXPECT_TRUE(Service().TryEarn());
}

/// Something else takes the window away, at any moment.
TEST_F(Chests, WaitWhenTheirWindowGoes)
{
    Service().DebugEarn();
    // One chest serves all five rounds, so each interruption has to leave it pending for the next.
    for (const double seconds : {0.3, 1.2, 1.8, 2.3, 3.2})
    {
        SCOPED_TRACE(seconds);
        const Task<> showing = PlayedGame::Get<CommandsFactory>().Create<TryShowDailyChestCommand>()->ExecuteAsync();
        game.Play(seconds);
        Forget(Frame().Close(TypeOf<StartGameplayScreen>()));
        game.Play(2);
        if (!showing.IsDone()) // it had not come yet
        {
            Forget(Frame().Close(TypeOf<StartGameplayScreen>()));
            game.Play(1);
        }
        EXPECT_TRUE(showing.IsDone());
        EXPECT_TRUE(Service().TryGetNextPending());
        EXPECT_TRUE(Frame().Current()->TakesTouches());
    }
    // Opened but still pending: opening alone does not finish a chest.
    EXPECT_TRUE(Service().TryGetNextPending()->Opened);
}

/// Whatever can't be shown was paid all the same, and nobody stands before it for ever.
TEST_F(Chests, LetThePlayerGoWhenTheyFail)
{
    Service().DebugEarn();
    const std::shared_ptr<DailyChest> chest = Service().TryGetNextPending();
    const Task<> showing = PlayedGame::Get<CommandsFactory>().Create<TryShowDailyChestCommand>()->ExecuteAsync();
    game.Play(1.5); // it lies on its stage, and is still closed
    // Changed while the screen is already showing it: the chest now counts as opened and holds a
    // grant that can't be shown.
    chest->Opened = true;
    chest->Grants = {{"Nothing", 5}};
    game.Play(5);
    EXPECT_TRUE(showing.IsDone());
    EXPECT_TRUE(dynamic_cast<StartGameplayScreen*>(Frame().Current()));
    EXPECT_FALSE(Service().TryGetNextPending());
}

} // namespace
