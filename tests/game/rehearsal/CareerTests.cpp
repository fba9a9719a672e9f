/*
 * Plays the economy of a career without its screens and checks that rewards, purchases, leagues
 * and adverts pay exactly once. Services are taken from a CareerGame, whose Restart reads the kept
 * save again; many tests restart halfway to prove that a result was saved and not only remembered.
 * Adverts stay open until a test closes them, so what happens during one can be checked. Some
 * tests put their own text in place of the save, and the last one plays random careers.
 */
#include "engine/core/Log.h"
#include "engine/data/Json.h"
#include "engine/host/Application.h"
#include "game/core/inventory/InventoryStorage.h"
#include "game/core/save/PersistenceManager.h"
#include "game/meta/acquisition/ContentAcquisitionService.h"
#include "game/meta/alerts/AlertsSystem.h"
#include "game/meta/cards/ProjectileCardsRules.h"
#include "game/meta/cards/ProjectileCardsService.h"
#include "game/meta/profile/PlayerProfileDataManager.h"
#include "game/meta/progress/PlayerLevelUpService.h"
#include "game/meta/rewards/BattleRewardsService.h"
#include "game/meta/upgrades/ProjectileUpgradeService.h"
#include "game/meta/upgrades/VehicleUpgradeService.h"
#include "game/pvp/PvpService.h"
#include "game/rehearsal/RehearsalStage.h"
#include "game/rehearsal/career/CareerGame.h"
#include "game/rehearsal/career/RandomCareer.h"

#include <gtest/gtest.h>
#include <limits>

using namespace KV;

namespace
{

constexpr ItemType Soft = ItemType::SoftCurrency, Hard = ItemType::HardCurrency;

// The helpers look their service up at each call instead of keeping a reference, so they can be
// used on both sides of a Restart.
class Careers : public testing::Test
{
protected:
    int Coins() const { return game.Get<InventoryStorage>().GetItemData(Soft).Quantity.Value(); }

    void SetCoins(int amount) const
    {
        game.Get<InventoryStorage>().Set(Soft, amount, "test");
        // Saved at once, so that a restart begins with these coins and the kept file agrees with
        // the state.
        game.Get<PersistenceManager>().Save();
    }

    BattleRewardsService& Rewards() const { return game.Get<BattleRewardsService>(); }

    Application application;
    RehearsalStage stage;
    CareerGame game;
};

TEST_F(Careers, PayABattleOnceAndItsBonusOnce)
{
    SetCoins(0);
    const std::string lost = Rewards().BeginBattle();
    game.Restart();
    // A battle that was under way survives a restart, but beginning the next one drops its
    // receipt.
    EXPECT_EQ(Rewards().GetSnapshot(lost).Outcome, MatchOutcome::InProgress);

    const std::string won = Rewards().BeginBattle();
    EXPECT_FALSE(Rewards().HasReceipt(lost));
    for (int i = 0; i < 2; i++)
    {
        // The second round completes the same battle again after a restart. It must return the
        // same receipt, while coins stay at 100 and experience at 70.
        const BattleRewardSnapshot paid = Rewards().CompleteBattle(won, MatchOutcome::PlayerWon);
        EXPECT_EQ(paid.Resources, (std::vector<ItemValue>{{Soft, 100}}));
        EXPECT_EQ(Coins(), 100);
        EXPECT_EQ(game.Get<PlayerProgressionDataManager>().Experience(), 70);
        game.Restart();
    }

    const Task<RequirementResult> declined = Rewards().ClaimBonusAsync(won);
    // As long as the advert is open the bonus is busy. Closing it early only cancels the claim,
    // and the next one may still succeed.
    EXPECT_EQ(Rewards().EvaluateBonus(won), RequirementResult::Busy);
    game.Ads.Close(false);
    EXPECT_EQ(declined.Result(), RequirementResult::Cancelled);

    const Task<RequirementResult> claimed = Rewards().ClaimBonusAsync(won);
    const std::string next = Rewards().BeginBattle(); // the one with an advert on the screen stays
    game.Ads.Close(true);
    EXPECT_EQ(claimed.Result(), RequirementResult::Succeeded);
    game.Restart();
    EXPECT_EQ(Rewards().EvaluateBonus(won), RequirementResult::AlreadyOwned);
    // 100 for the win and 100 for the bonus. The battle that was given up adds nothing.
    EXPECT_EQ(Coins(), 200);
    EXPECT_EQ(Rewards().AbandonBattle(next).Resources.size(), 0U);
    EXPECT_EQ(Coins(), 200);
}

TEST(SameSeeds, DealTheSameCards)
{
    // Application, stage and game are made anew in each call and die with it, so the seed is all
    // that the two runs have in common.
    const auto deal = [] {
        const Application application({{"seed", "7"}});
        const RehearsalStage stage;
        const CareerGame game;
        for (const auto& projectile : game.Get<PlayerProjectileDataManager>().Data())
            game.Get<PlayerProjectileDataManager>().GrantOwnership(projectile->Id());
        std::vector<ProjectileCardsReward> dealt;
        while (dealt.size() < 8)
            dealt.push_back(game.Get<ProjectileCardsService>().GrantChest({}, 25, 3, {{35, 45, 20}}, "test"));
        return dealt;
    };
    EXPECT_EQ(deal(), deal());
}

/// Older versions of the game didn't note that the experience was paid.
TEST_F(Careers, KeepReceiptsOfOlderSaves)
{
    // Kept must hold a save before its text is replaced below.
    Rewards().BeginBattle();
    game.Saves.Kept->Data = R"({"BattleRewards":{"Receipts":[
        {"BattleId":"paid","ExperienceForWin":70,"Resources":[{"Item":1,"Value":100}],"Outcome":1,"BaseGranted":true},
        {"BattleId":"open","ExperienceForWin":70,"Resources":[{"Item":1,"Value":100}]}]}})";
    game.Restart();
    const int before = Coins();
    EXPECT_EQ(Rewards().LastCompleted()->BattleId, "paid");
    // Its base reward was granted, so the experience counts as granted too, although the save
    // doesn't say so. Completing it again pays nothing.
    EXPECT_EQ(Rewards().CompleteBattle("paid", MatchOutcome::PlayerWon).ExperienceGranted, true);
    EXPECT_EQ(Coins(), before);
    // Without a granted base nothing is assumed: this battle is completed in the usual way and
    // brings its 70 experience and 100 coins.
    EXPECT_EQ(Rewards().GetSnapshot("open").ExperienceGranted, false);
    EXPECT_EQ(Rewards().CompleteBattle("open", MatchOutcome::PlayerWon).Experience, 70);
    EXPECT_EQ(Coins(), before + 100);
}

