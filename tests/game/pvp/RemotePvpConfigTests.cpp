/*
 * Runs the loader of remote duel settings on small published documents and reads the outcome from
 * its log. Duels holds a local configuration and the loader bound to it; a Publisher offers the
 * document, OnEntryPointLoading applies it, and Describe turns the configuration into text that
 * can be compared. Some numbers out of range are moved to a bound, while members that can't be
 * used are refused with an error and keep their value. The Publisher has to be there before
 * loading starts.
 */
#include "game/pvp/RemotePvpConfigLoader.h"
#include "tests/support/Publisher.h"

#include <gtest/gtest.h>

using namespace KV;

namespace
{

template <class T>
std::shared_ptr<T> Named(const char* id)
{
    auto config = std::make_shared<T>();
    config->SetId(id);
    return config;
}

/// Two places, two projectiles, two kinds of opponents, three leagues.
struct Duels
{
    // Loader is already constructed when this body runs. It refers to the members instead of
    // copying them, so it sees what is filled in here.
    Duels()
    {
        Levels.Configs = {Named<LevelConfig>("Moor"), Named<LevelConfig>("Pier")};
        Ammo.Configs = {Named<PlayerProjectileConfig>("Shell"), Named<PlayerProjectileConfig>("Mine")};
        Registry.BotDifficulties = {{"Easy", Named<BotDifficultyConfig>("Easy")},
                                    {"Hard", Named<BotDifficultyConfig>("Hard")}};
        Matchmaking.DifficultyTiers = {{{{Registry.BotDifficulties[0].Config, 1}}}};
        for (const auto& [id, threshold] : {std::pair{"Tin", 0}, {"Iron", 100}, {"Gold", 250}})
        {
            Leagues.Configs.push_back(Named<PvpLeagueConfig>(id));
            Leagues.Configs.back()->TrophyThreshold = threshold;
        }
        // Pier is known but not in use, so a test can tell a map that was taken over from the one
        // that was there.
        Config.Maps = {{Levels.Configs[0], 1}};
        Config.ServerHost = "local.test";
    }

