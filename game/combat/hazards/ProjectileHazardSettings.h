#pragma once

#include "engine/data/ResourceReference.h"
#include "game/combat/impacts/ProjectileDamageConfig.h"
#include "game/common/pooling/PoolableParticles.h"

namespace KV
{

class PersistentProjectileHazard;
class ProjectileCheck;

/// A charge that a projectile leaves behind. Times are seconds of combat.
struct ProjectileHazardSettings
{
    float ArmingDelay = 0.5f;
    float TriggerRadius = 2; // how near a vehicle may come; 0: as it likes
    float FuseDelay = 0.3f;  // from the trigger to the blast
    ResourceReference<PersistentProjectileHazard> Prefab;
    ResourceReference<PoolableParticles> ExplosionEffectResource;
    ProjectileDamageConfig Damage{.HasSplashDamage = true};

    void Check(ProjectileCheck& check) const;

    /// Loads what the charge will need.
    void Preload() const;

    BOOST_DESCRIBE_CLASS(ProjectileHazardSettings, (),
                         (ArmingDelay, TriggerRadius, FuseDelay, Prefab, ExplosionEffectResource, Damage), (), ())
};

} // namespace KV