/// Whatever a file says, the game starts, and what comes next counts.
TEST_F(Careers, GoOnFromDamagedSaves)
{
    // The counters stand at the largest int, where one more would overflow, and the rewards have
    // negative amounts or lack an item.
    game.Saves.Kept = {.Data = R"({
        "PlayerProgression":{"Level":2,"PendingLevelUp":{"Level":2,"PreviousLevel":2147483647,
                                                           "Resources":[{"Item":1,"Value":-5},{"Value":5}]}},
        "PlayerProfile":{"Wins":2147483647,"Losses":2147483647,"Shots":2147483647,"Hits":2147483647},
        "Pvp":{"Matches":2147483647,"Losses":2147483647,
               "ActiveMatch":{"MatchId":"duel","VehicleId":"Scout","RewardBattleId":"broken"}},
        "BattleRewards":{"Receipts":[{"BattleId":"broken","Experience":-5}]}})"};
    game.Restart();
    EXPECT_FALSE(game.Get<PvpDataManager>().Data().ActiveMatch);
    EXPECT_EQ(game.Get<PvpDataManager>().Data().Losses, std::numeric_limits<int>::max());
    // Both entries are dropped, the negative one and the one without an item, but the level-up
    // itself stays and can be confirmed.
    EXPECT_TRUE(game.Get<PlayerProgressionDataManager>().PendingLevelUp()->Resources.empty());
    EXPECT_TRUE(game.Get<PlayerLevelUpService>().TryConfirm());
    auto& profile = game.Get<PlayerProfileDataManager>();
    profile.RecordBattleResult(true);
    profile.RecordShot(true);
    EXPECT_EQ(profile.Wins().Value(), std::numeric_limits<int>::max());
    // Hits times 100 doesn't fit into an int at this size, and still the share must come out as
    // 100.
    EXPECT_EQ(profile.AccuracyPercent().Value(), 100);
}

TEST_F(Careers, PayWhatFits)
{
    constexpr int Most = std::numeric_limits<int>::max();
    // Leaves room for 60 coins, so of the 100 only 60 are paid, and the receipt names what was
    // really given.
    SetCoins(Most - 60);
    const std::string battle =
        Rewards().BeginBattle({{Soft, 100}, {static_cast<ItemType>(77), 5}, {Hard, 3}}, {}, 500, 0);
    LogCapture log;
    const BattleRewardSnapshot paid = Rewards().CompleteBattle(battle, MatchOutcome::PlayerWon);
    EXPECT_EQ(paid.Resources, (std::vector<ItemValue>{{Soft, 60}, {Hard, 3}}));
    EXPECT_TRUE(log.Contains("A reward was left out (battle_reward): 5 "));
    EXPECT_EQ(Coins(), Most);

    // The battle also lifted the player a level. That reward can be confirmed once, and the full
    // purse stays at its limit.
    EXPECT_TRUE(game.Get<PlayerLevelUpService>().TryConfirm());
    EXPECT_FALSE(game.Get<PlayerLevelUpService>().TryConfirm());
    EXPECT_EQ(Coins(), Most);
}

