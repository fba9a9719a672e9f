#pragma once

#include "game/combat/impacts/ProjectileDamageConfig.h"
#include "game/combat/projectiles/ProjectileConfig.h"

namespace KV
{

/// The ordinary end of a shot: a blast that spends all the damage that the projectile carries.
class DamageExplosionTerminalEffectConfig : public BaseProjectileTerminalEffectConfig
{
public:
    ResourceReference<PoolableParticles> ExplosionEffectResource;
    ProjectileDamageConfig Damage;
    bool DamageOwner = false;       // it may harm who has fired it
    bool IgnoreDamageZones = false; // it harms weak and strong parts alike
    AnimationCurve DistanceFalloff; // of the damage, from the centre at 0 to the radius at 1; none: even everywhere
    float LifeStealPercent = 0;     // of the health taken by a direct hit, which the shooter gets

    /// More damage for a fall from high above, in metres. It never weakens a shot.
    AnimationCurve MeteorMultiplierByDropHeight = AnimationCurve::Straight({{0, 1}, {1, 1}});
    float MaxMeteorMultiplier = 1;

    void Check(ProjectileCheck& check) const override;

private:
    BOOST_DESCRIBE_CLASS(DamageExplosionTerminalEffectConfig, (BaseProjectileTerminalEffectConfig),
                         (ExplosionEffectResource, Damage, DamageOwner, IgnoreDamageZones, DistanceFalloff,
                          LifeStealPercent, MeteorMultiplierByDropHeight, MaxMeteorMultiplier),
                         (), ())
};

} // namespace KV
