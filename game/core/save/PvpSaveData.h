#pragma once

#include "engine/core/OrderedMap.h"
#include "game/core/inventory/ItemValue.h"

#include <optional>
#include <string>
#include <vector>

namespace KV
{

/// A duel that has begun and isn't settled.
struct PvpActiveMatch
{
    std::string MatchId;
    std::string VehicleId;
    std::string OpponentName;
    std::string RewardBattleId; // of the receipt that pays it

    bool operator==(const PvpActiveMatch&) const = default;
};
BOOST_DESCRIBE_STRUCT(PvpActiveMatch, (), (MatchId, VehicleId, OpponentName, RewardBattleId))

struct PvpSaveData
{
    std::string SelectedVehicleId;
    std::vector<std::string> RecentVehicleIds; // the latest first
    int Trophies = 0, BestTrophies = 0;
    std::optional<float> Difficulty;                            // from 0 to 1, once a duel was settled
    OrderedMap<std::string, std::int64_t> RepairEndsAtUtcTicks; // by vehicle; they stay when they have passed
    std::int64_t RepairsSeenUtcTicks = 0;
    std::optional<PvpActiveMatch> ActiveMatch;
    int LeagueSeed = 0, LeagueRosterRevision = 0; // of the tables that the device makes
    std::vector<std::string> RewardedLeagueIds;
    OrderedMap<std::string, std::vector<ItemValue>> LeagueRewardsGranted;
    int Matches = 0, Wins = 0, Losses = 0, Forfeits = 0;
    std::string SnapshotVehicleId; // that others meet
    bool SnapshotPending = false;  // the server doesn't know the latest yet
    bool NamePromptShown = false;
};
BOOST_DESCRIBE_STRUCT(PvpSaveData, (),
                      (SelectedVehicleId, RecentVehicleIds, Trophies, BestTrophies, Difficulty, RepairEndsAtUtcTicks,
                       RepairsSeenUtcTicks, ActiveMatch, LeagueSeed, LeagueRosterRevision, RewardedLeagueIds,
                       LeagueRewardsGranted, Matches, Wins, Losses, Forfeits, SnapshotVehicleId, SnapshotPending,
                       NamePromptShown))

} // namespace KV
