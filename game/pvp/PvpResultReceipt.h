#pragma once

#include "game/core/inventory/ItemValue.h"

#include <string>
#include <vector>

namespace KV
{

/// All that a settled duel has changed, for those who show and report it.
struct PvpResultReceipt
{
    std::string MatchId;
    std::string VehicleId; // the player's
    std::string RewardBattleId;
    std::string OpponentName;
    bool Won = false;
    bool Forfeit = false; // given up, left for too long, or still open when the game was started again
    bool Absence = false; // left for too long
    std::vector<ItemValue> Resources;
    int PreviousTrophies = 0, Trophies = 0;
    int TrophyReward = 0; // what the result is worth; nobody falls below 0
    int PreviousLeagueIndex = 0, LeagueIndex = 0;
    std::vector<ItemValue> LeagueRewards; // for leagues that were reached for the first time
    float Difficulty = 0;
    std::int64_t RepairEndsAtUtcTicks = 0; // 0 after a win

    int TrophyDelta() const { return Trophies - PreviousTrophies; }
};

} // namespace KV
