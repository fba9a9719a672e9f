#pragma once

#include "game/core/restrictions/RestrictionsProcessor.h"
#include "game/meta/profile/PlayerProfileDataManager.h"
#include "game/meta/vehicles/PlayerVehicleDataManager.h"
#include "game/pvp/PvpDataManager.h"
#include "game/pvp/PvpMatch.h"
#include "game/pvp/matchmaking/PvpMatchmakingConfig.h"

namespace KV
{

/// Finds somebody to fight. A search without a result, or one that was cancelled, gives null.
class IPvpOpponentProvider
{
public:
    virtual ~IPvpOpponentProvider() = default;

    virtual Task<PvpOpponentPointer> Find(VehicleBuildPointer player, PvpBotChallenge challenge, Token token) = 0;
};

/// Makes up opponents on the device. Any vehicle of the game may come, at any point of its progress, as long as the
/// duel is fair: health times damage is about the same on both sides, and neither falls too soon nor too late.
class GeneratedPvpOpponentProvider : public Living, public IPvpOpponentProvider
{
public:
    GeneratedPvpOpponentProvider(const PvpMatchmakingConfig& config, const MetaProgressionConfigProvider& settings,
                                 const VehicleBuildCalculator& builds, const CombatPowerCalculator& power,
                                 const RestrictionsProcessor& restrictions,
                                 const PlayerProjectileDataManager& projectiles,
                                 const PlayerProfileDataManager& profile, const AvatarsConfig& avatars,
                                 const PvpDataManager& duels)
        : config(config), settings(settings), builds(builds), power(power), restrictions(restrictions),
          projectiles(projectiles), profile(profile), avatars(avatars), duels(duels)
    {}

    Task<PvpOpponentPointer> Find(VehicleBuildPointer player, PvpBotChallenge challenge, Token token) override;

    /// Only the vehicle. It takes some frames.
    Task<VehicleBuildPointer> GenerateBuild(VehicleBuildPointer player, Token token);

private:
    class Search;

    /// Any but the player's own; empty when there is none.
    std::string PickName() const;

    const PvpMatchmakingConfig& config;
    const MetaProgressionConfigProvider& settings;
    const VehicleBuildCalculator& builds;
    const CombatPowerCalculator& power;
    const RestrictionsProcessor& restrictions;
    const PlayerProjectileDataManager& projectiles;
    const PlayerProfileDataManager& profile;
    const AvatarsConfig& avatars;
    const PvpDataManager& duels;
};

} // namespace KV
