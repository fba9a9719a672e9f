#include "engine/debug/DebugPanel.h"
#include "game/campaign/StartGameplayScreen.h"
#include "game/combat/entities/EntityDamageSystem.h"
#include "game/core/adverts/AdsDataManager.h"
#include "game/core/inventory/InventoryStorage.h"
#include "game/levels/GameResultScreen.h"
#include "game/rehearsal/CampaignWay.h"
#include "game/shop/revive/ReviveScreen.h"
#include "partners/MoravelSdk.h"
#include "tests/game/app/PlayedGame.h"

#include <gtest/gtest.h>

using namespace KV;

namespace
{

class Revive : public testing::Test
{
protected:
    void StartBattle()
    {
        const auto start = game.WaitFor<StartGameplayScreen>();
        while (!start->StartGameplay.CanExecute().Value())
            game.Play(0.1);
        start->StartGameplay.Execute();
        game.Play(3);
        const auto& opponent = CampaignWay::Roster().Opponents().front(); // the strong need not fear a second chance
        const int half = opponent->Resolve<EntityHealth>().MaxHealth().Value() / 2;
        opponent->Resolve<EntityDamageSystem>().ApplyDamage(half, {});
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
        game.Play(test.Advert == Partners::AdvertAnswer::NeverEnd ? 125 : 15);
        EXPECT_EQ(before - Diamonds(), test.Diamonds);
        if (test.IsRevived)
        {
            EXPECT_EQ(Health(), 50);
            DebugPanel::Current().Run("Gameplay/DestroyPlayer"); // a second time there is no offer
        }
        const auto result = game.WaitFor<LoseGameScreen>();
        ASSERT_TRUE(result);
        result->Claim.Execute();
    }
}

} // namespace
