#pragma once

#include "game/pvp/leagues/PvpLeaderboardConfig.h"

namespace KV
{

/// Where the player's row is on its way through the table.
struct PvpLeagueMotion
{
    float Movement = 0; // from the old place to the new one, 0 to 1
    float Scale = 1;
    bool Finished = false;
    float OffsetY = 0; // above its place

    /// So many seconds after the beginning. A row that falls shrinks and doesn't lift.
    static PvpLeagueMotion Evaluate(const PvpLeaderboardConfig& config, float elapsed, bool descending);

    static float Eased(float from, float to, float progress, Ease ease);
};

} // namespace KV
