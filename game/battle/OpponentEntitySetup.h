#pragma once

#include "game/combat/entities/EntityHealth.h"
#include "game/combat/entities/GameEntityConfig.h"
#include "game/core/AvatarConfig.h"

namespace KV
{

class BotDifficultyConfig;

struct OpponentProjectileSetup
{
    std::shared_ptr<ProjectileConfig> Config;
    double ActionDamage = 0; // of one shot
    float ShotWeight = 1;    // how much the opponent likes it, beside the others
};

/// Who an opponent is, decided before the battle and fixed from then on.
struct OpponentEntitySetup
{
    std::shared_ptr<GameEntityConfig> EntityConfig;
    GameEntityStats Stats;
    int BasicShotDamage = 0; // 0 in PvP
    std::shared_ptr<BotDifficultyConfig> DifficultyConfig;
    std::vector<OpponentProjectileSetup> Projectiles;
    std::string Name;
    std::shared_ptr<AvatarConfig> Avatar;
    int CombatPower = 0;
    std::optional<float> FuelSeconds; // none: that of the vehicle's configuration

    /// An armed vehicle that somebody plays. All others just stand there.
    bool CanTakeTurn() const
    {
        return dynamic_cast<const VehicleConfig*>(EntityConfig.get()) && DifficultyConfig && !Projectiles.empty();
    }
};

} // namespace KV
