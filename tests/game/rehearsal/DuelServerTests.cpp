/*
 * Runs a career game against a server played by the fixture itself. Requests to the test host end
 * in Answer, which counts them, refuses as many as a test has asked for and otherwise returns the
 * current Table. The tests check how the client signs in and retries, what the league cache keeps
 * from one table to the next, and whom matchmaking picks from the rows. The last two need no table
 * at all: generated opponents and the player's standing come from the game's own figures.
 */
#include "engine/core/Log.h"
#include "engine/host/Application.h"
#include "engine/net/HttpClient.h"
#include "game/meta/acquisition/PlayerLevelRestriction.h"
#include "game/meta/progress/PlayerProgressionDataManager.h"
#include "game/pvp/leagues/PvpTopPlayers.h"
#include "game/pvp/matchmaking/PvpBattleHits.h"
#include "game/pvp/matchmaking/PvpLeagueOpponentProvider.h"
#include "game/rehearsal/RehearsalStage.h"
#include "game/rehearsal/career/CareerGame.h"

#include <fmt/format.h>
#include <gtest/gtest.h>
#include <set>

using namespace KV;

namespace
{

/// A player's game, and a server that answers as it is told.
class DuelServer : public testing::Test
{
protected:
    // Sign-ins always succeed and are counted apart, so SignIns tells how often the client thought
    // it necessary. Each refused call uses up one of Refusals; once they are gone, the table is
    // served.
    HttpReply Answer(const HttpRequest& request)
    {
        if (request.Url.ends_with("/v1/sign-in"))
        {
            SignIns++;
            return {.Status = 200, .Body = R"({"User":"anna","Token":"t","Refresh":"r","Seconds":3600})"};
        }
        Calls++;
        if (Refusals > 0 && Refusals-- > 0) return {.Status = Refusal, .Body = R"({"message":"no","code":3})"};
        return {.Status = 200, .Body = Table};
    }

    Task<PvpServerResponse> Call() { return game.Get<PvpServerClient>().CallAsync("pvp_table", "{}", {}); }

    // Two steps give the request, its reply and the reading of the table time to happen.
    void Refresh(std::string table)
    {
        Table = std::move(table);
        game.Get<PvpLeagueCache>().ForceRefresh();
        application.Step(1);
        application.Step(1);
    }

    int SignIns = 0, Calls = 0;
    int Refusals = 0, Refusal = 401; // how many of the next calls, and how
    std::string Table = "{}";