    PvpConfig Config;
    PvpRewardsConfig Rewards;
    PvpMatchmakingConfig Matchmaking;
    PvpLeaguesConfig Leagues;
    PvpLeaderboardConfig Leaderboard;
    CombatPowerConfig Power;
    PlayerAmmoConfig Ammo;
    LevelsConfig Levels;
    RemoteConfig Registry;
    // Declared last because it is built from references to the members above. They tie it to this
    // one object, so a Duels mustn't be copied.
    RemotePvpConfigLoader Loader{Config, Rewards, Matchmaking, Leagues, Leaderboard, Power, Ammo, Levels, Registry};
};

/// All that the loader says of the configuration, as one text.
std::string Describe(const Duels& duels)
{
    // Has to exist before the loader speaks. The configuration is expected as the first entry.
    const LogCapture log;
    duels.Loader.LogDefaultConfig();
    return log.Entries().front().Text;
}

TEST(RemotePvpConfig, TakesWhatCanBeUsed)
{
    // Numbers are bounded one by one: a win of -3 trophies becomes 0, while a loss of -7 stays.
    // Thresholds merge by league, so a new Iron leaves Tin and Gold alone. Items may come by name
    // or number, and 2 comes back as HardCurrency. A range may run backwards, from 9 to 1.
    const struct
    {
        const char* Document;
        const char* Says; // a piece of the configuration afterwards
    } cases[] = {
        {R"({"MaxRounds":0})", R"("MaxRounds":1,)"},
        {R"({"TurnDurationSeconds":0.2})", R"("TurnDurationSeconds":1.0,)"},
        {R"({"LeaderboardOnlineMinutes":500})", R"("LeaderboardOnlineMinutes":60,)"},
        {R"({"TargetWinRate":1.0})", R"("TargetWinRate":0.95,)"},
        {R"({"DifficultyStepDown":0})", R"("DifficultyStepDown":0.001,)"},
        {R"({"WinTrophies":-3,"LossTrophies":-7})", R"("WinTrophies":0,"LossTrophies":-7,)"},
        {R"({"DamageToHealthFactor":0.5,"TrophySpread":-1})", R"("DamageToHealthFactor":1.0,)"},
        {R"({"ServerHost":"","ServerPort":8080})", R"("ServerHost":"local.test","ServerPort":8080,)"},
        {R"({"LeagueThresholds":{"Iron":120}})", R"({"Tin":0,"Iron":120,"Gold":250})"},
        {R"({"LeagueRewards":{"Gold":{"Rewards":[{"Item":"SoftCurrency","Victories":3}],"FixedRewards":[{"Item":2,"Value":9}]}}})",
         R"("Gold":{"Rewards":[{"Item":"SoftCurrency","Victories":3}],"FixedRewards":[{"Item":"HardCurrency","Value":9}]})"},
        {R"({"PlayableHits":{"from":9,"to":1}})", R"("PlayableHits":{"from":9.0,"to":1.0})"},
        {R"({"DifficultyTiers":[{"Difficulties":[{"Key":"Hard","Weight":2}]}]})", R"([{"Key":"Hard","Weight":2.0}])"},
        {R"({"Maps":[{"LevelId":"Pier","Weight":2},{"LevelId":"Moor","Weight":1}]})",
         R"([{"LevelId":"Pier","Weight":2.0},{"LevelId":"Moor","Weight":1.0}])"},
        {R"({"BotProjectiles":[{"ProjectileId":"Mine","Weight":2}]})", R"([{"ProjectileId":"Mine","Weight":2.0}])"},
        {R"({"RepairRanks":[{"Duration":{"Hours":2},"FullHardCurrencyCost":4}]})",
         R"({"Duration":{"Days":0,"Hours":2,"Minutes":0,"Seconds":0},"FullHardCurrencyCost":4})"},
        {R"({"ActivityRestrictions":[{"$type":"KV.Restrictions.BoolRestriction, Game","Pass":true}]})",
         R"("ActivityRestrictions":[{"$type":)"},
    };

    for (const auto& test : cases)
    {
        SCOPED_TRACE(test.Document);
        const Publisher publisher("Pvp", test.Document);
        Duels duels;
        duels.Loader.OnEntryPointLoading().Result();
        // The comma that ends many of the pieces matters: without it "MaxRounds":1 would also be
        // found in "MaxRounds":12.
        EXPECT_NE(Describe(duels).find(test.Says), std::string::npos) << Describe(duels);
    }
}

/// The faulty member keeps its value, all others count.
TEST(RemotePvpConfig, RefusesMemberByMember)
{
    // A member is taken whole or not at all: a valid Pier beside the unknown Isle isn't taken
    // either, and Moor stays. A duration of 2147483647 days is refused with the same message as a
    // missing one.
    const struct
    {
        const char* Member;
        const char* Error;
    } cases[] = {
        {R"("ActivityRestrictions":[null])", "ActivityRestrictions must not contain null entries."},
        {R"("LeagueRewards":{"Gold":{"FixedRewards":[]},"Lead":{}})",
         "LeagueRewards[Lead] requires a known league id."},
        {R"("LeagueRewards":{"Gold":null})", "LeagueRewards[Gold] requires a known league id."},
        {R"("LeagueRewards":{"Gold":{"Rewards":[{"Item":1,"Victories":0}]}})",
         "LeagueRewards[Gold].Rewards require unique items and at least one victory each."},
        {R"("LeagueRewards":{"Gold":{"FixedRewards":[{"Item":1,"Value":1},{"Item":1,"Value":1}]}})",
         "LeagueRewards[Gold].FixedRewards require unique items with nonnegative values."},
        {R"("LeagueRewards":{"Gold":{"FixedRewards":[{"Item":9,"Value":1}]}})",
         "LeagueRewards[Gold].FixedRewards require unique items with nonnegative values."},
        {R"("RewardLevels":[{"PlayerLevel":1,"Resources":[{"Item":9,"Value":1}]}])",
         "RewardLevels: Invalid or repeated battle reward resource."},
        {R"("PlayableHits":{"from":0.5,"to":3})", "PlayableHits must be finite and at least one."},
        {R"("SearchDurationSeconds":{"from":-1,"to":3})",
         "SearchDurationSeconds must contain finite nonnegative values."},
        {R"("DifficultyTiers":[])", "DifficultyTiers must not be empty."},
        {R"("BotProjectiles":[])", "BotProjectiles must not be empty."},
        {R"("BotProjectiles":[{"ProjectileId":"Mine","Weight":1},{"ProjectileId":"Mine","Weight":1}])",
         "BotProjectiles[1] requires a known, unique ProjectileId."},
        {R"("BotProjectiles":[{"ProjectileId":"Mine"}])", "BotProjectiles[0] requires a finite positive Weight."},
        {R"("Maps":[])", "Maps must not be empty."},
        {R"("Maps":[{"LevelId":"Pier","Weight":1},{"LevelId":"Isle","Weight":1}])",
         "Maps[1] requires a known LevelId."},
        {R"("Maps":[{"LevelId":"Pier","Weight":-1}])", "Maps[0] requires a finite positive Weight."},
        {R"("RepairRanks":[])", "RepairRanks must not be empty."},
        {R"("RepairRanks":[null])", "RepairRanks[0] requires a nonnegative Duration."},
        {R"("RepairRanks":[{"Duration":{"Days":2147483647},"FullHardCurrencyCost":4}])",
         "RepairRanks[0] requires a nonnegative Duration."},
        {R"("RepairRanks":[{"Duration":{"Hours":2},"FullHardCurrencyCost":0}])",
         "RepairRanks[0] requires a FullHardCurrencyCost of at least 1."},
    };

    for (const auto& test : cases)
    {
        SCOPED_TRACE(test.Member);
        // A good member follows the faulty one, to show that loading goes on after a refusal.
        const Publisher publisher("Pvp", "{" + std::string(test.Member) + R"(,"MaxRounds":7})");
        Duels duels;
        // The expected text is made with 7 rounds, then the number is set to 50. The texts match
        // after loading only if the document brought the 7 and the faulty member changed nothing.
        duels.Config.MaxRounds = 7;
        const std::string before = Describe(duels);
        duels.Config.MaxRounds = 50;
        const LogCapture log;
        duels.Loader.OnEntryPointLoading().Result();
        EXPECT_EQ(FirstError(log), "PvP remote config: " + std::string(test.Error));
        EXPECT_EQ(Describe(duels), before);
    }
}

TEST(RemotePvpConfig, RefusesLeaguesThatDontGrow)
{
    // Thresholds are checked after merging, so Tin 5 and Gold 300 join the local Iron 100. The row
    // grows but starts at 5, and that refuses all of it.
    const Publisher publisher("Pvp", R"({"LeagueThresholds":{"Tin":5,"Gold":300}})");
    Duels duels;
    const LogCapture log;
    duels.Loader.OnEntryPointLoading().Result();
    EXPECT_EQ(FirstError(log),
              "PvP league thresholds must start at 0 and grow: 5, 100, 300. Remote thresholds are ignored.");
    // The local 0, 100, 250 still hold. A league begins at its threshold: 99 is Tin, 100 is Iron.
    // Tin is 100 - 0 wide; the last league has no next one to measure by and counts as 1.
    EXPECT_EQ(duels.Leagues.IndexOf(99), 0);
    EXPECT_EQ(duels.Leagues.IndexOf(100), 1);
    EXPECT_EQ(duels.Leagues.IndexOf(10'000), 2);
    EXPECT_EQ(duels.Leagues.GetWidth(0), 100);
    EXPECT_EQ(duels.Leagues.GetWidth(2), 1);
}

/// Neither when authors ask for a document to begin with, nor when one is refused.
TEST(RemotePvpConfig, TellsNobodyTheKeyOfTheServer)
{
    // "many" is no number and brings about the refusal. The key is in the document and in the
    // local configuration, so it could reach the log from either.
    const Publisher publisher("Pvp", R"({"ServerKey":"sesame","MaxRounds":"many"})");
    Duels duels;
    duels.Config.ServerKey = "sesame";
    const LogCapture log;
    duels.Loader.OnEntryPointLoading().Result();
    duels.Loader.LogDefaultConfig();
    // Without the count an empty log would pass the next check as well.
    EXPECT_EQ(log.Entries().size(), 3U);
    EXPECT_FALSE(log.Contains("sesame"));
}

} // namespace
