#pragma once

#include "engine/async/Cancellation.h"
#include "game/combat/projectiles/ProjectileLaunchContext.h"

namespace Engine
{
class Collider;
}

namespace KV
{

/// One contact of a projectile with something.
struct ProjectileContact
{
    Vec3 Position; // the projectile's centre
    Vec3 Point;    // on the other body
    Quaternion Rotation;
    Vec3 Velocity, AngularVelocity; // radians per second
    Vec3 Normal;                    // of the surface
    Vec3 Direction;                 // of travel; zero when it stands still
    Ref<Collider> OtherCollider;    // none when it ends where it is
};

/// How a projectile goes over from its computed arc to free motion.
struct ProjectilePhysicalStart
{
    Vec3 Position;
    Quaternion Rotation;
    Vec3 LinearVelocity, AngularVelocity;
    Vec3 InitialContactNormal; // zero when there was no contact
};

/// A projectile in flight, as its behaviours see it. Everything is bound to one flight: what comes too late, or at the
/// wrong moment, changes nothing and gives false.
class IProjectileRuntime
{
public:
    virtual ~IProjectileRuntime() = default;

    virtual Token CancellationToken() const = 0;
    virtual const ProjectileActivationContext& Activation() const = 0;
    virtual Vec3 Position() const = 0;
    virtual Vec3 Velocity() const = 0;
    virtual void NotifyHomingStarted() = 0;
    virtual bool TryContinueAnalyticContact(const ProjectileContact& contact) = 0;
    virtual bool TryEnterPhysicalFlight(const ProjectilePhysicalStart& start) = 0;
    virtual bool TryCommitTerminal() = 0;
    virtual bool TryTriggerContactTerminal(const ProjectileContact& contact) = 0;
    virtual bool TryTriggerCurrentPoseTerminal() = 0;
    virtual bool TryRedirect(Vec3 velocity) = 0;
    virtual bool TryResumeFlight(Vec3 position, Vec3 velocity) = 0;
    virtual void FinishWithoutTerminal() = 0;
};

class ProjectileFlightPipeline;

/// What behaviours get when they are made.
struct ProjectileBehaviorContext
{
    IProjectileRuntime& Runtime;
    ProjectileFlightPipeline& FlightPipeline;
};

} // namespace KV
