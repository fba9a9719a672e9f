/*
 * Holds the blast's settings against the ranges that its processor works with, handing each to the
 * check under its own name.
 */
#include "game/combat/projectiles/endings/DamageExplosionTerminalEffectConfig.h"

#include "game/combat/projectiles/ProjectileCheck.h"

namespace KV
{

void DamageExplosionTerminalEffectConfig::Check(ProjectileCheck& check) const
{
    check.Damage("Damage", Damage);
    check.Within("LifeStealPercent", LifeStealPercent, 0, 100);
    check.Curve("MeteorMultiplierByDropHeight", MeteorMultiplierByDropHeight, {.Least = 1});
    check.AtLeast("MaxMeteorMultiplier", MaxMeteorMultiplier, 1);
    // The falloff may be missing, but it never raises damage above the full amount.
    check.Curve("DistanceFalloff", DistanceFalloff, {.Most = 1, .IsRequired = false, .EndsAtOne = true});
}

} // namespace KV
