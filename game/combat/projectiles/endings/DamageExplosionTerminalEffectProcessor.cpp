/*
 * Ends a shot with a blast: it shows the pooled particles at the contact, turns the projectile's
 * remaining damage allocation into one impact, and heals the shooter from what the direct hit
 * took. The drop height is turned into a multiplier first, because the allocation is consumed with
 * it. Healing comes last, since it needs the damage results that the impact reports through a
 * callback.
 */
#include "game/combat/projectiles/endings/DamageExplosionTerminalEffectProcessor.h"

#include "game/combat/entities/GameEntityScope.h"
#include "game/combat/impacts/ImpactEffectExecutor.h"
#include "game/combat/projectiles/damage/ProjectileDamageAllocation.h"
#include "game/combat/shots/ShootingConfig.h"
#include "game/common/pooling/PoolingSystem.h"

#include <algorithm>

namespace KV
{

namespace
{

// Only an exactly zero direction is replaced. The substitute is returned as it is, so callers pass
// one of unit length.
Vec3 DirectionOr(Vec3 direction, Vec3 otherwise)
{
    return direction == Vec3() ? otherwise : NormalizeOrZero(direction);
}

float GetMeteorMultiplier(const DamageExplosionTerminalEffectConfig& config, const ProjectileTerminalContext& context)
{
    const AnimationCurve& curve = config.MeteorMultiplierByDropHeight;
    if (curve.Keys.empty()) return 1;
    // The drop counts from the highest point of the flight, and a contact above that peak counts
    // as 0.
    const float drop = std::max(0.f, context.Flight.PeakHeight - context.Contact.Point.y);
    // A peak at 30 and a contact at 10 give a drop of 20; if the curve yields 2.5 there and the
    // maximum is 2, the result is 2. The inner max keeps the upper bound from falling below the
    // lower one, which std::clamp forbids.
    return std::clamp(curve.Evaluate(drop), 1.f, std::max(1.f, config.MaxMeteorMultiplier));
}

/// Gives the shooter a share of the health that he took.
void StealLife(const ProjectileActivationContext& activation, int takenHealth, float percent)
{
    // Without taken health the owner is not even looked up, and an owner without EntityHealth gets
    // nothing.
    auto* health = takenHealth > 0 ? TryResolve<EntityHealth>(activation.Owner) : nullptr;
    if (!health) return;
    // With 80 health taken and 25 percent, the amount is 20, before the allocation resolves it for
    // this owner.
    const double amount = takenHealth * static_cast<double>(std::clamp(percent, 0.f, 100.f)) / 100;
    health->Heal(activation.DamageAllocation->ResolveHealing(activation.Owner->Object().InstanceId(), amount));
}

} // namespace

void DamageExplosionTerminalEffectProcessor::PreloadTyped(const DamageExplosionTerminalEffectConfig& config)
{
    PoolingSystem::Preload(config.ExplosionEffectResource.Load(), 1);
}

ProjectileTerminalResult
DamageExplosionTerminalEffectProcessor::ProcessTyped(const DamageExplosionTerminalEffectConfig& config,
                                                     const ProjectileTerminalContext& context)
{
    const ProjectileActivationContext& activation = context.Activation;
    const ProjectileContact& contact = context.Contact;
    const Vec3 normal = DirectionOr(contact.Normal, Axis::Up);
    PoolingSystem::Pool(config.ExplosionEffectResource.Load(),
                        {.Position = contact.Point, .Rotation = FromToRotation(Axis::Up, normal)});

    int takenHealth = 0; // from whom it has hit directly
    const auto count = [&](GameEntityScope& entity, const EntityDamageResult& result, bool isDirectHit) {
        // Splash victims do not count, nor does the shooter himself, so that he cannot heal from
        // his own wounds.
        if (isDirectHit && activation.Owner.Get() != &entity) takenHealth += result.AppliedDamage;
    };
    const ImpactExecution impact =
        impacts.Execute({.Point = contact.Point,
                         .Normal = normal,
                         .Direction = DirectionOr(contact.Velocity, contact.Rotation * Axis::Forward),
                         .DirectHitCollider = contact.OtherCollider,
                         .Owner = activation.Owner,
                         .HitMask = shooting.HitMask,
                         .Settings = config.Damage,
                         .Damage = activation.DamageAllocation->Consume(GetMeteorMultiplier(config, context)),
                         .Policy = {config.DamageOwner, config.IgnoreDamageZones, &config.DistanceFalloff, count},
                         .Action = activation.ActionContext});
    StealLife(activation, takenHealth, config.LifeStealPercent);
    return {impact.AffectedEntities, impact.Completion};
}

} // namespace KV
