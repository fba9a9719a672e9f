/*
 * Holds the checks of the contact settings, which report to the ProjectileCheck they are given.
 * Delays may be zero but not negative.
 */
#include "game/combat/projectiles/behaviors/ContactBehaviorConfigs.h"

#include "game/combat/projectiles/ProjectileCheck.h"
#include "game/combat/projectiles/flight/FlightModifierConfigs.h"

namespace KV
{

void TimedPhysicsContactBehaviorConfig::Check(ProjectileCheck& check) const
{
    check.AtLeast("FuseDuration", FuseDuration, 0);
    check.AtLeast("DetonationDuration", DetonationDuration, 0);
}

void DualFusePhysicsContactBehaviorConfig::Check(ProjectileCheck& check) const
{
    check.AtLeast("SelfDestructDelay", SelfDestructDelay, 0);
    check.AtLeast("ContactDetonationDelay", ContactDetonationDelay, 0);
}

void HomingObstacleContactBehaviorConfig::Check(ProjectileCheck& check) const
{
    check.AtLeast("ObstacleDetonationDelay", ObstacleDetonationDelay, 0);
    // The modifier belongs to the projectile and not to this config, so it is counted there; none
    // and two are both faults.
    if (CountModifiers<HomingFlightModifierConfig>(check.Projectile()) != 1)
        check.Fault("", "homing obstacle contact requires exactly one homing flight modifier.");
}

void RicochetProjectileContactConfig::Check(ProjectileCheck& check) const
{
    // A bounce has to leave some speed and may not add to it.
    check.Within("SpeedRetention", SpeedRetention, 0.01f, 1);
}

} // namespace KV
