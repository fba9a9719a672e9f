#pragma once

#include "game/battle/OpponentEntitySetup.h"
#include "game/levels/opponents/OpponentPoolConfig.h"
#include "game/levels/opponents/OpponentProgressionConfig.h"
#include "game/meta/MetaProgressionConfigProvider.h"

namespace KV
{

class AvatarsConfig;
class CombatPowerCalculator;
struct VehicleBuild;

/// Decides what an opponent comes with. What can't be played is an InvalidOperationError that says why.
class OpponentEntitySetupFactory
{
public:
    OpponentEntitySetupFactory(const OpponentProgressionProvider& progression,
                               const MetaProgressionConfigProvider& settings, const AvatarsConfig& avatars,
                               const CombatPowerCalculator& power)
        : progression(progression), settings(settings), avatars(avatars), power(power)
    {}

    /// Somebody of the pool, as strong as the level asks for. Without a difficulty he just stands there.
    OpponentEntitySetup Create(const OpponentPoolConfig& pool, std::shared_ptr<BotDifficultyConfig> difficulty,
                               std::string name, const OpponentProgressionProfile& profile) const;

    /// Another player's vehicle.
    OpponentEntitySetup Create(const VehicleBuild& build, std::shared_ptr<BotDifficultyConfig> difficulty,
                               std::string name, std::shared_ptr<AvatarConfig> avatar) const;

private:
    using Arsenal = std::vector<OpponentProjectileSetup>;

    const PlayerVehicleConfig& SelectVehicle(int rank) const;
    Arsenal CreateArsenal(const BotDifficultyConfig& difficulty, int capacity,
                          const OpponentProgressionProfile& profile) const;
    OpponentProjectileSetup CreateProjectile(const PlayerProjectileConfig& projectile, float shotWeight,
                                             const OpponentProgressionProfile& profile) const;

    const OpponentProgressionProvider& progression;
    const MetaProgressionConfigProvider& settings;
    const AvatarsConfig& avatars;
    const CombatPowerCalculator& power;
};

} // namespace KV
