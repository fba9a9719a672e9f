/*
 * Simulates one wheel by sweeping a ball downwards and pushing the vehicle's body where it
 * touches. Each fixed step finds the ground, derives velocities and compression from the hit,
 * applies spring, grip and hold, and then works out the slip, so each part relies on the one
 * before. The wished speed is used up at the end of the step and has to be given again. Each frame
 * then moves the visible parts by the results.
 */
#include "game/battle/drive/RaycastWheel.h"

#include "engine/core/Clock.h"
#include "engine/physics/Collider.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace KV
{

void RaycastWheel::Mark(Marks<RaycastWheel>& marks)
{
    marks[&RaycastWheel::radius].AtLeast(0.01);
    marks[&RaycastWheel::restDistance].AtLeast(0);
}

void RaycastWheel::OnCreated()
{
    if (!carRigidbody) carRigidbody = Ref<RigidBody>(Object().GetInParents<RigidBody>(Inactive::Include));
    bodyRoot = Ref<Transform>(GetTransform().Parent());
}

void RaycastWheel::OnDisabled()
{
    ResetPhysics();
}

// Runs in each step without ground too, so the wished speed builds up anew after a landing.
void RaycastWheel::ResetPhysics()
{
    hitInfo.reset();
    currentGroundCollider = {};
    surfaceMaterial.reset();
    desiredSpeedTime = slipSpeed = supportAcceleration = 0;
}

float RaycastWheel::SpringOverCompression() const
{
    return std::abs(springCompression) > restDistance ? springCompression - restDistance : 0;
}

void RaycastWheel::UpdateDesiredSpeed(float speed, float dt)
{
    desiredSpeed = speed;
    // The time adds up over steps with a wish; a step without one sets it back to 0.
    desiredSpeedTime += dt;
}

void RaycastWheel::SetSteeringAngle(float degrees)
{
    steeringAngle = degrees;
    const float bodyYaw = bodyRoot ? ToEuler(bodyRoot->LocalRotation()).y : 0;
    // The parent's own yaw is taken out: with the parent at 10 degrees and a steering angle of 30,
    // the local yaw is 20.
    GetTransform().SetLocalRotation(AngleAxis((isSteering ? steeringAngle : 0) - bodyYaw, Axis::Up));
}

void RaycastWheel::FixedUpdate()
{
    if (!carRigidbody) return;
    FeelGround();
    // A wish holds for one step.
    if (desiredSpeed != 0)
        desiredSpeed = 0;
    else
        desiredSpeedTime = slipSpeed = 0;
}

void RaycastWheel::FeelGround()
{
    FindGround();
    worldVelocity = hitInfo ? carRigidbody->VelocityAt(hitInfo->Point) : carRigidbody->Velocity();
    localPhysicsVelocity = GetTransform().ToLocalDirection(worldVelocity);
    if (!hitInfo)
    {
        ResetPhysics();
        return;
    }
    // With a radius of 0.3 and a rest distance of 0.2, a hit at 0.4 compresses the spring by 0.1;
    // from 0.3 downwards it is fully compressed.
    springCompression = restDistance - std::clamp(hitInfo->Distance - radius, 0.f, restDistance);
    UpdatePhysics(*hitInfo);
    // The surface is looked up when the collider changes, not in each step.
    if (!(currentGroundCollider == hitInfo->Collider))
    {
        currentGroundCollider = hitInfo->Collider;
        const WheelSurface* surface = currentGroundCollider->Object().Get<WheelSurface>();
        surfaceMaterial = surface ? surface->SurfaceMaterial : nullptr;
    }
    UpdateSlip();
}

void RaycastWheel::FindGround()
{
    const Transform& transform = GetTransform();
    // The sweep ends where the compression would be 0, so a hit beyond the spring's reach isn't
    // found.
    hitInfo = Physics::Current().SphereCast(transform.Position(), radius, -transform.Up(), radius + restDistance,
                                            {.Layers = mask});
}

void RaycastWheel::UpdatePhysics(const Hit& hit)
{
    // Cleared first, so that a wheel that isn't physical reports no support.
    supportAcceleration = 0;
    if (!isPhysical) return;
    const Transform& transform = GetTransform();
    const Vec3 place = transform.Position(), up = transform.Up();
    Vec3 velocity = carRigidbody->VelocityAt(place);
    // On a moving body what counts is the speed relative to it, or the damping would work against
    // being carried along.
    if (hit.Body) velocity -= hit.Body->VelocityAt(hit.Point);
    const float compression = restDistance > 0 ? springCompression / restDistance : 0;
    // The spring never pulls. Half compressed with a force of 20 it gives 10; rising at 3 with a
    // damping of 4 takes away 12, and the result is 0, not -2.
    supportAcceleration = std::max(0.f, compression * springForce - Dot(up, velocity) * springDamping);
    const Vec3 support = up * supportAcceleration;
    // The mass is multiplied in, so the spring is tuned as an acceleration.
    carRigidbody->AddForceAt(support * carRigidbody->Mass(), place - up * hit.Distance);
    AddGrip(hit);
    if (brakeMultiplier > 0) HoldOnSlope(hit, support);
}

void RaycastWheel::AddGrip(const Hit& hit)
{
    const float speed = Length(worldVelocity);
    // A body at rest has no sideways share, and the division below would fail.
    if (speed <= 0) return;
    // While braked, the body's own side counts, whatever way the wheel is steered.
    const Vec3 right = brakeMultiplier > 0 ? carRigidbody->GetTransform().Right() : GetTransform().Right();
    const float lateral = Dot(right, worldVelocity);
    // At a speed of 5 with 3 of it sideways, the curve is read at 0.6.
    const float factor = slipCurve.Evaluate(std::abs(lateral / speed));
    const auto step = static_cast<float>(Clock::Current().FixedDelta());
    carRigidbody->AddForceAt(right * (lateralGripStrength * (-lateral * factor / step)), hit.Point);
}

/// On a slope the spring pushes downhill: exactly that is taken back.
void RaycastWheel::HoldOnSlope(const Hit& hit, Vec3 support)
{
    const float tolerance = 1 - staticGripSlopeTolerance;
    // With a slope tolerance of 0.3, ground whose normal has an upright part of 0.7 or more is
    // held fully; at 0.35 the hold is a half.
    const float hold = tolerance == 0 ? 0 : Clamp01(Dot(hit.Normal, Axis::Up) / tolerance);
    const Vec3 counter = -(support - Axis::Up * Dot(support, Axis::Up));
    carRigidbody->AddForceAt(counter * (hold * brakeMultiplier * carRigidbody->Mass()), hit.Point);
}

void RaycastWheel::UpdateSlip()
{
    slipSpeed = 0;
    if (desiredSpeed > 0 && localPhysicsVelocity.z < slipStopThresh)
    {
        // The expected speed grows with the time of the wish. Wishing for 6, halfway through the
        // reach time, while rolling at 1, gives a slip of 3 - 1 = 2.
        const float reached = slipDesiredSpeedReachTime > 0 ? Clamp01(desiredSpeedTime / slipDesiredSpeedReachTime) : 1;
        const float slip = desiredSpeed * reached - localPhysicsVelocity.z;
        if (slip > slipDesiredSpeedLossThresh) slipSpeed = slip;
    }
}

Vec3 RaycastWheel::LocalVisualVelocity() const
{
    return steeringVisualRoot ? steeringVisualRoot->ToLocalDirection(worldVelocity) : Vec3();
}

void RaycastWheel::Update()
{
    ShowSuspension();
    if (!rotationVisualRoot || radius <= 0) return;
    const float surfaceSpeed = slipSpeed > 0 ? desiredSpeed : localPhysicsVelocity.z;
    const auto dt = static_cast<float>(Clock::Current().Delta());
    Transform& visual = *rotationVisualRoot;
    // Speed over radius is in radians per second: 0.6 at a radius of 0.3 turns by 2 radians each
    // second.
    visual.SetLocalRotation(visual.LocalRotation() * AngleAxis(ToDegrees(surfaceSpeed / radius * dt), Axis::Right));
}

void RaycastWheel::ShowSuspension()
{
    if (!steeringVisualRoot) return;
    const auto dt = static_cast<float>(Clock::Current().Delta());
    const bool relaxes = !IsGrounded() && suspensionVisualRelaxDamping > 0;
    smoothedSpringCompression =
        relaxes ? Lerp(smoothedSpringCompression, springCompression, dt / suspensionVisualRelaxDamping)
                : springCompression;
    steeringVisualRoot->SetLocalPosition(-Axis::Up *
                                         (restDistance - smoothedSpringCompression + radius + SpringOverCompression()));
    // A wheel that doesn't steer was turned against its parent's yaw; what one sees of it is
    // turned back.
    steeringVisualRoot->SetLocalRotation(isSteering ? Quaternion()
                                                    : AngleAxis(-ToEuler(GetTransform().LocalRotation()).y, Axis::Up));
}

} // namespace KV
