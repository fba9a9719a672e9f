/*
 * Checks the settings of the flight modifiers before they are used in flight. Most are plain
 * limits on one number, but homing also depends on the projectile's primary action.
 */
#include "game/combat/projectiles/flight/FlightModifierConfigs.h"

#include "game/combat/projectiles/ProjectileCheck.h"
#include "game/combat/projectiles/behaviors/PrimaryActions.h"

namespace KV
{

void HomingFlightModifierConfig::Check(ProjectileCheck& check) const
{
    // Homing that does not start on launch needs the tap to start it, so the two settings are
    // judged together.
    const BaseProjectilePrimaryActionConfig* tap = check.Projectile().PrimaryAction.get();
    if (!ActivateOnLaunch && !dynamic_cast<const ActivateHomingProjectilePrimaryActionConfig*>(tap))
        check.Fault("", "tap-activated homing requires a homing activation primary action.");
    check.AtLeast("MaxTurnRate", MaxTurnRate, 0.01f);
    check.AtLeast("GuidanceSpeed", GuidanceSpeed, 0.01f);
    check.AtLeast("DetonationDelay", DetonationDelay, 0.01f);
    check.Noise("NoiseProfile", NoiseProfile);
}

void ManualSteeringFlightModifierConfig::Check(ProjectileCheck& check) const
{
    check.AtLeast("Sensitivity", Sensitivity, 0);
    check.AtLeast("MaxTurnRate", MaxTurnRate, 0.01f);
}

void SpinFlightModifierConfig::Check(ProjectileCheck& check) const
{
    // The limit is on the squared length, so axes shorter than 0.01 are refused.
    if (!IsFinite(LocalAxis) || SquaredLength(LocalAxis) < 1e-4f)
        check.Fault("LocalAxis", "must be a finite non-zero vector.");
    check.Within("AxisSpread", AxisSpread, 0, 180);
    check.AtLeast("AngularSpeed", AngularSpeed, 0);
    // A share of at most 1 keeps the drawn speed between 0 and twice AngularSpeed, so the spin
    // never reverses.
    check.Within("AngularSpeedSpread", AngularSpeedSpread, 0, 1);
    check.AtLeast("AngularDeceleration", AngularDeceleration, 0);
}

void SpiralFlightModifierConfig::Check(ProjectileCheck& check) const
{
    check.AtLeast("Radius", Radius, 0);
    check.AtLeast("RevolutionsPerSecond", RevolutionsPerSecond, 0);
    // The spiral divides by this time, so it may not be 0.
    check.AtLeast("RadiusRampTime", RadiusRampTime, 0.01f);
}

} // namespace KV
