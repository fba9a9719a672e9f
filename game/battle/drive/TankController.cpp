/*
 * Drives a tank along a fixed straight line with forces on its rigid body. Each fixed step reads
 * the throttle, which fuel, ice and the open way can refuse, turns it into a smoothed drive and
 * brake, and hands the brake to the wheels, whose contacts tell whether the tank stands on ground.
 * Springs then right it, turn it back to the line's heading and pull it sideways onto the line.
 * The line comes from the pose at the start or from the last reset. A dead tank just brakes and
 * falls.
 */
#include "game/battle/drive/TankController.h"

#include "engine/core/Clock.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "game/combat/hazards/BattleEffectsSystem.h"
#include "game/combat/ledger/CombatActionContext.h"

#include <cmath>
#include <limits>

namespace KV
{

namespace
{

constexpr float FreeLean = 20; // degrees off the upright in which a vehicle lies as the ground does
constexpr float MinimumCorrectionAxisSqrMagnitude = 0.0001f, MinimumGroundDirectionSqrMagnitude = 0.0001f;

// Where the way ends, in metres along the vehicle's line. It rolls on by one more.
constexpr float LeastGap = 6, MostGap = 60; // to an enemy: from there both can hit each other
constexpr float GapToBounds = 10;           // each blast pushes it on, and a long battle has many
constexpr float LeastStart = 1;             // of open way, for who has come to its end

Vec3 Flat(Vec3 direction)
{
    return ProjectOnPlane(direction, Axis::Up);
}

bool AreEnemies(const Ref<GameEntityScope>& one, const Ref<GameEntityScope>& other)
{
    // Being the player's or not is what sets sides, so two opponents aren't enemies of each other.
    return CombatActor::FromEntity(one).IsPlayer != CombatActor::FromEntity(other).IsPlayer;
}

} // namespace

void TankController::Construct(IVehicleInputController& input, VehicleFuel& tankFuel, EntityHealth& entityHealth,
                               VehicleFreezeState& freezeState, const LevelBounds& levelBounds,
                               const BattleEffectsSystem& battleEffects)
{
    inputController = &input;
    fuel = &tankFuel;
    health = &entityHealth;
    freeze = &freezeState;
    bounds = &levelBounds;
    battle = &battleEffects;
}

std::string TankController::GetFault() const
{
    return Object().GetInChildren<RaycastWheel>(Inactive::Include) ? "" : "a vehicle needs wheels";
}

void TankController::Start()
{
    if (!rigidBody) rigidBody = Ref<RigidBody>(Get<RigidBody>());
    Object().GetAllInChildren<RaycastWheel>(wheels);
    if (rigidBody) SetMovementPath(rigidBody->Position(), rigidBody->Rotation());
}

void TankController::SetMovementPath(Vec3 position, Quaternion rotation)
{
    movementOrigin = position;
    // A vehicle that points straight up or down leaves no direction here; then it has no line and
    // doesn't drive.
    movementForward = NormalizeOrZero(Flat(rotation * Axis::Forward));
    movementRight = NormalizeOrZero(Cross(Axis::Up, movementForward));
}

void TankController::SetPositionAndRotation(Vec3 position, Quaternion rotation)
{
    // All that has built up over time goes too, so that no old drive, overturning or closed way
    // acts at the new place.
    motionState = {};
    movementMultiplier = movementMultiplierVelocity = overturnedTime = closedDirection = 0;
    isOnGround = isOutOfFuelMovementAttemptReported = false;
    SetMovementPath(position, rotation);
    // This may be called before the start has found the body.
    if (!rigidBody) rigidBody = Ref<RigidBody>(Get<RigidBody>());
    GetTransform().SetPose(position, rotation);
    if (rigidBody) rigidBody->SetPose(position, rotation);
}

float TankController::EstimateStoppingDistance(float speed) const
{
    if (speed <= 0) return 0;
    if (groundBrakeDamping <= 0) return std::numeric_limits<float>::infinity();
    // Under exponential damping a speed v still covers v / damping, and the drive takes its
    // smoothing time to fade. At a speed of 6, with a damping of 3 and 0.5 seconds, that is (0.33
    // + 0.5) * 6 = 5 metres.
    return (1 / groundBrakeDamping + movementMultiplierSmoothTime) * speed;
}

float TankController::GetOpenWay(float direction) const
{
    const Vec3 here = rigidBody->Position(), end = here + movementForward * std::copysign(MostGap, direction);
    // Without an exit within 60 metres the way counts as 60, of which 50 remain after the margin.
    // The result can be negative, when the vehicle is already too far.
    float way = bounds->TryGetExitDistance(here, end).value_or(MostGap) - GapToBounds;
    for (const Ref<GameEntityScope>& other : battle->Participants())
    {
        if (!IsAlive(other) || !AreEnemies(Get<GameEntityScope>(), other)) continue;
        const float gap = Dot(other->GetTransform().Position() - here, movementForward);
        // The gap is measured along the line. An enemy 40 metres ahead leaves 34 metres forwards,
        // until 6 are left between them, and 20 backwards, until they are 60 apart.
        way = std::min(way, direction > 0 ? gap - LeastGap : MostGap - gap);
    }
    return way;
}

float TankController::StepDuration() const
{
    return static_cast<float>(Clock::Current().FixedDelta());
}

/// Along the line, up and down with the hull.
Vec3 TankController::GetMovementDirection() const
{
    const float climb = Dot(rigidBody->Rotation() * Axis::Forward, Axis::Up);
    // The result has length 1: with a climb of 0.6, 0.8 goes along the line. The hull's yaw plays
    // no part, so a tank that is turned aside is still driven along its line.
    return movementForward * std::sqrt(std::max(0.f, 1 - climb * climb)) + Axis::Up * climb;
}

void TankController::FixedUpdate()
{
    if (!rigidBody || !health) return;
    if (!health->IsAlive().Value())
    {
        StopAfterDeath();
        return;
    }
    // This comes first, as it finds out whether the tank is on the ground, and righting depends on
    // that.
    UpdateMovement();
    UpdateSelfRighting();
    UpdateHeading();
    UpdateLateralPosition();
}

void TankController::StopAfterDeath()
{
    movementMultiplier = movementMultiplierVelocity = overturnedTime = 0;
    // A full brake at once, without the smoothing that a released throttle gets.
    const Vec3 groundNormal = UpdateWheelGroundState(1);
    ApplyAdditionalAirGravity();
    ApplyGroundLongitudinalDamping(1, groundNormal);
    UpdateMotionState(0);
}

/// A press costs fuel even when ice holds the vehicle: that wears the ice down.
float TankController::ReadThrottle()
{
    const float throttle = inputController->Move().y;
    if (Approximately(throttle, 0))
    {
        // Letting go of the throttle allows the next press to report an empty tank again.
        isOutOfFuelMovementAttemptReported = false;
        return 0;
    }
    if (fuel->CurrentFuel().Value() <= 0)
    {
        ReportOutOfFuelMovementAttempt();
        return 0;
    }
    // A closed way costs no fuel, as this returns before any is consumed. A frozen vehicle isn't
    // asked about its way, for it doesn't move.
    if (!freeze->IsFrozen() && !MayGo(throttle > 0 ? 1.f : -1.f)) return 0;
    freeze->ConsumeMovementAttempt(fuel->Consume(StepDuration()));
    // The step that uses up the last fuel still drives, but reports at once.
    if (fuel->CurrentFuel().Value() <= 0) ReportOutOfFuelMovementAttempt();
    return throttle;
}

/// On a slope it rolls back by a hair from where its way has ended, and would start again and again.
bool TankController::MayGo(float direction)
{
    // A direction opens again later than it closes. It closes at 0 metres; after rolling back by
    // 0.3 it remains closed, until more than 1 metre is open.
    const bool mayGo = GetOpenWay(direction) > (direction == closedDirection ? LeastStart : 0);
    closedDirection = mayGo ? 0 : direction;
    return mayGo;
}

void TankController::ReportOutOfFuelMovementAttempt()
{
    // The exchange returns the old value, so holding the throttle reports once.
    if (std::exchange(isOutOfFuelMovementAttemptReported, true)) return;
    outOfFuelMovementAttempted.RaiseEach("A listener of an empty tank failed: {0}");
}

void TankController::UpdateMovement()
{
    // Read before the throttle, whose attempt may wear down the ice: a step that began frozen
    // doesn't drive.
    const bool isFrozen = freeze->IsFrozen();
    const float throttle = ReadThrottle(), effective = isFrozen ? 0 : throttle;
    // The multiplier aims at 1 for a throttle of either sign, and the brake is the rest: at 0.7
    // the brake is 0.3.
    movementMultiplier = SmoothDamp(movementMultiplier, effective != 0 ? 1.f : 0.f, movementMultiplierVelocity,
                                    movementMultiplierSmoothTime, StepDuration());
    const float brake = Clamp01(1 - movementMultiplier);
    // The three steps below need the ground state that is set here.
    const Vec3 groundNormal = UpdateWheelGroundState(brake);
    ApplyAdditionalAirGravity();
    ApplyGroundLongitudinalDamping(brake, groundNormal);
    if (isOnGround && effective != 0) Drive(effective);
    UpdateMotionState(effective);
}

void TankController::Drive(float throttle)
{
    if (movementForward == Vec3()) return; // it began upright, so it has no line
    const Vec3 direction = GetMovementDirection();
    const float sign = throttle >= 0 ? 1.f : -1.f;
    // At a top speed of 8, going 7.5 the wished way leaves 0.5 to add; rolling the other way at 2
    // leaves 10. So the drive doesn't push beyond the top speed, but brakes a roll with full
    // force.
    const float headroom = maxSpeed - sign * Dot(direction, rigidBody->Velocity());
    if (headroom <= 0) return;
    const float change = std::min(std::abs(throttle) * moveForce * movementMultiplier, headroom);
    // As a change of velocity this is added in each fixed step, without regard to mass or to the
    // step's length.
    rigidBody->AddForce(direction * (sign * change), ForceMode::VelocityChange);
}

Vec3 TankController::UpdateWheelGroundState(float brake)
{
    isOnGround = false;
    Vec3 weighted, plain;
    for (const Ref<RaycastWheel>& wheel : wheels)
    {
        if (!wheel) continue;
        wheel->SetBrake(brake);
        if (!wheel->IsGrounded()) continue;
        isOnGround = true;
        // Wheels that carry more count for more in the direction of the ground.
        weighted += wheel->HitInfo()->Normal * std::max(wheel->SupportAcceleration(), 0.f);
        plain += wheel->HitInfo()->Normal;
    }
    // If no wheel carries anything, or the normals cancel out, the plain sum is tried and then the
    // upright.
    for (const Vec3 normal : {weighted, plain})
        if (SquaredLength(normal) >= MinimumGroundDirectionSqrMagnitude) return NormalizeOrZero(normal);
    return Axis::Up;
}

void TankController::ApplyAdditionalAirGravity()
{
    if (isOnGround || additionalAirGravityAcceleration <= 0) return;
    const Vec3 down = NormalizeOrZero(Physics::Current().Gravity());
    rigidBody->AddForce(down * additionalAirGravityAcceleration, ForceMode::Acceleration);
}

void TankController::ApplyGroundLongitudinalDamping(float brake, Vec3 groundNormal)
{
    if (!isOnGround || groundBrakeDamping <= 0) return;
    Vec3 direction = ProjectOnPlane(GetMovementDirection(), groundNormal);
    if (SquaredLength(direction) < MinimumGroundDirectionSqrMagnitude) return;
    direction = NormalizeOrZero(direction);
    const float speed = Dot(direction, rigidBody->Velocity());
    const bool isTooFast = std::abs(speed) > maxSpeed;
    // Above the top speed the full damping works even while driving, but just down to what the
    // brake leaves: with a maximum of 8 and no brake, a tank that runs downhill at 10 is drawn
    // towards 8.
    const float damping = isTooFast ? groundBrakeDamping : groundBrakeDamping * brake;
    const float target = isTooFast ? (1 - brake) * maxSpeed * (speed >= 0 ? 1.f : -1.f) : 0;
    if (damping <= 0) return;
    // The exponential keeps the damping nearly the same for any step length and can't overshoot. A
    // damping of 3 over 0.02 seconds takes away about 6 percent of the difference.
    const float change = (target - speed) * (1 - std::exp(-damping * StepDuration()));
    rigidBody->AddForce(direction * change, ForceMode::VelocityChange);
}

void TankController::UpdateMotionState(float throttle)
{
    const float speed = std::abs(Dot(rigidBody->Velocity(), GetMovementDirection()));
    motionState = {throttle, maxSpeed > 0 ? Clamp01(speed / maxSpeed) : 0, isOnGround};
}

/// In degrees off the upright.
float TankController::GetLean() const
{
    return Angle(rigidBody->Rotation() * Axis::Up, Axis::Up);
}

/// Once it has lain for a while, until it stands on all wheels: with some of them beyond a crater's edge it would fall
/// again and again.
bool TankController::MustRight(float lean)
{
    const auto stands = [](const Ref<RaycastWheel>& wheel) { return !wheel || wheel->IsGrounded(); };
    // Between the two angles the time neither grows nor is cleared, so a righting that has begun
    // goes on below the angle that started it. Missing wheels count as standing.
    if (lean <= FreeLean && std::ranges::all_of(wheels, stands)) overturnedTime = 0;
    if (lean >= selfRightingActivationAngle) overturnedTime += StepDuration();
    return overturnedTime >= selfRightingDelay;
}

void TankController::UpdateSelfRighting()
{
    const float lean = GetLean();
    if (!MustRight(lean)) return;
    const Quaternion rotation = rigidBody->Rotation();
    Vec3 axis = Cross(rotation * Axis::Up, Axis::Up);
    // Upright or upside down the cross product all but vanishes and gives no direction; the tank's
    // own side is then the axis to roll over.
    if (SquaredLength(axis) < MinimumCorrectionAxisSqrMagnitude) axis = rotation * Axis::Right;
    // On the ground just the lean beyond 20 degrees is corrected, 30 of 50, so that the tank may
    // settle to the slope; in the air all of it is.
    const float error = ToRadians(std::max(0.f, lean - (isOnGround ? FreeLean : 0)));
    // Flattening the spin leaves out the turning about the upright, which the heading's spring
    // damps itself.
    rigidBody->AddTorque(NormalizeOrZero(axis) * (error * selfRightingSpringStrength) -
                             Flat(rigidBody->AngularVelocity()) * selfRightingDamping,
                         ForceMode::Acceleration);
}

void TankController::UpdateHeading()
{
    // On its side or roof the tank's forward gives no useful heading, and turning it would disturb
    // the righting.
    if (GetLean() >= selfRightingActivationAngle) return;
    const Vec3 forward = Flat(rigidBody->Rotation() * Axis::Forward);
    const float error = ToRadians(SignedAngle(forward, movementForward, Axis::Up));
    const float turning = Dot(rigidBody->AngularVelocity(), Axis::Up);
    rigidBody->AddTorque(Axis::Up * (error * headingSpringStrength - turning * headingDamping),
                         ForceMode::Acceleration);
}

void TankController::UpdateLateralPosition()
{
    const float offset = Dot(rigidBody->Position() - movementOrigin, movementRight);
    const float speed = Dot(rigidBody->Velocity(), movementRight);
    // A damped spring towards the line: 0.5 metres to the right at a strength of 10 gives 5 to the
    // left, less when it already moves that way. Along the line it does nothing.
    rigidBody->AddForce(movementRight * (-offset * lateralSpringStrength - speed * lateralDamping),
                        ForceMode::Acceleration);
}

} // namespace KV
