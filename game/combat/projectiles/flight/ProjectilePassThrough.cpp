/*
 * Decides which armour a piercing projectile goes through, and deals the damage for it. TryPass
 * handles one contact and remembers the zone, those affected and the task of its impact;
 * DrainAsync and Merge later hand these on to the end of the flight. For a body moved by physics,
 * Open makes its colliders ignore the armour. As ignored pairs no longer collide, FindPassed
 * sweeps the way to find the contacts. Close gives the collisions back.
 */
#include "game/combat/projectiles/flight/ProjectilePassThrough.h"

#include "engine/async/Combine.h"
#include "engine/core/Log.h"
#include "engine/physics/Collider.h"
#include "game/combat/entities/EntityDamageZoneTracker.h"
#include "game/combat/entities/GameEntityScope.h"
#include "game/combat/impacts/ImpactEffectExecutor.h"
#include "game/combat/projectiles/ProjectileConfig.h"
#include "game/combat/projectiles/damage/ProjectileDamageAllocation.h"
#include "game/combat/projectiles/flight/ProjectileBody.h"
#include "game/common/pooling/PoolingSystem.h"

#include <algorithm>

namespace KV
{

namespace
{

bool LetsThrough(const Ref<EntityDamageZone>& zone)
{
    // Asked anew each time, because a zone can be switched off or detached during the flight.
    return zone && zone->IsActive() && !zone->IsDetached() && zone->TryGetPassThrough();
}

} // namespace

// The activation and the impacts are kept by reference, so both have to outlive this object.
ProjectilePassThrough::ProjectilePassThrough(const ProjectileActivationContext& activation,
                                             ImpactEffectExecutor& impacts, Token token)
    : activation(activation), impacts(impacts), token(std::move(token))
{}

/// Null when it has to stop there.
EntityDamageZone* ProjectilePassThrough::FindZone(const Ref<Collider>& collider) const
{
    if (!activation.ProjectileConfig->PiercesArmor || !collider) return nullptr;
    auto* zone = collider->Get<EntityDamageZone>();
    if (!LetsThrough(zone)) return nullptr;
    // The shooter's own armour doesn't let its projectile through.
    return activation.Owner == Ref<GameEntityScope>(collider->Object().GetInParents<GameEntityScope>()) ? nullptr
                                                                                                        : zone;
}

bool ProjectilePassThrough::TryPass(const ProjectileContact& contact)
{
    EntityDamageZone* zone = FindZone(contact.OtherCollider);
    if (!zone) return false;
    // A known zone lets it pass without a second impact, and so does any zone that qualifies once
    // the token is cancelled.
    if (std::ranges::find(pierced, Ref(*zone)) != pierced.end() || token.IsCancelled()) return true;
    // Noted before the impact runs, so that another contact with the zone in the meantime deals
    // nothing.
    pierced.emplace_back(*zone);

    const EntityDamageZonePassThroughConfig& armour = *zone->TryGetPassThrough();
    // Copied before the impact, which may end the battle; the zone's config isn't read after it.
    const Template<PoolableParticles> effect = armour.ContactEffect;
    // A contact without a normal takes the up axis, since the effect is turned towards it.
    const Vec3 normal = contact.Normal == Vec3() ? Axis::Up : NormalizeOrZero(contact.Normal);
    ImpactExecution impact = impacts.ExecuteDirectContact(
        {.Point = contact.Point,
         .Normal = normal,
         .Collider = contact.OtherCollider,
         .Owner = activation.Owner,
         .Damage = activation.DamageAllocation->Reserve(armour.DamageShare)->Consume(1),
         .Action = activation.ActionContext,
         .Voxels = {.Shape = Cindrel::DamageShape::Sphere(contact.Point, armour.VoxelRadius),
                    .Impact = {contact.Point, normal, contact.Direction, 0}}},
        token);
    for (const Ref<GameEntityScope>& entity : impact.AffectedEntities)
        if (!Contains(affected, entity)) affected.push_back(entity);
    holes.push_back(std::move(impact.Completion));
    LogErrors([&] {
        PoolingSystem::Pool(effect, {.Position = contact.Point, .Rotation = FromToRotation(Axis::Up, normal)});
    });
    return true;
}

void ProjectilePassThrough::Open(ProjectileBody& body)
{
    Close();
    if (!activation.ProjectileConfig->PiercesArmor || !activation.Targets) return;
    for (const Ref<GameEntityScope>& target : *activation.Targets)
    {
        const auto* zones = target == activation.Owner ? nullptr : TryResolve<EntityDamageZoneTracker>(target);
        if (!zones) continue;
        for (const Ref<EntityDamageZone>& zone : zones->Zones())
        {
            // Zones that are inactive now get their gates too, which stay shut until FindPassed
            // sees a change.
            if (!zone || !zone->TryGetPassThrough()) continue;
            for (const Ref<Collider>& armour : zone->Colliders())
                for (const Ref<Collider>& projectile : body.Colliders())
                    if (armour && projectile && !Physics::Current().IsIgnored(*projectile, *armour))
                        gates.push_back({projectile, armour, zone});
        }
    }
    for (Gate& gate : gates)
        gate.Set(LetsThrough(gate.Zone));
}

void ProjectilePassThrough::Gate::Set(bool open)
{
    // Physics is only told of changes. Either collider may be gone by now, and then there is
    // nothing left to set.
    if (IsOpen == open || !Projectile || !Armour) return;
    IsOpen = open;
    Physics::Current().Ignore(*Projectile, *Armour, open);
}

const std::vector<ProjectileContact>& ProjectilePassThrough::FindPassed(const ProjectileBody& body, Vec3 from, Vec3 way,
                                                                        Vec3 velocity)
{
    passed.clear();
    if (gates.empty()) return passed;
    // Brought up to date in each call: armour that has stopped letting things through becomes
    // solid again for the body.
    for (Gate& gate : gates)
        gate.Set(LetsThrough(gate.Zone));
    const Pose pose = body.GetPose();
    const Vec3 direction = NormalizeOrZero(way);
    Physics::Current().SphereCastAll(from, body.Radius(), direction, Length(way), {}, hits);
    for (const Hit& hit : hits)
        if (std::ranges::find(gates, hit.Collider, &Gate::Armour) != gates.end())
            passed.push_back({.Position = from + direction * hit.Distance,
                              .Point = hit.Point,
                              .Rotation = pose.Rotation,
                              .Velocity = velocity,
                              .Normal = hit.Normal,
                              .Direction = direction,
                              .OtherCollider = hit.Collider});
    return passed;
}

void ProjectilePassThrough::Close()
{
    // The gates are the only record of what was ignored, so they are shut before they are dropped.
    for (Gate& gate : gates)
        gate.Set(false);
    gates.clear();
}

Task<> ProjectilePassThrough::DrainAsync() const
{
    return holes.empty() ? Task<>() : WhenAll(holes);
}

ProjectileResolution ProjectilePassThrough::Merge(ProjectileResolution resolution) const
{
    // Those pierced come first, and nobody twice: A and B pierced, then B and C hit at the end,
    // give A, B, C.
    std::vector<Ref<GameEntityScope>> all = affected;
    for (const Ref<GameEntityScope>& entity : resolution.AffectedEntities)
        if (!Contains(all, entity)) all.push_back(entity);
    resolution.AffectedEntities = std::move(all);
    return resolution;
}

} // namespace KV
