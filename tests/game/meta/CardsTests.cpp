/*
 * Checks the rules by which projectile cards are collected and dealt, then the chests that hand
 * them out. A config feeds the rules, the rules feed the roller, and the remote loaders put
 * published documents over the configs. Faulty local settings switch the rules off with a logged
 * error, while a faulty document leaves the configs as they were. The last tests take the daily
 * reset through changing time zones and load a save with impossible values.
 */
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "game/meta/cards/ProjectileCardsRoller.h"
#include "game/meta/cards/RemoteProjectileCardsConfigLoader.h"
#include "game/meta/chests/DailyChestsDataManager.h"
#include "game/meta/chests/RemoteChestsConfigLoaders.h"
#include "tests/support/Publisher.h"

#include <cstdlib>
#include <fmt/format.h>
#include <gtest/gtest.h>

using namespace KV;

namespace
{

std::shared_ptr<ProjectileCardsConfig> MakeConfig()
{
    auto config = std::make_shared<ProjectileCardsConfig>();
    config->CardsByStep = {10, 20, 50};
    config->RequiredLevelByStep = {1, 3, 6};
    config->Rarities = {{1, 0.5f, 1.5f}, {0.7f, 0.4f, 4}, {0.5f, 0.3f, 8}};
    return config;
}

TEST(Cards, CollectWhatTheLevelAllows)
{
    const ProjectileCardsRules rules(MakeConfig());
    EXPECT_FLOAT_EQ(ProjectileCardsRules::GetSpread("abc", 0), 633 / 999.f);
    // Below the last step a ceiling is the sum of the open steps plus 0.3 to 0.9 of the next one.
    // Level 2 has 10 cards open and 20 ahead, so 16 to 28; level 4 has 30 open and 50 ahead, so 45
    // to 75. At level 6 nothing is ahead, and the ceiling is the whole 80.
    for (const char* id : {"Shell", "Volley", "Needle", "Grenade"})
    {
        EXPECT_GE(rules.GetCeiling(id, 2), 16) << id;
        EXPECT_LE(rules.GetCeiling(id, 2), 28) << id;
        EXPECT_GE(rules.GetCeiling(id, 4), 45) << id;
        EXPECT_LE(rules.GetCeiling(id, 4), 75) << id;
        EXPECT_EQ(rules.GetCeiling(id, 6), 80) << id;
    }
    EXPECT_EQ(rules.GetLineState("Shell", 3, 2'000'000'000, 6).Room, 0);

    // Amounts go to the nearest five, with five as the least: 7 becomes 5, 8 becomes 10, and 1 is
    // lifted to 5.
    const std::pair<int, int> chests[] = {{1, 5}, {7, 5}, {8, 10}, {12, 10}, {13, 15}};
    for (const auto& [amount, cards] : chests)
        EXPECT_EQ(rules.GetChestCards(ProjectileRarity::Common, amount), cards) << amount;
    // At 1.5 items a card, one card is worth 1.5 and pays 2, three are worth 4.5 and pay 4, five
    // are worth 7.5 and pay 8.
    const std::pair<int, int> overflows[] = {{0, 0}, {1, 2}, {3, 4}, {5, 8}}; // halves go to the even neighbour
    for (const auto& [cards, items] : overflows)
        EXPECT_EQ(rules.GetOverflowValue(ProjectileRarity::Common, cards), items) << cards;
    // Half of the amount, cut down to a multiple of five: 19 gives 9.5 and so 5, while 20 gives
    // 10.
    EXPECT_EQ(rules.GetStarterCards(ProjectileRarity::Common, 19), 5);
    EXPECT_EQ(rules.GetStarterCards(ProjectileRarity::Common, 20), 10);
}

TEST(Cards, AreOffWithBrokenSettings)
{
    // Each entry breaks one rule of the config above. The levels become 1, 3, 2 and so fall, for
    // example, and the largest int with 20 and 50 behind it has a sum that no int holds.
    const struct
    {
        const char* Error;
        void (*Break)(ProjectileCardsSettings& settings);
    } cases[] = {
        {"Step tables must have one length", [](auto& all) { all.CardsByStep.push_back(5); }},
        {"The first step must be open at level one.", [](auto& all) { all.RequiredLevelByStep[0] = 2; }},
        {"required levels must not fall", [](auto& all) { all.RequiredLevelByStep[2] = 2; }},
        {"Distribution parameters are out of range.", [](auto& all) { all.GateOverhangMax = 1.5f; }},
        {"Total cards exceed the supported range.", [](auto& all) { all.CardsByStep[0] = 2147483647; }},
        {"Every rarity needs one entry.", [](auto& all) { all.Rarities.pop_back(); }},
        {"Rarity values are out of range.", [](auto& all) { all.Rarities[1].CardsScale = 0; }},
    };

    for (const auto& [error, breakIt] : cases)
    {
        // Listens before the rules are made, since their constructor does the checking.
        const LogCapture log;
        const auto config = MakeConfig();
        breakIt(*config);
        const ProjectileCardsRules rules(config);
        EXPECT_FALSE(rules.IsEnabled()) << error;
        EXPECT_TRUE(log.Contains(error)) << error;
    }
}

TEST(Cards, AreDealtFairly)
{
    const ProjectileCardsRules rules(MakeConfig());
    const ProjectileCardsRoller roller(rules);
    Random random(5);
    const float weights[] = {80, 18, 2};
    std::vector<ProjectileCardsRollLine> lines;
    for (int i = 0; i < 9; i++)
        lines.push_back({.Id = std::to_string(i),
                         .Rarity = static_cast<ProjectileRarity>(i % 3),
                         .IsOwned = true,
                         .InLoadout = i == 0,
                         .Collected = 10 * i,
                         .Room = 1000});

    int rarities[3] = {}, ofFirst = 0;
    // One pick a roll, with weights that add up to 100: a weight of 80 makes about 8000 of the
    // 10,000 picks, a weight of 2 about 200. The margins are more than three standard deviations
    // wide, which are 40 and 14 picks.
    for (int i = 0; i < 10'000; i++)
    {
        const auto dealt = roller.Roll(lines, 20, 1, weights, random);
        ASSERT_EQ(dealt.Grants.size(), 1u);
        const int line = std::atoi(dealt.Grants[0].ProjectileId.c_str());
        rarities[line % 3]++;
        ofFirst += line == 0;
    }
    EXPECT_NEAR(rarities[0], 8000, 150);
    EXPECT_NEAR(rarities[2], 200, 60);
    EXPECT_GT(ofFirst, 2 * rarities[0] / 3) << "it lags behind, and the player uses it";

    lines[4].IsOwned = false; // rare, and the only new one
    // It holds 40 and opens with 60, so its grant is 20 although the roll is for 10 cards. It also
    // comes first, in spite of a weight of 18 in 100.
    lines[4].StarterCards = 60;
    const auto opened = roller.Roll(lines, 10, 3, weights, random);
    EXPECT_EQ(opened.Grants.front(), (ProjectileCardsGrant{"4", 20})) << "as many as it opens with, less what it has";

    for (ProjectileCardsRollLine& line : lines)
        line.Room = 3;
    lines[4].IsOwned = true;
    const auto crowded = roller.Roll(lines, 20, 3, weights, random);
    int granted = 0, lost = 0;
    for (const ProjectileCardsGrant& grant : crowded.Grants)
        granted += grant.Amount;
    for (const int cards : crowded.OverflowByRarity)
        lost += cards;
    EXPECT_EQ(granted, 9);
    EXPECT_GT(lost, 0);
}

/// Two chests of a day, the second one also for adverts.
struct ChestsCatalog
{
    ChestsCatalog()
    {
        for (const char* id : {"Crate", "Vault"})
        {
            auto chest = std::make_shared<ChestConfig>();
            chest->SetId(id);
            chest->RarityWeights = {1, 1, 1};
            chest->CardsByLevel = {{1, 10}};
            All.Configs.push_back(chest);
        }
        Daily.Chests = All.Configs;
        Daily.AdChests = {All.Configs[1]};
    }

    /// What the documents may change, in one text.
    std::string Describe() const
    {
        std::string text;
        for (const auto& chest : All.Configs)
            text += WriteJson(static_cast<const ChestSettings&>(*chest), Json::Plain);
        for (const auto& chest : Daily.Chests)
            text += chest->Id();
        return text + fmt::format("{} {} {}", Daily.ResetTime.Hours, Daily.AdRoundsPerDay,
                                  WriteJson(static_cast<const ProjectileCardsSettings&>(*Cards), Json::Plain));
    }

    ChestsConfig All;
    DailyChestsConfig Daily;
    std::shared_ptr<ProjectileCardsConfig> Cards = MakeConfig();
};

TEST(RemoteChests, CountAsAWholeOrNotAtAll)
{
    // Unknown fields are passed over, and so are chests outside the catalog, except among the
    // chests of the day, where one rejects the document. A fault in one entry takes the good ones
    // with it: Crate's two picks are lost to the zero weights of Vault.
    const struct
    {
        const char* Key;
        const char* Document;
        const char* Error; // a part of it; empty where the document counts
    } cases[] = {
        {"ProjectileCards", R"({"TopUpRevision":3,"FromTheFuture":1})", ""},
        {"ProjectileCards", R"({"OverflowItem":"HardCurrency","Rarities":[{"CardsScale":2},{},{"StarterShare":0}]})",
         ""},
        {"ProjectileCards", R"({"CardsByStep":[1,2,3,4]})", "Step tables must keep their local length."},
        {"ProjectileCards", R"({"Enabled":false,"GateOverhangMax":1.5})", "Distribution parameters are out of range."},
        {"Chests", R"({"Chests":[{"Id":"Crate","Picks":2},{"Id":"Barrel","Picks":0}]})", ""},
        {"Chests", R"({"Chests":[{"Id":"Crate","Picks":2},{"Id":"Vault","RarityWeights":[0,0,0]}]})",
         "Chests remote config, chest Vault: A chest needs at least one pick"},
        {"Chests", R"({"Chests":[{"Id":"Vault","CardsByLevel":[{"MinLevel":2,"Cards":5}]}]})",
         "must start at level one."},
        {"DailyChests", R"({"ResetTime":{"Hours":4},"Chests":["Vault"]})", ""},
        {"DailyChests", R"({"AdRoundsPerDay":0,"AdChests":["Crate","Barrel"]})", ""},
        {"DailyChests", R"({"AdRoundsPerDay":-1})", "The rewarded rounds per day must not be negative."},
        {"DailyChests", R"({"ResetTime":{"Hours":4},"Chests":["Crate","Barrel"]})",
         "Every chest of the day must refer to the chest catalog."},
        {"DailyChests", R"({"Chests":[]})", "The day needs at least one chest."},
        {"DailyChests", R"({"ResetTime":{"Hours":24}})", "The reset time must be a time of day."},
    };

    for (const auto& [key, document, error] : cases)
    {
        SCOPED_TRACE(document);
        const Publisher publisher(key, document);
        ChestsCatalog catalog;
        ProjectileCardsRules rules(catalog.Cards);
        const std::string before = catalog.Describe();
        const LogCapture log;
        // The three loaders run in each case though one key has a document, and the other two must
        // log no error. The chests come before the day, whose chests are looked up among them.
        RemoteProjectileCardsConfigLoader(*catalog.Cards, rules).OnEntryPointLoading().Result();
        RemoteChestsConfigLoader(catalog.All).OnEntryPointLoading().Result();
        RemoteDailyChestsConfigLoader(catalog.Daily, catalog.All).OnEntryPointLoading().Result();
        // An empty error is contained in any text, so the next line has to tell silence from
        // failure.
        EXPECT_TRUE(FirstError(log).contains(error)) << FirstError(log);
        EXPECT_EQ(FirstError(log).empty(), *error == 0) << FirstError(log);
        EXPECT_EQ(catalog.Describe() == before, *error != 0);
        EXPECT_EQ(std::ranges::count(catalog.Daily.AdChests, nullptr), 0);
    }
}

/// The player turns his time zone and sleeps at will; days still don't come sooner than every 23 hours.
TEST(DailyChests, HaveNoShorterDays)
{
    const char* const zone = std::getenv("TZ");
    // Copied at once, because setenv may overwrite or move what getenv pointed to. Afterwards the
    // pointer just tells whether the variable was set at all.
    const std::string before = zone ? zone : "";
    Random random(11);
    for (const char* start : {"2026-03-20T12:00:00Z", "2026-10-17T12:00:00Z"}) // over both changes of the hour
    {
        DailyChestsDataManager data;
        const UtcTime begin = *ParseUtc(start);
        UtcTime now = begin;
        int days = 0;
        data.RefreshDay(now, {20, 0, 0});
        while (now < begin + std::chrono::days(40))
        {
            if (random.Value() < 0.1f)
            {
                setenv("TZ", random.Value() < 0.5f ? "Europe/Berlin" : "America/New_York", 1);
                tzset();
            }
            now += std::chrono::minutes(random.Range(1, 300));
            // Read before the refresh, which puts the next reset in its place. A step is at most
            // five hours, so resets are met one at a time.
            const UtcTime end = data.NextReset();
            data.RefreshDay(now, {20, 0, 0});
            if (now < end) continue;
            days++;
            EXPECT_GE(data.NextReset() - end, std::chrono::hours(23));
            EXPECT_GT(data.NextReset(), now);
        }
        // 40 days are 960 hours and hold 41 whole spans of 23; two more are allowed. The lower
        // bound leaves space for days that a change of zone has stretched.
        EXPECT_LE(days, 40 * 24 / 23 + 2);
        EXPECT_GE(days, 30);
    }
    zone ? setenv("TZ", before.c_str(), 1) : unsetenv("TZ");
    tzset();
}

TEST(DailyChests, RepairWhatCantBe)
{
    SaveData save;
    save.DailyChests.OpenedToday = -3;
    save.DailyChests.NextResetUtcTicks = -7;
    // The first chest has granted 5 of Shell, so it must come out opened, and its grant of zero is
    // dropped. For the second, a converted item of type 99 is no such proof, and it stays
    // unopened.
    save.DailyChests.Pending = {{.ChestIndex = 1, .Grants = {{"Shell", 5}, {"Volley", 0}}},
                                {.Opened = false, .Converted = {static_cast<ItemType>(99), 5}}};
    DailyChestsDataManager data;
    data.Load(save);
    EXPECT_EQ(data.OpenedToday(), 0);
    EXPECT_EQ(data.NextReset(), UtcTime());
    EXPECT_TRUE(data.Pending()[0]->Opened) << "it has paid";
    EXPECT_EQ(data.Pending()[0]->Grants.size(), 1u);
    EXPECT_FALSE(data.Pending()[1]->Opened);
}

} // namespace
