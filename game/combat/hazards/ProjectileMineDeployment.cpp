/*
 * Brings a mine from wherever it lands to standing upright on the ground. While it is landing,
 * physics moves the body until it rests or its time is up; then the body is made kinematic and a
 * planned arc carries it to its place. Once it stands, each step looks for ground below it and
 * lets it fall again when there is none. Whoever waits for completion is released after the first
 * hop, when no ground is found, or when the component is destroyed.
 */
#include "game/combat/hazards/ProjectileMineDeployment.h"

#include "engine/data/TypeOf.h"
#include "engine/physics/Physics.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <cmath>

namespace KV
{

void ProjectileMineDeployment::Mark(Marks<ProjectileMineDeployment>& marks)
{
    marks.Needs<RigidBody>();
    for (const auto member : {&ProjectileMineDeployment::maxSettleSeconds, &ProjectileMineDeployment::stoppedSpeed,
                              &ProjectileMineDeployment::hopHeight, &ProjectileMineDeployment::hopGravity,
                              &ProjectileMineDeployment::standHeight})
        marks[member].AtLeast(0);
}

void ProjectileMineDeployment::Tick(float deltaTime)
{
    // The ground may sink by this much before it counts as gone: with a stand height of 0.36 the
    // ray is 0.46 long.
    constexpr float slack = 0.1f;
    if (state == State::Hopping) return ContinueHop(deltaTime);
    if (state == State::Deployed)
    {
        // The ray begins inside the mine, so it doesn't see that.
        if (!Physics::Current().RayCast(Body().Position(), -hop.Up, standHeight + slack)) Fall();
        return;
    }
    // A body just let go may have no speed yet although it is about to fall, so the first step
    // doesn't count as rest.
    const bool isFirstStep = landedSeconds == 0;
    landedSeconds += deltaTime;
    const bool rests = !isFirstStep && Length(Body().Velocity()) <= stoppedSpeed;
    if (rests || landedSeconds >= maxSettleSeconds) TryHop();
}

std::optional<Hit> ProjectileMineDeployment::FindGround() const
{
    std::vector<Hit> hits;
    Physics::Current().RayCastAll(Body().Position() + Axis::Up * standHeight, -Axis::Up, Physics::Unlimited, {}, hits);
    const auto ground = std::ranges::find_if(hits, [this](const Hit& hit) { return hit.Body.Get() != &Body(); });
    return ground == hits.end() ? std::nullopt : std::optional(*ground);
}

/// One that lies on another mine waits until that stands.
void ProjectileMineDeployment::TryHop()
{
    const std::optional<Hit> ground = FindGround();
    if (!ground) return CompleteWait();
    const auto* other = ground->Body ? ground->Body->Get<ProjectileMineDeployment>() : nullptr;
    // Only the higher of two mines waits, so that they can't block each other. It stays in the
    // landing state and tries again in a later step.
    if (other && !other->IsDeployed() && other->Body().Position().y < Body().Position().y) return;
    SetFixed(true);
    PlanHop(*ground);
    state = State::Hopping;
    hopStarted.Raise();
}

/// The arc rises by the same height above the higher one of its ends, and comes down exactly on the ground.
void ProjectileMineDeployment::PlanHop(const Hit& ground)
{
    const Vec3 up = ground.Normal, target = ground.Point + up * standHeight;
    hop = {.Start = {Body().Position(), Body().Rotation()}, .Up = up};
    const float above = Dot(hop.Start.Position - target, up);
    // With height 0.4 and gravity 80, a start 0.26 below the target must rise 0.66: the speed is
    // sqrt(105.6), about 10.3, and the hop takes (10.3 + 8) / 80, about 0.23 seconds.
    hop.RiseSpeed = std::sqrt(2 * hopGravity * (hopHeight + std::max(0.f, -above)));
    hop.Duration = (hop.RiseSpeed + std::sqrt(2 * hopGravity * (hopHeight + std::max(0.f, above)))) / hopGravity;

    Vec3 ahead = ProjectOnPlane(hop.Start.Rotation * Axis::Forward, up);
    // A mine whose front points along the normal has no heading left in the plane, so its own up
    // side gives one.
    if (SquaredLength(ahead) < 1e-4f) ahead = ProjectOnPlane(hop.Start.Rotation * Axis::Up, up);
    hop.Target = {target, LookRotation(ahead, up)};
}

void ProjectileMineDeployment::ContinueHop(float deltaTime)
{
    hop.Elapsed = std::min(hop.Elapsed + deltaTime, hop.Duration);
    const float part = hop.Duration > 0 ? hop.Elapsed / hop.Duration : 1;
    const Vec3 along = ProjectOnPlane(hop.Target.Position - hop.Start.Position, hop.Up) * part;
    const float rise = hop.RiseSpeed * hop.Elapsed - hopGravity * hop.Elapsed * hop.Elapsed / 2;
    Body().MoveTo(hop.Start.Position + along + hop.Up * rise, Slerp(hop.Start.Rotation, hop.Target.Rotation, part));
    if (part < 1) return;
    state = State::Deployed;
    deployed.Raise();
    CompleteWait();
}

void ProjectileMineDeployment::Fall()
{
    SetFixed(false);
    landedSeconds = 0;
    state = State::Landing;
}

void ProjectileMineDeployment::SetFixed(bool value)
{
    BodySettings settings = Body().Settings();
    settings.ExcludeLayers = value ? passThroughLayers : LayerMask::None();
    Body().SetSettings(settings);
    Body().SetKinematic(value);
}

} // namespace KV
