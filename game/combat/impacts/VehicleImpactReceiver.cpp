/*
 * Turns an impact into a change of velocity for a vehicle's body, either away from the point or
 * backwards from where the vehicle faces, and hands the same vector to the attribution and the
 * caller.
 */
#include "game/combat/impacts/VehicleImpactReceiver.h"

#include "engine/physics/RigidBody.h"
#include "engine/scene/Transform.h"
#include "game/combat/impacts/CombatMotionAttribution.h"

#include <limits>

namespace KV
{

namespace
{

bool HasLength(Vec3 v)
{
    return SquaredLength(v) > std::numeric_limits<float>::denorm_min();
}

} // namespace

VehicleImpactReceiver::VehicleImpactReceiver(RigidBody& body, CombatMotionAttribution& attribution)
    : body(body), attribution(attribution)
{}

Vec3 VehicleImpactReceiver::ApplyImpact(Vec3 point, Vec3 normal, float force, bool useRadialForce,
                                        const CombatActionContext& context)
{
    // The centre of mass is local to the body, so it is turned and shifted into the world first.
    const Vec3 center = body.Position() + body.Rotation() * body.CenterOfMass();
    const Vec3 direction = useRadialForce ? GetRadialForceDirection(point, normal, center)
                                          : GetProjectileForceDirection(body.GetTransform());
    const Vec3 impulse = direction * force;
    body.AddForce(impulse, ForceMode::VelocityChange);
    attribution.RecordImpulse(context, impulse);
    return impulse;
}

Vec3 VehicleImpactReceiver::GetProjectileForceDirection(const Transform& entity)
{
    constexpr float tiltExponent = 3;
    const Vec3 backwards = ProjectOnPlane(-entity.Forward(), Axis::Up);
    // The projection is as long as the cosine of the pitch: at 60 degrees 0.5 becomes a factor of
    // 0.125, and a vehicle standing on end gets no push.
    return NormalizeOrZero(backwards) * std::pow(Length(backwards), tiltExponent);
}

Vec3 VehicleImpactReceiver::GetRadialForceDirection(Vec3 point, Vec3 normal, Vec3 target)
{
    if (HasLength(target - point)) return NormalizeOrZero(target - point);
    return HasLength(normal) ? NormalizeOrZero(normal) : Axis::Up;
}

} // namespace KV