    LogCapture log;
    Application application{{{"game-server", "https://players.test"}}};
    // Declared after the counters and the table that Answer uses, and before the game, so the
    // server answers from the game's first moment and stops before its data is gone.
    Subscription serving =
        HttpClient::Current().Serve("players.test", [this](const HttpRequest& request) { return Answer(request); });
    RehearsalStage stage;
    CareerGame game;
};

TEST_F(DuelServer, IsSignedInToOnceForAllAndAgainWhenItHasForgotten)
{
    // Both calls are under way before either has finished, and still they share one sign-in.
    const auto first = Call(), second = Call();
    EXPECT_EQ(application.Finish(first).Status, PvpServerStatus::Success);
    EXPECT_EQ(application.Finish(second).Status, PvpServerStatus::Success);
    EXPECT_EQ(SignIns, 1);

    using enum PvpServerStatus;

    // SignIns is a running total, starting from 1. One 401 leads to a new sign-in and a second
    // try; another 401 after that is final. 404, 429 and 408 are not tried again, though only 404
    // counts as a rejection. A single 503 is overcome by a retry, while nine exhaust the client's
    // patience. None of these asks for another sign-in, so the total stays at 3.
    const struct
    {
        int Refusals, Refusal;
        PvpServerStatus Status;
        int SignIns;
    } cases[] = {{1, 401, Success, 2},     {2, 401, Rejected, 3},    {1, 404, Rejected, 3}, {1, 429, Unavailable, 3},
                 {1, 408, Unavailable, 3}, {9, 503, Unavailable, 3}, {1, 503, Success, 3}};

    for (const auto& [refusals, refusal, status, signIns] : cases)
    {
        Refusals = refusals;
        Refusal = refusal;
        EXPECT_EQ(application.Finish(Call()).Status, status) << refusals << " times " << refusal;
        EXPECT_EQ(SignIns, signIns);
        Refusals = 0;
    }
}

TEST_F(DuelServer, ShowsLeaguesThatTheGameRemembers)
{
    const auto& cache = game.Get<PvpLeagueCache>();
    const auto first = [&](int league) {
        const auto rows = cache.TryGetRows(league);
        return rows ? rows->Rows[0].Name : "";
    };
    Refresh(R"({"top":[900,700,500],"rows":[["Ann",1,500]],"lg":2,"shard":5,"ver":7,"self":-1})");
    Refresh(R"({"top":[900,700,500],"rows":[["Ben",1,500]],"lg":3,"shard":6,"ver":8,"self":-1})");
    EXPECT_EQ(first(2), "Ann"); // the league that he has just left
    EXPECT_EQ(first(3), "Ben");
    // Place n in "top" is what the best n percent have reached. With 750 trophies, 900 is missed
    // and 700 reached, so the player is in the top 2, while only the first 1 percent reach 750.
    // Below every threshold, 100 gives the last place, 3; above them all, 950 still gives 1 and
    // not 0.
    const std::tuple<int, int, int> shares[] = {{750, 2, 1}, {100, 3, 3}, {950, 1, 1}, {600, 3, 2}};
    for (const auto& [trophies, top, reaching] : shares)
    {
        EXPECT_EQ(cache.TryGetTopPercent(trophies), top) << trophies;
        EXPECT_EQ(cache.TryGetShareReaching(trophies), reaching) << trophies;
    }

    // A table marked as the same brings no rows, so the old ones stay, but its thresholds replace
    // the former: 100 now reaches 90.
    Refresh(R"({"same":true,"top":[90]})");
    EXPECT_EQ(first(3), "Ben");
    EXPECT_EQ(cache.TryGetTopPercent(100), 1);
    // One row that can't be read spoils the whole table, and what was remembered stays.
    Refresh(R"({"rows":[["Too short"]],"lg":4})");
    EXPECT_TRUE(log.Contains("Unexpected PvP table response"));
    EXPECT_EQ(first(3), "Ben");
    game.Restart();
    // Asked for anew, because the earlier reference belongs to the game before the restart. The
    // server still holds the unreadable table, so this name can only come from the save.
    EXPECT_EQ(game.Get<PvpLeagueCache>().TryGetRows(3)->Rows[0].Name, "Ben");
}

/// Strength counts more than trophies; who is much stronger or weaker never comes.
TEST_F(DuelServer, BringsWhoSuitsThePlayerBest)
{
    const auto& vehicles = game.Get<PlayerVehicleDataManager>();
    const VehicleBuildPointer player = vehicles.GetBuild("Scout");
    const std::string& shell = player->Projectiles[0].ProjectileId;
    const auto row = [&](const char* name, int trophies, int stars, int step) {
        return fmt::format(R"(["{}",1,{},"Scout",[{},{}],[["{}",0]],"u"])", name, trophies, stars, step, shell);
    };
    int stars = 0, step = 0; // so much stronger that he is taken only when nobody else is there
    // How much stronger than the player such a build is: 120 against 100 gives 0.2. It gives -1
    // where no build exists.
    const auto gap = [&] {
        const auto build = game.Get<VehicleBuildCalculator>().TryCalculate("Scout", stars, step, player->Projectiles);
        return build ? static_cast<double>(build->CombatPower) / player->CombatPower - 1 : -1;
    };
    const auto& limits = game.Get<PvpMatchmakingConfig>();
    // Climbs step by step, and where the steps of a star run out, the -1 moves it on to the next
    // star. It stops at the first build beyond the initial tolerance; the check below makes sure
    // that it is still within the widest one.
    while (gap() <= limits.InitialPowerTolerance)
        gap() < 0 ? (stars++, step = 0) : step++;
    ASSERT_LT(gap(), limits.MaximumPowerTolerance);

    // From the worst choice to the best. "Far" after "Strong" is the point: many trophies away but
    // equally strong is still preferred.
    const std::string better[] = {row("Far and strong", 20000, stars, step), row("Strong", 0, stars, step),
                                  row("Far", 20000, 0, 0), row("Equal", 0, 0, 0)};
    // Neither may ever be chosen: the first row has no tank, and the second has one that doesn't
    // exist. Both stay in every table.
    std::string rows = R"(["Bot",1,0],["Gone",1,0,"NoSuchTank",[0,0],[["Shell",0]],"u"])";
    for (const std::string& next : better)
    {
        rows += "," + next;
        Refresh(R"({"rows":[)" + rows + R"(],"lg":0,"self":-1})");
        const auto opponent = application.Finish(game.Get<PvpLeagueOpponentProvider>().Find(player, {}, {}));
        // The closing quote belongs to the comparison, or "Far" would also match "Far and strong".
        EXPECT_TRUE(next.starts_with("[\"" + opponent->Name + "\"")) << opponent->Name;
    }
}

/// With the game's own figures, from the first duel to the last star, also in the weakest tanks: nobody carries what
/// opens only later.
TEST_F(DuelServer, IsntNeededForAFairDuel)
{
    const auto requiredLevel = [&](const std::string& projectile) {
        const auto& figures = game.Get<MetaProgressionConfigProvider>().GetProjectile(projectile);
        return PlayerLevelRestriction::GetRequiredLevel(figures->Acquisition.Gates);
    };
    const auto strengthOf = [](const VehicleBuild& build) { return build.Stats.Health * build.StrongestActionDamage; };

    const struct
    {
        int Level;
        const char* Vehicle;
        int Stars;
        bool UpgradesShell = false; // before this duel, and for all that follow
    } cases[] = {{3, "Scout", 0}, {8, "Scout", 2}, {40, "Scout", 5}, {3, "Giraffe", 0, true}, {3, "Gecko", 0}};

    // The cases share one game, so the upgraded shell also counts for the last of them.
    for (const auto& [level, vehicle, stars, upgradesShell] : cases)
    {
        SCOPED_TRACE(fmt::format("{} with {} stars", vehicle, stars));
        game.Get<PlayerProgressionDataManager>().SetLevel(level);
        if (upgradesShell) game.Get<PlayerProjectileDataManager>().ApplyUpgrade("Shell");
        // Taken from the Scout in every case, so the other tanks fight with the same projectiles.
        const auto projectiles = game.Get<PlayerVehicleDataManager>().GetBuild("Scout")->Projectiles;
        const auto player = game.Get<VehicleBuildCalculator>().TryCalculate(vehicle, stars, 0, projectiles);
        std::set<std::string> vehicles;
        for (int i = 0; i < 40; i++)
        {
            const auto bot = application.Finish(game.Get<GeneratedPvpOpponentProvider>().GenerateBuild(player, {}));
            vehicles.insert(bot->VehicleId);
            // Health times damage may differ by a tenth. As a product can hide a lopsided pair,
            // the hits that each needs to destroy the other are compared as well.
            EXPECT_NEAR(strengthOf(*bot) / strengthOf(*player), 1, 0.1) << bot->VehicleId;
            const double hits = PvpBattleHits::Calculate(bot->Stats.Health, player->StrongestActionDamage);
            const double ofBot = PvpBattleHits::Calculate(player->Stats.Health, bot->StrongestActionDamage);
            EXPECT_LE(std::abs(hits - ofBot), 2) << bot->VehicleId;
            for (const VehicleBuildProjectile& carried : bot->Projectiles)
                EXPECT_LE(requiredLevel(carried.ProjectileId), level) << carried.ProjectileId;
        }
        // Forty opponents must not all come in one or two tanks.
        EXPECT_GE(vehicles.size(), 3U);
    }
}

TEST_F(DuelServer, IsntNeededToTellHowGoodAPlayerIs)
{
    // Tenths of a percent: 1000 is everybody, 440 is 44 percent, and 1 is the best 0.1 percent.
    const std::pair<int, int> tenths[] = {{0, 1000}, {82, 440}, {450, 60}, {1500, 10}, {2200, 1}};
    for (const auto& [trophies, expected] : tenths)
        EXPECT_EQ(game.Get<PvpTopPlayers>().GetPlayerTenths(trophies), expected) << trophies;
}

} // namespace
