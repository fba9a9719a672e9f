/*
 * Checks when a second chance is offered to a destroyed player, what it costs and what follows.
 * Most tests play a whole game: StartBattle weakens the opponent, the debug panel destroys the
 * player, and WaitFor brings the screen that is expected next. The last one asks the command for
 * the offer directly, so that cause of death, the opponents' health, diamonds and adverts can be
 * set for each case. Changes to the opponents' emoji must be made between Begin and Load.
 */
#include "engine/debug/DebugPanel.h"
#include "game/battle/emoji/BotEmojiStyleConfig.h"
#include "game/battle/revive/ReviveDataManager.h"
#include "game/combat/entities/EntityDamageSystem.h"
#include "game/common/scenes/SceneUtils.h"
#include "game/core/inventory/InventoryStorage.h"
#include "game/hud/GameplayScreen.h"
#include "game/levels/GameResultScreen.h"
#include "game/levels/LevelLoader.h"
#include "game/levels/LevelScope.h"
#include "game/rehearsal/CampaignWay.h"
#include "game/shop/revive/ReviveScreen.h"
#include "game/shop/revive/TryShowReviveCommand.h"
#include "partners/MoravelSdk.h"
#include "tests/game/app/PlayedGame.h"

#include <gtest/gtest.h>

using namespace KV;

namespace
{

class Revive : public testing::Test
{
protected:
    // Takes half the health from the first opponent. That leaves it at the limit of 50 percent, up
    // to which an offer is made; at full health there would be none.
    void StartBattle()
    {
        game.StartBattle();
        const auto& opponent = CampaignWay::Roster().Opponents().front(); // the strong need not fear a second chance
        const int half = opponent->Resolve<EntityHealth>().MaxHealth().Value() / 2;
        opponent->Resolve<EntityDamageSystem>().ApplyDamage(half, {});
    }

    /// Opponents say nothing but this, and always do.
    static void LetThemGloat()
    {
        // Cuts each style down to its reaction to a victory and makes that one certain, so that a
        // bubble can mean nothing else and does not depend on luck. Each style must have such a
        // reaction, as the result of the search is used unchecked.
        for (const char* name : {"Cheeky", "Friendly", "Quiet"})
        {
            const auto style =
                Assets::Current().Load<BotEmojiStyleConfig>(std::string("Configs/Opponents/Emoji/") + name);
            style->Reactions = {style->Reactions.at(*style->FindReaction(BotEmojiTrigger::Won))};
            style->Reactions[0].Chance = 1;
        }
    }

    static int Health() { return CampaignWay::Roster().Player()->Resolve<EntityHealth>().CurrentHealth().Value(); }

    static int Diamonds()
    {
        return PlayedGame::Get<InventoryStorage>().GetItemData(ItemType::HardCurrency).Quantity.Value();
    }

