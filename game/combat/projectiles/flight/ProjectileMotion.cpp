/*
 * Moves a projectile's centre step by step, in two ways. On the arc, Advance reads place and
 * velocity from it at the scaled time and adds the modifiers' offset. Once the pipeline steers or
 * Redirect is called, it integrates its own velocity and doesn't return to the arc. Begin takes
 * the last pathOffset off the centre, and Advance adds the new one.
 */
#include "game/combat/projectiles/flight/ProjectileMotion.h"

namespace KV
{

namespace
{

float TimeScale(float arcSpeed, float speed)
{
    return arcSpeed > 1e-4f ? speed / arcSpeed : 1;
}

} // namespace

ProjectileMotion::ProjectileMotion(const BallisticTrajectory& spine, float speed)
    : spine(spine), timeScale(TimeScale(Length(spine.InitialVelocity), speed)),
      velocity(spine.InitialVelocity * timeScale)
{}

ProjectileMotionStep ProjectileMotion::Begin(Vec3 center, float deltaTime, float elapsedTime) const
{
    return {center - pathOffset, spine.Gravity, deltaTime, elapsedTime};
}

Vec3 ProjectileMotion::Advance(const ProjectileMotionStep& step, ProjectileFlightPipeline& pipeline)
{
    const float dt = step.DeltaTime;
    flightTime += dt;
    const float arcTime = static_cast<float>(flightTime * timeScale);
    const Vec3 offset = pipeline.NextOffset(spine, arcTime, dt * timeScale);
    const Vec3 drift = (offset - arcOffset) / dt;

    Vec3 place;
    if (pipeline.IsSteering()) isOnArc = false;
    if (isOnArc)
    {
        place = spine.GetPosition(arcTime) + offset;
        velocity = spine.GetVelocity(arcTime) * timeScale + drift;
    }
    else
    {
        const Vec3 steered = pipeline.UpdateVelocity(velocity, step);
        // Time that runs faster scales speed once but gravity twice: an arc aimed at 20 and flown
        // at 40 needs four times the gravity to keep its shape.
        const Vec3 acceleration = spine.Gravity * (timeScale * timeScale) + (drift - arcDrift) / dt;
        place = step.Position + (steered + acceleration * (dt / 2)) * dt;
        velocity = steered + acceleration * dt;
    }
    arcOffset = offset;
    arcDrift = drift;
    pathOffset = pipeline.GetPathOffset(velocity, step);
    return place + pathOffset;
}

void ProjectileMotion::Redirect(Vec3 newVelocity)
{
    isOnArc = false;
    velocity = newVelocity;
}

void ProjectileMotion::Restart(Vec3 newVelocity)
{
    Redirect(newVelocity);
    // The new place has no offset in it, so the next Begin mustn't take one off.
    pathOffset = {};
}

} // namespace KV
