#pragma once

#include "engine/data/Marks.h"
#include "game/common/UsingEngine.h"

#include <optional>
#include <string>
#include <vector>

namespace KV
{

/// Somebody in a league, as the game server tells of him: a player with the vehicle that he has uploaded, or a bot.
struct PvpLeagueCacheRow
{
    std::string Name;
    int Avatar = 0;
    int Trophies = 0;          // of a player
    std::string Tank;          // a player's vehicle; bots have none
    std::vector<int> Upgrades; // its stars and its step
    std::vector<std::string> AmmoIds;
    std::vector<int> AmmoSteps;
    int Progress = 0;                    // of a bot: where in the league's range of trophies it stands, in thousandths
    std::string Username;                // of a player, at the server
    std::int64_t LastActiveUtcTicks = 0; // 0 when unknown

    bool IsBot() const { return Tank.empty(); }

    bool operator==(const PvpLeagueCacheRow&) const = default;

    static void Mark(Marks<PvpLeagueCacheRow>& marks);

    BOOST_DESCRIBE_CLASS(PvpLeagueCacheRow, (),
                         (Name, Avatar, Trophies, Tank, Upgrades, AmmoIds, AmmoSteps, Progress, Username,
                          LastActiveUtcTicks),
                         (), ())
};

/// A league as the server showed it last.
struct PvpLeagueCacheData
{
    std::int64_t Shard = 0;   // of the players who meet in it; none below 1
    std::int64_t Version = 0; // by which the server knows what we have
    int League = -1;
    int PvpVersion = 0;
    int Self = -1; // the player's own row
    std::int64_t DownloadedAtUtcTicks = 0;
    std::vector<PvpLeagueCacheRow> Rows;
    std::vector<int> TopThresholds; // the trophies that reach the best 1, 2 … percent of all players
};
BOOST_DESCRIBE_STRUCT(PvpLeagueCacheData, (),
                      (Shard, Version, League, PvpVersion, Self, DownloadedAtUtcTicks, Rows, TopThresholds))

/// The server's answer to "pvp_table".
struct PvpTableReply
{
    std::vector<int> TopThresholds;
    bool IsSame = false; // we have this table already; then nothing follows
    PvpLeagueCacheData Table;

    /// Throws what is wrong with it.
    static PvpTableReply Read(const std::string& payload);
};

} // namespace KV
