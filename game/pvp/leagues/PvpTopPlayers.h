#pragma once

#include "game/pvp/leagues/PvpLeaderboardConfig.h"
#include "game/pvp/server/PvpLeagueCache.h"

namespace KV
{

/// Among how few percent of all players somebody is: by the server's figures where it has any, else by the leagues'
/// own.
class PvpTopPlayers
{
public:
    PvpTopPlayers(const PvpLeaguesConfig& leagues, const PvpLeaderboardConfig& config, const PvpLeagueCache& table)
        : leagues(leagues), config(config), table(table)
    {}

    /// "Top 12 %"
    LocalizedString Describe(int trophies) const;
    LocalizedString DescribeLeague(const PvpLeagueConfig& league) const;

    /// In tenths of a percent.
    int GetPlayerTenths(int trophies) const;

private:
    /// Of a league's threshold, as far as it is known.
    int RealPercent(int league) const;

    /// The same for all leagues, each with a number of its own where there is room for one.
    std::vector<int> GetLeaguePercents() const;

    const PvpLeaguesConfig& leagues;
    const PvpLeaderboardConfig& config;
    const PvpLeagueCache& table;
};

} // namespace KV
