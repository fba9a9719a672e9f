#pragma once

#include "engine/core/Vector.h"
#include "game/combat/ledger/CombatActionContext.h"

namespace Engine
{
class RigidBody;
class Transform;
} // namespace Engine

namespace KV
{

class CombatMotionAttribution;

/// An entity that impacts can push.
class IEntityImpactReceiver
{
public:
    virtual ~IEntityImpactReceiver() = default;

    /// Gives the change of velocity. Without `useRadialForce` the entity is pushed straight back.
    virtual Vec3 ApplyImpact(Vec3 point, Vec3 normal, float force, bool useRadialForce,
                             const CombatActionContext& context) = 0;
};

class VehicleImpactReceiver : public Living, public IEntityImpactReceiver
{
public:
    VehicleImpactReceiver(RigidBody& body, CombatMotionAttribution& attribution);

    Vec3 ApplyImpact(Vec3 point, Vec3 normal, float force, bool useRadialForce,
                     const CombatActionContext& context) override;

    /// Backwards along the ground, and the weaker the steeper the vehicle stands.
    static Vec3 GetProjectileForceDirection(const Transform& entity);

    /// Away from the point. Right at it the surface's normal counts, and without one it is up.
    static Vec3 GetRadialForceDirection(Vec3 point, Vec3 normal, Vec3 target);

private:
    RigidBody& body;
    CombatMotionAttribution& attribution;
};

} // namespace KV
