#pragma once

#include "game/combat/wind/WindConfig.h"
#include "game/levels/ResolvedLevelSetup.h"
#include "game/pvp/PvpAnalytics.h"
#include "game/pvp/matchmaking/GeneratedPvpOpponentProvider.h"

namespace KV
{

/// Arranges duels.
class PvpMatchmaker : public Living
{
public:
    PvpMatchmaker(const PvpConfig& config, const PvpMatchmakingConfig& matchmaking, const PvpDataManager& duels,
                  const PlayerVehicleDataManager& vehicles, IPvpOpponentProvider& opponents, const WindConfig& wind,
                  PvpAnalytics& analytics)
        : config(config), matchmaking(matchmaking), duels(duels), vehicles(vehicles), opponents(opponents), wind(wind),
          analytics(analytics)
    {}

    /// Takes a while even when somebody is there at once. Null when nobody was found, or the token cancels.
    Task<PvpMatchPointer> FindMatchAsync(std::string vehicleId, Token token);

    /// The place of the duel, where no wind ever blows.
    ResolvedLevelSetup CreateLevelSetup(const PvpMatchPointer& match) const;

    /// Whoever needs more hits begins; when both need as many, chance decides.
    static bool IsPlayerFirst(const VehicleBuild& player, const VehicleBuild& opponent);

private:
    const PvpConfig& config;
    const PvpMatchmakingConfig& matchmaking;
    const PvpDataManager& duels;
    const PlayerVehicleDataManager& vehicles;
    IPvpOpponentProvider& opponents;
    const WindConfig& wind;
    PvpAnalytics& analytics;
};

} // namespace KV
