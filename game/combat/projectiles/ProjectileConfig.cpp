/*
 * Holds the rules for a projectile's own settings and hands its parts to the same checker, so that
 * their faults come out with the way to them. GetValidationMessage starts the walk, which calls
 * Check here for this projectile and for child projectiles that it reaches.
 */
#include "game/combat/projectiles/ProjectileConfig.h"

#include "game/combat/projectiles/ProjectileCheck.h"
#include "game/combat/projectiles/endings/DamageExplosionTerminalEffectConfig.h"
#include "game/combat/projectiles/flight/FlightModifierConfigs.h"

#include <fmt/ranges.h>

namespace KV
{

std::shared_ptr<BaseProjectileTerminalEffectConfig> ProjectileConfig::MakeExplosion()
{
    return std::make_shared<DamageExplosionTerminalEffectConfig>();
}

std::string ProjectileConfig::GetValidationMessage() const
{
    // No faults give an empty text, which ValidateProjectile takes as passed.
    return fmt::format("{}", fmt::join(ProjectileCheck::FindFaults(*this), "\n"));
}

void ProjectileConfig::Check(ProjectileCheck& check) const
{
    if (!ProjectileResource.IsValid()) check.Fault("ProjectileResource", "a projectile prefab resource is required.");
    check.Count("ShotsCount", ShotsCount);
    check.AtLeast("ShotInterval", ShotInterval, 0);
    check.Within("FinalProjectileSpreadAngle", FinalProjectileSpreadAngle, 0, 89.9f);
    check.Within("OtherProjectilesSpreadAngle", OtherProjectilesSpreadAngle, 0, 89.9f);
    check.AtLeast("LaunchSpeed", LaunchSpeed, 0.01f);
    check.AtLeast("FlightSpeed", FlightSpeed, 0.01f);
    check.AtLeast("MaxFlightDuration", MaxFlightDuration, 0);
    // A fuse that is switched off may hold any values.
    if (ProximityFuse && ProximityFuse->Enabled)
    {
        check.AtLeast("ProximityFuse.Radius", ProximityFuse->Radius, 0.01f);
        check.AtLeast("ProximityFuse.ArmingDelay", ProximityFuse->ArmingDelay, 0);
    }
    if (ActionModifiers) check.In("ActionModifiers", [&] { ActionModifiers->Check(check); });

    for (std::size_t i = 0; i < FlightModifiers.size(); i++)
    {
        // The index goes into the path, so the third modifier is named FlightModifiers[2].
        const std::string place = fmt::format("FlightModifiers[{}]", i);
        if (FlightModifiers[i])
            check.In(place, [&] { FlightModifiers[i]->Check(check); });
        else
            check.Fault(place, "a modifier is missing.");
    }
    // An empty slot, already reported above, counts as neither kind, since dynamic_cast of null
    // gives null. One of each kind together passes.
    if (CountModifiers<HomingFlightModifierConfig>(*this) > 1 ||
        CountModifiers<ManualSteeringFlightModifierConfig>(*this) > 1)
        check.Fault("FlightModifiers", "at most one homing and one manual steering modifier are supported.");

    // These two may be absent; the terminal effect may not, and Effect reports a null one itself.
    if (PrimaryAction) check.In("PrimaryAction", [&] { PrimaryAction->Check(check); });
    if (ContactBehavior) check.In("ContactBehavior", [&] { ContactBehavior->Check(check); });
    check.Effect("TerminalEffect", TerminalEffect);
}

void ProjectileActionModifiersConfig::Check(ProjectileCheck& check) const
{
    // An empty curve is a fault here, since IsRequired keeps its default of true.
    check.Curve("BerserkMultiplierByMissingHealth", BerserkMultiplierByMissingHealth, {.Least = 1, .EndsAtOne = true});
    check.AtLeast("MaxBerserkMultiplier", MaxBerserkMultiplier, 1);
    check.Within("BloodStakeHealthPercent", BloodStakeHealthPercent, 0, 100);
    check.AtLeast("BloodStakeDamageMultiplier", BloodStakeDamageMultiplier, 1);
}

} // namespace KV