/// Also those into which the player was lifted when the publisher lowered their thresholds.
TEST_F(Careers, PayForEachLeagueOnce)
{
    auto& duels = game.Get<PvpService>();
    auto& data = game.Get<PvpDataManager>();
    game.Get<PvpConfig>().ActivityRestrictions.clear();
    // Every fight uses the same id, so each has to be completed before the next begins.
    const auto fight = [&](bool isWon) {
        const VehicleBuildPointer build = game.Get<PlayerVehicleDataManager>().GetBuild("Scout");
        const auto opponent = std::make_shared<PvpOpponent>(PvpOpponent{.Build = build});
        EXPECT_TRUE(duels.TryBeginMatch({.Id = "duel", .Player = build, .Opponent = opponent}));
        return duels.CompleteMatch("duel", isWon)->LeagueRewards;
    };
    // The trophies are set before the thresholds are lowered, so the player gets into both leagues
    // without having fought for them.
    data.SetTrophies(40);
    ASSERT_TRUE(game.Get<PvpLeaguesConfig>().TryApplyThresholds({{"Fighter", 10}, {"Veteran", 40}}));
    EXPECT_EQ(fight(false), std::vector<ItemValue>()) << "who falls out of one";
    data.SetTrophies(40);
    data.FinishRepairsNow();
    // The first win pays what both leagues still owe, and the second finds nothing left.
    EXPECT_EQ(fight(true), (std::vector<ItemValue>{{Soft, 800}, {Hard, 25}}));
    EXPECT_EQ(fight(true), std::vector<ItemValue>());
}

TEST_F(Careers, BuyOneStepAtATime)
{
    auto& upgrades = game.Get<VehicleUpgradeService>();
    auto& vehicles = game.Get<PlayerVehicleDataManager>();
    SetCoins(120);
    std::optional<MetaOperationResult> again;
    // Runs in the middle of the purchase. The save must already hold the new state, and a second
    // purchase from here must be refused as busy, or one step could lead into the next before it
    // has ended.
    const Subscription greedy = vehicles.Changed.Subscribe([&] {
        EXPECT_EQ(game.Saves.Kept->Data, WriteJson(game.State(), Json::Save)) << "told before it was saved";
        again = upgrades.Upgrade("Scout");
    });
    EXPECT_EQ(upgrades.Upgrade("Scout"), MetaOperationResult::Succeeded); // 50
    EXPECT_EQ(again, MetaOperationResult::Busy);
    EXPECT_EQ(upgrades.Upgrade("Scout"), MetaOperationResult::Succeeded); // 62
    EXPECT_EQ(upgrades.Upgrade("Scout"), MetaOperationResult::InsufficientResources);
    EXPECT_EQ(upgrades.Upgrade("Titan"), MetaOperationResult::NotOwned);
    // 120 - 50 - 62 leaves 8, too little for a third step. The refused attempts cost nothing.
    EXPECT_EQ(Coins(), 8);
    EXPECT_EQ(vehicles.GetVehicleProgress("Scout"), (VehicleProgress{0, 2, 3}));
}

TEST_F(Careers, AcquireInEachWay)
{
    game.OnDocuments = [this] { game.Get<ProjectileCardsConfig>().Enabled = false; }; // they open projectiles alone
    // The hook takes effect only when the game starts again, and the service below is fetched
    // after that.
    game.Restart();
    auto& acquisition = game.Get<ContentAcquisitionService>();
    const auto acquire = [&](const char* projectile) {
        return acquisition.AcquireAsync(ContentKey::Projectile(projectile), "test");
    };
    SetCoins(99);
    EXPECT_EQ(acquire("Volley").Result(), RequirementResult::InsufficientResources);
    SetCoins(100);
    // One coin more makes the projectile affordable, and its alert has to show that without a
    // restart.
    EXPECT_TRUE(game.Get<ProjectileAlertsSystem>().GetHasAlert("Volley").Value());
    EXPECT_EQ(acquire("Volley").Result(), RequirementResult::Succeeded);
    EXPECT_EQ(acquire("Volley").Result(), RequirementResult::AlreadyOwned);
    EXPECT_EQ(Coins(), 0);

    // Level 60 lifts this restriction. After that the projectile is paid for with an advert, and
    // until that is closed a second request is busy.
    EXPECT_EQ(acquire("Meteor").Result(), RequirementResult::Restricted);
    game.Get<PlayerProgressionDataManager>().SetLevel(60);
    EXPECT_TRUE(game.Get<PlayerProjectileDataManager>().Get("Meteor").IsNew().Value()); // revealed
    const Task<RequirementResult> watching = acquire("Meteor");
    EXPECT_EQ(acquire("Meteor").Result(), RequirementResult::Busy);
    game.Ads.Close(true);
    EXPECT_EQ(watching.Result(), RequirementResult::Succeeded);

    game.Restart();
    const auto& projectiles = game.Get<PlayerProjectileDataManager>();
    EXPECT_TRUE(projectiles.IsOwned("Volley") && projectiles.IsOwned("Meteor"));
}

/// `career --random=1000` plays more of them.
TEST_F(Careers, BalanceWhateverHappens)
{
    for (std::uint64_t seed = 1; seed <= 60; seed++)
    {
        // The seeds are fixed, so a fault can be played again from the number in its message.
        // Faults[0] is read only when the check fails, that is, when there is one.
        const CareerReport report = PlayRandomCareer(seed, 200);
        ASSERT_TRUE(report.Faults.empty()) << "Seed " << seed << ": " << report.Faults[0] << "\n" << report.Story;
    }
}

} // namespace
