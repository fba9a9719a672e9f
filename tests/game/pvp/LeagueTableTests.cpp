/*
 * Checks the arithmetic behind the league screens without drawing them: which participant a row
 * shows, where the player is on the way from his old place to the new one, and how trophies become
 * a place on the road. TableWith supplies the tables before and after.
 */
#include "game/pvp/leagues/PvpLeagueTable.h"
#include "game/pvp/leagues/PvpLeaguesScreen.h"

#include <gtest/gtest.h>

using namespace KV;

namespace
{

/// The player at a place among a hundred, each with as many trophies as are still behind him.
PvpLeagueParticipants TableWith(int place)
{
    PvpLeagueParticipants rows;
    for (int i = 0; i < 100; i++)
        rows.push_back({.Id = i == place ? PvpLeagueParticipant::Player : i, .Trophies = 100 - i});
    return rows;
}

TEST(LeagueTable, ClosesUpBehindThePlayerAndMakesRoomAheadOfHim)
{
    PvpLeagueTableGeometry table{.Rows = 100};
    // A window of 10.5 rows can touch twelve at once, and the pool must have a row for each.
    table.ViewHeight = 10.5f * table.Stride();
    EXPECT_EQ(table.PoolSize(), 14);
    EXPECT_EQ(table.CenterOn(0), 0);
    EXPECT_EQ(table.CenterOn(99), table.ContentHeight() - table.ViewHeight);

    // From 50 to 40, half-way: who stood at 41 to 45 has not been passed yet.
    const std::pair<int, int> shown[] = {{0, 0}, {39, 39}, {40, 41}, {44, 45}, {46, 46}, {99, 99}};
    // Participants are numbered by their new places. With the player at 45 on his way to 40,
    // places 40 to 44 still hold 41 to 45.
    for (const auto& [place, participant] : shown)
        EXPECT_EQ(PvpLeagueTableGeometry::ParticipantAt(place, 45, 40), participant) << place;
}

TEST(LeagueTable, LetsThePlayerTravelOrLeave)
{
    const PvpLeaderboardConfig config;
    PvpLeagueTablePresentation table{.Before = TableWith(50), .After = TableWith(40), .IsAutomatic = true};
    const auto at = [&](float share) { return PvpLeaguePlayerMoment::At(table, config, share); };
    EXPECT_EQ(at(0).Place, 50);
    EXPECT_EQ(at(0).Trophies, 50);
    EXPECT_TRUE(at(0.5f).IsFlying);
    EXPECT_EQ(at(1).Place, 40);
    EXPECT_EQ(at(1).Trophies, 60);
    EXPECT_TRUE(at(1).Motion.Finished && !at(1).IsFlying);

    table.LeagueChange = 1;
    EXPECT_EQ(at(0.5f).Place, 50); // the others stay where they are
    EXPECT_EQ(at(0.5f).Exit, 0.5f);

    table.IsAutomatic = false;
    EXPECT_EQ(at(0).Place, 40);
}

TEST(LeagueRoad, HasAPieceForEachLeague)
{
    PvpLeaguesConfig leagues;
    for (const int threshold : {0, 25, 75, 175})
    {
        leagues.Configs.push_back(std::make_shared<PvpLeagueConfig>());
        leagues.Configs.back()->TrophyThreshold = threshold;
    }
    // Each of the four leagues takes a quarter of the road. 50 trophies are half-way from 25 to
    // 75, so (1 + 0.5) / 4 = 0.375. The last league has no end, so 900 stays at its start.
    for (const auto& [trophies, place] :
         {std::pair(0, 0.f), {25, 0.25f}, {50, 0.375f}, {75, 0.5f}, {174, 0.7475f}, {175, 0.75f}, {900, 0.75f}})
        EXPECT_FLOAT_EQ(PvpLeaguesScreenViewModel::PlaceOnRoad(leagues, trophies), place) << trophies;
}

} // namespace
