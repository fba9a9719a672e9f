#pragma once

#include "game/pvp/leagues/PvpLeagueRoster.h"
#include "game/pvp/matchmaking/GeneratedPvpOpponentProvider.h"
#include "game/pvp/server/PvpLeagueCache.h"

namespace KV
{

/// Finds an opponent in the player's league, as the server showed it last: another player's vehicle if there is a fair
/// one, else one of the server's bots with a vehicle that is made for him. Without a table of that league all of the
/// opponent is made up.
class PvpLeagueOpponentProvider : public Living, public IPvpOpponentProvider
{
public:
    PvpLeagueOpponentProvider(const PvpMatchmakingConfig& config, const PvpLeaguesConfig& leagues,
                              const PvpLeagueCache& table, const PvpLeagueRoster& roster, const PvpDataManager& duels,
                              const MetaProgressionConfigProvider& settings, const VehicleBuildCalculator& builds,
                              const AvatarsConfig& avatars, GeneratedPvpOpponentProvider& generated)
        : config(config), leagues(leagues), table(table), roster(roster), duels(duels), settings(settings),
          builds(builds), avatars(avatars), generated(generated)
    {}

    Task<PvpOpponentPointer> Find(VehicleBuildPointer player, PvpBotChallenge challenge, Token token) override;

private:
    struct Candidate
    {
        const PvpLeagueCacheRow* Row = nullptr;
        VehicleBuildPointer Build;
    };

    std::optional<Candidate> TryPickPlayer(const VehicleBuild& player, const PvpLeagueRows& rows) const;

    /// How well somebody suits the player, 0 best; nothing for one who doesn't.
    std::optional<int> Classify(const VehicleBuild& player, const PvpLeagueCacheRow& row,
                                const VehicleBuild& build) const;

    /// The vehicle that a player has uploaded; null when this version of the game can't build it.
    VehicleBuildPointer TryCreateBuild(const PvpLeagueCacheRow& row) const;

    const PvpLeagueCacheRow* PickBot(const PvpLeagueRows& rows, int league) const;
    std::int64_t TrophyGap(int trophies) const;

    const PvpMatchmakingConfig& config;
    const PvpLeaguesConfig& leagues;
    const PvpLeagueCache& table;
    const PvpLeagueRoster& roster;
    const PvpDataManager& duels;
    const MetaProgressionConfigProvider& settings;
    const VehicleBuildCalculator& builds;
    const AvatarsConfig& avatars;
    GeneratedPvpOpponentProvider& generated;
};

} // namespace KV
