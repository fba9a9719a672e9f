#pragma once

#include "game/combat/projectiles/IProjectileRuntime.h"

namespace KV
{

/// A fixed step of a computed flight, as modifiers see it.
struct ProjectileMotionStep
{
    Vec3 Position; // of the centre before the step, without what GetPathOffset added
    Vec3 Gravity;  // of the aimed arc
    float DeltaTime = 0;
    float ElapsedTime = 0; // since the launch
};

/// How a projectile is turned against its way.
struct ProjectileRotationModification
{
    Quaternion LocalRotation;
    Vec3 LocalAngularVelocity; // radians per second
};

/// Bends, steers or turns one projectile while its flight is computed. Each kind overrides what it needs.
class IProjectileFlightModifier
{
public:
    virtual ~IProjectileFlightModifier() = default;

    /// Once, before the launch.
    virtual void Initialize(const ProjectileBehaviorContext&) {}

    /// Before each step. It may end the flight.
    virtual void Observe(Vec3 /*velocity*/, const ProjectileMotionStep&) {}

    /// How far the projectile lies from its arc at this moment of the arc.
    virtual Vec3 NextOffset(const BallisticTrajectory& /*spine*/, float /*time*/, float /*deltaTime*/) { return {}; }

    /// While one steers, the projectile leaves its arc for good and goes by its own velocity.
    virtual bool IsSteering() const { return false; }

    /// Who steers first: the lowest one.
    virtual int Priority() const { return 0; }

    /// Degrees per second. All who steer share the turn that the slowest of them allows.
    virtual float MaxTurnRate() const { return 0; }

    /// The new velocity, turned by no more than the given degrees.
    virtual Vec3 UpdateVelocity(Vec3 velocity, const ProjectileMotionStep&, float /*availableTurn*/)
    {
        return velocity;
    }

    /// Shakes the projectile without changing its way: nothing of it lasts into the next step.
    virtual Vec3 GetPathOffset(Vec3 /*velocity*/, const ProjectileMotionStep&) { return {}; }

    virtual ProjectileRotationModification GetRotation(float /*flightTime*/) const { return {}; }

    /// The shooter's finger has moved.
    virtual void ApplyAimDelta(Vec2) {}
};

} // namespace KV
