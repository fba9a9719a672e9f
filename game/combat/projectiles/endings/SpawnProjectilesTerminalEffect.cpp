/*
 * Bursts a projectile into several physical ones that share its damage. The processor reserves the
 * shares first, then looks for ground near the burst, and uses what it finds to lift the starting
 * point and to keep the children from flying into the surface. Each share then gets its own random
 * direction, speed and spin and is launched through the parent's spawner. The configuration's
 * check keeps the numbers within the ranges that this relies on.
 */
#include "game/combat/projectiles/endings/SpawnProjectilesTerminalEffect.h"

#include "engine/physics/Physics.h"
#include "engine/scene/SceneObject.h"
#include "game/combat/projectiles/ProjectileCheck.h"
#include "game/combat/projectiles/damage/ProjectileDamageAllocation.h"
#include "game/combat/shots/ProjectileDescendantSpawner.h"
#include "game/combat/wind/Horizon.h"

namespace KV
{

namespace
{

/// The nearest ground below the place or its close surroundings that stops these projectiles.
std::optional<Hit> FindSurface(Vec3 place, Vec3 up, const SpawnProjectilesTerminalEffectConfig& config)
{
    // Rays begin slightly above the place, so that a burst right on the surface still finds it.
    // Their length grows by the same lift: a check distance of 1 gives rays of 1.1, which still
    // end 1 below the place.
    constexpr float lift = 0.1f;
    if (config.SurfaceCheckDistance <= 0) return {};
    const Physics& physics = Physics::Current();
    // The layer of the children's own resource decides which surfaces count, not that of the
    // projectile that bursts.
    const int layer = config.Projectile->ProjectileResource.Load()->Object().Layer();
    // Crossing up with a nearly parallel axis would leave no usable side, hence the other axis
    // when up is almost vertical.
    const Vec3 side = NormalizeOrZero(Cross(up, std::abs(up.y) > 0.99f ? Axis::Forward : Axis::Up));
    const Vec3 across = Cross(side, up);

    std::optional<Hit> nearest;
    // One ray goes down from the middle and four from the rim of the spawn circle, so an edge
    // beside the burst is noticed too.
    for (const Vec3 way : {Vec3(), side, -side, across, -across})
    {
        const Vec3 from = place + way * config.SpawnRadius + up * lift;
        const auto hit =
            physics.RayCast(from, -up, config.SurfaceCheckDistance + lift, {.Layers = physics.LayersMet(layer)});
        if (hit && (!nearest || hit->Distance < nearest->Distance)) nearest = hit;
    }
    return nearest;
}

Quaternion FaceAlong(Vec3 velocity, Vec3 direction, Vec3 up)
{
    // A child that hardly moves has no heading of its own and faces away from the middle instead.
    const Vec3 facing = SquaredLength(velocity) > 1e-4f ? NormalizeOrZero(velocity) : direction;
    // Looking along the up vector leaves the roll undefined, so another reference takes over
    // there.
    return LookRotation(facing, std::abs(Dot(facing, up)) > 0.999f ? Axis::Right : up);
}

Vec3 DrawSpin(const RangeValue& degreesPerSecond)
{
    if (degreesPerSecond.Max() <= 0) return {};
    const Vec3 axis = Random::Current().OnUnitSphere();
    return axis * ToRadians(degreesPerSecond.GetRandom());
}

} // namespace

ProjectileTerminalResult
SpawnProjectilesTerminalEffectProcessor::ProcessTyped(const SpawnProjectilesTerminalEffectConfig& config,
                                                      const ProjectileTerminalContext& context)
{
    const ProjectileActivationContext& parent = context.Activation;
    // Equal weights make equal shares. A negative count becomes 0, as it would otherwise turn into
    // an enormous vector size.
    const auto shares = parent.DamageAllocation->ReserveShares(std::vector<double>(std::max(config.Count, 0), 1));

    const Vec3 up = UpAgainst(Physics::Current().Gravity());
    Vec3 middle = context.Contact.Point, inherited = context.Contact.Velocity * config.InheritVelocity;
    const std::optional<Hit> ground = FindSurface(middle, up, config);
    if (ground)
    {
        // Takes away only the part that goes into the ground: falling at 10 onto level ground
        // leaves 0, while sliding along it or rising stays untouched.
        inherited -= ground->Normal * std::min(0.f, Dot(inherited, ground->Normal));
        const float height = Dot(middle - ground->Point, ground->Normal);
        // At a height of 0.1 and a clearance of 0.35 the middle moves up by 0.25; one that is high
        // enough stays.
        middle += ground->Normal * std::max(0.f, config.SurfaceClearance - height);
    }

    for (const auto& share : shares)
    {
        Vec3 direction = Random::Current().OnUnitSphere();
        // Mirrors a direction that points into the ground, so the children spread over the upper
        // half without losing length.
        if (ground) direction -= ground->Normal * (2 * std::min(0.f, Dot(direction, ground->Normal)));
        const Vec3 velocity = inherited + direction * config.Speed.GetRandom();
        const Vec3 spin = DrawSpin(config.AngularSpeed);
        parent.DescendantSpawner->LaunchPhysical(parent, config.Projectile,
                                                 {.Position = middle + direction * config.SpawnRadius,
                                                  .Rotation = FaceAlong(velocity, direction, up),
                                                  .LinearVelocity = velocity,
                                                  .AngularVelocity = spin},
                                                 share, false);
    }
    return {};
}

void SpawnProjectilesTerminalEffectConfig::Check(ProjectileCheck& check) const
{
    constexpr float largest = std::numeric_limits<float>::max();
    check.Count("Count", Count);
    check.AtLeast("SpawnRadius", SpawnRadius, 0);
    check.Within("Speed", Speed, 0, largest);
    check.Within("AngularSpeed", AngularSpeed, 0, largest);
    check.AtLeast("SurfaceCheckDistance", SurfaceCheckDistance, 0);
    check.AtLeast("SurfaceClearance", SurfaceClearance, 0);
    check.Within("InheritVelocity", InheritVelocity, 0, 1);
    check.Child("Projectile", Projectile);
}

} // namespace KV