    PlayedGame game;
};

TEST_F(Revive, IsPaidWithAnAdvertOrDiamondsAndCostsNothingOtherwise)
{
    game.BeginAndLoad();
    // A reference, so that the assignment in the loop changes what the SDK does with the next
    // advert.
    auto& adverts = Partners::MoravelSdk::Current().Behaviour.Adverts;

    const struct
    {
        std::string Choice;
        Partners::AdvertAnswer Advert;
        bool IsRevived;
        int Diamonds; // that it costs
    } cases[] = {
        {"watch", Partners::AdvertAnswer::Watch, true, 0},     {"watch", Partners::AdvertAnswer::Skip, false, 0},
        {"watch", Partners::AdvertAnswer::NeverEnd, false, 0}, {"pay", Partners::AdvertAnswer::Watch, true, 10},
        {"give up", Partners::AdvertAnswer::Watch, false, 0},  {"wait", Partners::AdvertAnswer::Watch, false, 0},
    };

    for (const auto& test : cases)
    {
        SCOPED_TRACE(test.Choice + " " + EnumName(test.Advert));
        adverts = test.Advert;
        StartBattle();
        const int before = Diamonds();
        DebugPanel::Current().Run("Gameplay/DestroyPlayer");
        const auto offer = game.WaitFor<ReviveScreen>();
        ASSERT_TRUE(offer);
        EXPECT_EQ(offer->SecondsRemaining.Value(), 8);
        if (test.Choice == "watch") offer->RewardedAdButton.Value()->ShowRewardedVideo.Execute();
        if (test.Choice == "pay") offer->ReviveForHardCurrency.Execute();
        if (test.Choice == "give up") offer->Close.Execute();
        // 15 seconds outlast the 8 of the offer, so "wait" counts as giving up. An advert that
        // does not end is given up much later, hence the 125.
        game.Play(test.Advert == Partners::AdvertAnswer::NeverEnd ? 125 : 15);
        EXPECT_EQ(before - Diamonds(), test.Diamonds);
        if (test.IsRevived)
        {
            EXPECT_EQ(Health(), 50);
            DebugPanel::Current().Run("Gameplay/DestroyPlayer"); // a second time there is no offer
        }
        // Revived or not, the battle is lost by now, so all cases end on the same screen, and its
        // claim clears the way for the next battle.
        const auto result = game.WaitFor<LoseGameScreen>();
        ASSERT_TRUE(result);
        result->Claim.Execute();
    }
}

/// Whoever declines has lost at once, so it would be too late then.
TEST_F(Revive, IsOfferedAfterTheOpponentHasGloated)
{
    game.Begin();
    LetThemGloat();
    game.Load();
    StartBattle();
    const auto bubble = game.WaitFor<GameplayScreen>()->OpponentsStatus.Value()->EmojiBubble.Value();
    // Empty before the blow, so what is seen once the offer is up must have come in between.
    EXPECT_FALSE(bubble->Emoji.Value());
    DebugPanel::Current().Run("Gameplay/DestroyPlayer");
    ASSERT_TRUE(game.WaitFor<ReviveScreen>());
    EXPECT_TRUE(bubble->Emoji.Value());
}

TEST_F(Revive, IsNotMockedByAWreck)
{
    game.Begin();
    LetThemGloat();
    game.Load();
    StartBattle();
    const auto bubble = game.WaitFor<GameplayScreen>()->OpponentsStatus.Value()->EmojiBubble.Value();
    DebugPanel::Current().Run("Gameplay/DestroyPlayer");
    const auto& opponent = CampaignWay::Roster().Opponents().front(); // the same blast reaches him, too
    opponent->Resolve<EntityDamageSystem>().ApplyDamage(opponent->Resolve<EntityHealth>().CurrentHealth().Value(), {});
    ASSERT_FALSE(IsAlive(opponent));
    // Looks 30 times in 3 seconds, because a bubble that comes and goes would escape a single look
    // at the end.
    for (int i = 0; i < 30; i++)
    {
        game.Play(0.1);
        ASSERT_FALSE(bubble->Emoji.Value()) << i;
    }
}

TEST_F(Revive, IsOfferedToWhomItHelpsAndWhoCanPay)
{
    game.BeginAndLoad();
    StartBattle();

    // Each limit is tried from both sides: 50 percent is offered and 50.1 is not, 10 diamonds are
    // enough and 9 are not. The drowned and the fallen face opponents at 0 and could pay, so
    // nothing but the cause of death can refuse them.
    const struct
    {
        const char* Story;
        DeathCause Cause;
        float Opponents; // their health, in percent
        int Diamonds;
        bool HasAdverts;
        bool IsOffered;
    } cases[] = {
        {"by a shell, and they are at the limit", DeathCause::Combat, 50, 10, true, true},
        {"they are too strong", DeathCause::Combat, 50.1f, 10, true, false},
        {"drowned", DeathCause::Water, 0, 10, true, false},
        {"fallen out of the level", DeathCause::LevelBounds, 0, 10, true, false},
        {"only diamonds", DeathCause::Combat, 0, 10, false, true},
        {"only adverts", DeathCause::Combat, 0, 9, true, true},
        {"neither", DeathCause::Combat, 0, 9, false, false},
    };

    auto& level = SceneUtils::TryGetRootComponent<LevelScope>(PlayedGame::Get<LevelLoader>().GetScene())->Services();
    const auto offer = level.Create<TryShowReviveCommand>();
    const auto isOffered = [&](const auto& test) {
        PlayedGame::Get<InventoryStorage>().Set(ItemType::HardCurrency, test.Diamonds, "test");
        Partners::MoravelSdk::Current().Behaviour.HasAdverts = test.HasAdverts;
        // A refusal is done at once, while an offer waits for the player. Closing the screen
        // answers false and uses up no revive, so the next case starts with the same chance.
        const Task<bool> answer = offer->ExecuteAsync({test.Cause}, test.Opponents, {});
        if (answer.IsDone()) return false;
        game.WaitFor<ReviveScreen>()->Close.Execute();
        EXPECT_FALSE(game.application.Finish(answer));
        return true;
    };
    for (const auto& test : cases)
        EXPECT_EQ(isOffered(test), test.IsOffered) << test.Story;

    // The first case is taken again because it was offered above, so a refusal now can come from
    // the used revive alone.
    auto& uses = PlayedGame::Get<ReviveDataManager>();
    uses.MarkUsed();
    EXPECT_FALSE(isOffered(cases[0])) << "twice in a battle";
    uses.MarkGameStarted();
    EXPECT_TRUE(isOffered(cases[0])) << "in the next one";
}

} // namespace
