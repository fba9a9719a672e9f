/*
 * Moves a flight on by one fixed step and deals with what it meets. Guided, it takes the input,
 * computes where the step ends, sweeps the way there and handles the hits from near to far. Free,
 * physics has moved the body already, so the step looks back over the way from the last center. In
 * both the proximity sensor is asked about each stretch before its end is handled, and the state
 * is checked after calls that may end the flight.
 */
#include "engine/core/Clock.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Contact.h"
#include "game/combat/entities/GameEntityScope.h"
#include "game/combat/hazards/InteractiveObject.h"
#include "game/combat/ledger/CombatDamageBatch.h"
#include "game/combat/ledger/CombatOutcomes.h"
#include "game/combat/level/LevelBounds.h"
#include "game/combat/projectiles/ProjectileConfig.h"
#include "game/combat/projectiles/ProjectileController.h"
#include "game/combat/projectiles/flight/ProjectileBody.h"
#include "game/combat/projectiles/flight/ProjectileFlight.h"
#include "game/combat/projectiles/flight/ProjectileProximitySensor.h"

/// What a flight does in each fixed step.
namespace KV
{

void ProjectileFlight::Step()
{
    if (!IsFlying()) return;
    const double deltaTime = Clock::Current().FixedDelta();
    // Summed as a double, so that many small steps don't add up a rounding error. It is made a
    // float only when read.
    elapsedTime += deltaTime;
    const float longest = Config().MaxFlightDuration;
    Guard([&] {
        // A limit of 0 or less means none. This comes before any movement, so the last step isn't
        // flown.
        if (longest > 0 && ElapsedTime() >= longest)
            TryDeactivate(ProjectileDeactivationReason::Lifetime);
        else if (state == ProjectileFlightState::AnalyticFlight)
            StepGuided(static_cast<float>(deltaTime));
        else
            StepFree(Body().GetPose(), Body().Velocity(), Body().AngularVelocity());
    });
}

// ---- Guided

void ProjectileFlight::StepGuided(float deltaTime)
{
    if (!TakeInput()) return;
    const ProjectileMotionStep step = motion.Begin(center, deltaTime, ElapsedTime());
    pipeline.Observe(motion.Velocity(), step);
    if (!IsIn(ProjectileFlightState::AnalyticFlight)) return;

    const Vec3 end = motion.Advance(step, pipeline), way = end - center;
    // Taken from the way really gone, with all offsets in it, so it can differ from the motion's
    // own velocity. A way of 0.3 in 0.02 seconds gives 15.
    velocity = way / deltaTime;
    const std::optional<float> exit = services->Bounds.TryGetExitDistance(center, end);
    if (SquaredLength(way) >= 1e-10f)
    {
        // The old up direction is passed on, so the projectile doesn't suddenly roll as its way
        // bends. A way too short to have a direction leaves the heading as it was.
        heading = LookRotation(way, heading * Axis::Up);
        Turn();
        FlyAlong(way, exit);
        return;
    }
    Turn();
    // It stays in place, but the body still has to take on the new rotation.
    GoTo(center);
    if (exit) TryDeactivate(ProjectileDeactivationReason::LevelBounds);
}

/// False when one of the taps has ended the flight.
bool ProjectileFlight::TakeInput()
{
    if (!input) return true;
    const ProjectileInputState given = input->State();
    // Each tap since the last step acts on its own: from 3 to 5 the action runs twice. The count
    // goes up first, so a tap whose action changes the flight isn't taken again.
    while (taken.PrimaryActionSequence != given.PrimaryActionSequence)
    {
        taken.PrimaryActionSequence++;
        if (primaryAction) primaryAction->Execute();
        if (!IsIn(ProjectileFlightState::AnalyticFlight)) return false;
    }
    pipeline.ApplyAimDelta(given.AccumulatedAimDelta - taken.AccumulatedAimDelta);
    taken.AccumulatedAimDelta = given.AccumulatedAimDelta;
    return true;
}

void ProjectileFlight::Turn()
{
    const ProjectileFlightPipeline::RotationState turned = pipeline.GetRotation(heading, motion.FlightTime());
    rotation = turned.Rotation;
    angularVelocity = turned.AngularVelocity;
}

void ProjectileFlight::GoTo(Vec3 position)
{
    center = position;
    peakHeight = std::max(peakHeight, position.y);
    Body().MoveTo({center, rotation});
}

/// Goes on from each hit to the next until something stops the projectile.
void ProjectileFlight::FlyAlong(Vec3 way, std::optional<float> exit)
{
    // The start is kept, because GoTo moves center at each hit while the hits' distances count
    // from here.
    const Vec3 start = center, direction = NormalizeOrZero(way);
    // What lies beyond the edge of the level can't be hit. With a step of 2 and an exit at 1.2, a
    // hit at 1.5 is ignored.
    const float length = Length(way), limit = std::min(exit.value_or(length), length);
    for (const Hit& hit : Body().Sweep(direction, length))
    {
        if (!IsTarget(hit.Collider)) continue;
        if (hit.Distance > limit) break;
        // The sensor searches from the last center to this hit, so a fuse on the way there goes
        // off before the contact.
        if (GoesOffBefore(start + direction * hit.Distance)) return;
        contactDistance = hit.Distance;
        GoTo(start + direction * hit.Distance);
        const ProjectileContact contact{center,          hit.Point,  rotation,  velocity,
                                        angularVelocity, hit.Normal, direction, hit.Collider};
        // What stops the projectile goes to its behaviour, and the rest of this step's way is
        // dropped.
        if (!PassesThrough(contact)) return HandOver(contact, &IProjectileContactBehavior::HandleAnalyticContact);
        if (!IsIn(ProjectileFlightState::AnalyticFlight)) return;
    }

    if (GoesOffBefore(start + direction * limit)) return;
    if (exit)
    {
        GoTo(start + direction * limit);
        TryDeactivate(ProjectileDeactivationReason::LevelBounds);
        return;
    }
    // Nothing stopped it over the whole step, so an earlier touch is over. Its listeners may end
    // the flight, hence the check before it moves on.
    EndObstacleContact();
    if (IsIn(ProjectileFlightState::AnalyticFlight)) GoTo(start + way);
}

bool ProjectileFlight::GoesOffBefore(Vec3 position)
{
    const std::optional<Vec3> place = ProjectileProximitySensor::Find(activation, ElapsedTime(), center, position);
    if (!place) return false;
    // The body goes there first, since a guided projectile explodes at center.
    GoTo(*place);
    TryTriggerCurrentPoseTerminal();
    return true;
}

bool ProjectileFlight::IsTarget(const Ref<Collider>& collider) const
{
    if (!collider || !collider->IsActive()) return false;
    const auto* entity = collider->Object().GetInParents<GameEntityScope>(Inactive::Include);
    // The shooter's own colliders don't count, while things that belong to no entity do.
    return !entity || activation.Owner != Ref(*entity);
}

// ---- Free

void ProjectileFlight::StepFree(const Pose& pose, Vec3 newVelocity, Vec3 newAngularVelocity)
{
    // Needs the old center, so it comes before the fields below are changed.
    if (!PierceUpTo(pose.Position, newVelocity)) return;
    const Vec3 start = center, way = pose.Position - start;
    Vec3 end = pose.Position;
    std::optional<float> exit;
    // One that is bound to go off isn't lost at the edge of the level.
    if (!isCommitted) exit = services->Bounds.TryGetExitDistance(start, end);
    // The way is cut at the edge before the sensor looks along it, so a fuse beyond the edge isn't
    // found, and one before it wins over the exit.
    if (exit) end = start + NormalizeOrZero(way) * std::min(*exit, Length(way));
    const std::optional<Vec3> fused = ProjectileProximitySensor::Find(activation, ElapsedTime(), start, end);

    center = fused.value_or(end);
    velocity = newVelocity;
    angularVelocity = newAngularVelocity;
    motion.Follow(newVelocity);
    peakHeight = std::max(peakHeight, center.y);
    if (!fused && !exit) return;
    // Physics has carried the body further, and the explosion reads its place from the body. Back
    // at center there is also no way left to pierce.
    Body().SetPosition(center);
    if (fused)
        TryTriggerCurrentPoseTerminal();
    else
        TryDeactivate(ProjectileDeactivationReason::LevelBounds);
}

/// What the free body has crossed since the last step. False when that has ended the flight.
bool ProjectileFlight::PierceUpTo(Vec3 position, Vec3 newVelocity)
{
    for (const ProjectileContact& contact : passThrough.FindPassed(Body(), center, position - center, newVelocity))
    {
        // The answer doesn't matter here: the body is past the thing already, and only the effects
        // of the passing are still to come.
        PassesThrough(contact);
        if (!IsIn(ProjectileFlightState::PhysicalFlight)) return false;
    }
    return true;
}

void ProjectileFlight::KeepTouching(const Contact& touch)
{
    // Kept for a fuse that goes off later, with no touch of its own to give a normal.
    if (IsIn(ProjectileFlightState::PhysicalFlight) && !touch.Points.empty())
        contactNormal = touch.Points.front().Normal;
}

void ProjectileFlight::Touch(const Contact& touch)
{
    KeepTouching(touch);
    if (!IsIn(ProjectileFlightState::PhysicalFlight) || touch.Points.empty()) return;
    Guard([&] {
        const Pose pose = Body().GetPose();
        // First the way up to the touch is dealt with, as in a step. A fuse or the edge of the
        // level may end the flight before the touch counts.
        StepFree(pose, touch.Velocity, touch.AngularVelocity);
        if (!IsIn(ProjectileFlightState::PhysicalFlight)) return;

        const bool isMoving = SquaredLength(velocity) > 1e-10f;
        const ProjectileContact contact{.Position = pose.Position,
                                        .Point = touch.Points.front().Point,
                                        .Rotation = pose.Rotation,
                                        .Velocity = velocity,
                                        .AngularVelocity = angularVelocity,
                                        .Normal = contactNormal,
                                        .Direction = isMoving ? NormalizeOrZero(velocity) : -contactNormal,
                                        .OtherCollider = touch.Other};
        if (!PassesThrough(contact)) HandOver(contact, &IProjectileContactBehavior::HandlePhysicalContact);
    });
}

// ---- Contacts

bool ProjectileFlight::PassesThrough(const ProjectileContact& contact)
{
    // Recorded for the first interactive object only, and before it is known whether the
    // projectile passes through or is stopped.
    if (!hasHitInteractiveObject && contact.OtherCollider)
        if (const auto* object = contact.OtherCollider->Object().GetInParents<InteractiveObject>(Inactive::Include))
        {
            hasHitInteractiveObject = true;
            activation.ActionContext.TryRecord(
                InteractiveObjectHitOutcome{.Context = activation.ActionContext,
                                            .TargetInstanceId = object->InstanceId(),
                                            .OccurredAt = static_cast<float>(Clock::Current().UnscaledNow())});
        }
    return passThrough.TryPass(contact);
}

void ProjectileFlight::HandOver(const ProjectileContact& contact,
                                void (IProjectileContactBehavior::*handle)(const ProjectileContact&))
{
    // The lease is held until the handler returns or throws.
    const CombatDamageBatch::Lease open = services->DamageBatch.Begin(); // nobody judges the battle before its end
    ((*contactBehavior).*handle)(contact);
}

} // namespace KV
