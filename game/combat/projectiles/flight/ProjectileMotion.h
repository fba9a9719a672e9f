#pragma once

#include "game/combat/projectiles/flight/ProjectileFlightPipeline.h"

namespace KV
{

/// The computed way of a projectile: along the aimed arc, displaced by its modifiers, until something steers it. From
/// then on it goes by its own velocity under the arc's gravity.
class ProjectileMotion
{
public:
    /// `speed` is the one at launch, whatever the arc was aimed with; the arc's own for one without any.
    ProjectileMotion(const BallisticTrajectory& spine, float speed);

    const BallisticTrajectory& Spine() const { return spine; }

    Vec3 Velocity() const { return velocity; }

    /// Seconds that were computed.
    float FlightTime() const { return static_cast<float>(flightTime); }

    /// What the next step begins with, for a projectile whose centre is there.
    ProjectileMotionStep Begin(Vec3 center, float deltaTime, float elapsedTime) const;

    /// Where the centre goes in this step.
    Vec3 Advance(const ProjectileMotionStep& step, ProjectileFlightPipeline& pipeline);

    /// Leaves the arc with this velocity.
    void Redirect(Vec3 newVelocity);

    /// The same, from another place.
    void Restart(Vec3 newVelocity);

    /// It moves by itself for the time being.
    void Follow(Vec3 freeVelocity) { velocity = freeVelocity; }

private:
    const BallisticTrajectory spine;
    const float timeScale; // of the arc's time
    double flightTime = 0;
    bool isOnArc = true;
    Vec3 velocity;
    Vec3 arcOffset, arcDrift; // the modifiers' displacement, and how fast it changes
    Vec3 pathOffset;
};

} // namespace KV
