#pragma once

#include "engine/core/Command.h"
#include "game/battle/drive/RaycastWheel.h"
#include "game/battle/drive/VehicleFuel.h"
#include "game/battle/input/IVehicleInputController.h"
#include "game/combat/entities/EntityHealth.h"
#include "game/combat/hazards/VehicleFreezeState.h"
#include "game/combat/level/LevelBounds.h"

#include <string>
#include <vector>

namespace KV
{

class BattleEffectsSystem;

/// How a tank moves, for effects and the HUD.
struct TankMotionState
{
    float EffectiveThrottle = 0;           // 0 while frozen, without fuel or at the end of the way
    float NormalizedLongitudinalSpeed = 0; // of the top speed
    bool IsGrounded = false;

    bool operator==(const TankMotionState&) const = default;
};

/// Drives a vehicle along the line of its spawn, forward and back: there is no steering. Springs hold it on that line,
/// an overturned one gets up by itself, and without throttle it brakes to rest.
///
/// Nobody can turn round to an enemy whom he has passed, or hit one who is out of reach, and whoever leaves the level
/// dies. So the way ends before that: there the throttle does nothing, and costs nothing.
class TankController : public Component
{
public:
    void Construct(IVehicleInputController& input, VehicleFuel& tankFuel, EntityHealth& entityHealth,
                   VehicleFreezeState& freezeState, const LevelBounds& levelBounds,
                   const BattleEffectsSystem& battleEffects);

    const TankMotionState& MotionState() const { return motionState; }

    /// Once for each press of the throttle that finds no fuel.
    const ObservableEvent<>& OutOfFuelMovementAttempted() const { return outOfFuelMovementAttempted; }

    Vec3 MovementForward() const { return movementForward; }

    float MaxSpeed() const { return maxSpeed; }

    const std::vector<Ref<RaycastWheel>>& Wheels() const { return wheels; }

    /// Metres that the vehicle may still go, forward or, for a negative direction, back, whatever the ground is like.
    /// Negative when it was pushed beyond the end; then the other way is open.
    float GetOpenWay(float direction) const;

    /// Puts the vehicle somewhere, and its line with it. Its velocities stay.
    void SetPositionAndRotation(Vec3 position, Quaternion rotation);

    /// Without brakes it is endless.
    float EstimateStoppingDistance(float speed) const;

    /// Empty when all is well.
    std::string GetFault() const;

    void Start() override;
    void FixedUpdate() override;

private:
    void SetMovementPath(Vec3 position, Quaternion rotation);
    Vec3 GetMovementDirection() const;
    float ReadThrottle();
    bool MayGo(float direction);
    void UpdateMovement();
    void Drive(float throttle);
    void StopAfterDeath();
    void ReportOutOfFuelMovementAttempt();
    Vec3 UpdateWheelGroundState(float brake);
    void ApplyAdditionalAirGravity();
    void ApplyGroundLongitudinalDamping(float brake, Vec3 groundNormal);
    void UpdateMotionState(float throttle);
    float GetLean() const;
    bool MustRight(float lean);
    void UpdateSelfRighting();
    void UpdateHeading();
    void UpdateLateralPosition();
    float StepDuration() const;

    ObservableEvent<> outOfFuelMovementAttempted;
    Ref<RigidBody> rigidBody; // that of the object unless authored
    float moveForce = 0;      // velocity that a step adds at full throttle
    float maxSpeed = 1;
    float movementMultiplierSmoothTime = 0.2f;
    float groundBrakeDamping = 8;
    float additionalAirGravityAcceleration = 9.81f;
    float selfRightingActivationAngle = 60;
    float selfRightingDelay = 1;
    float selfRightingSpringStrength = 45; // gets it up from the bottom of a crater, too
    float selfRightingDamping = 10;
    float headingSpringStrength = 20;
    float headingDamping = 9;
    float lateralSpringStrength = 20;
    float lateralDamping = 9;

    IVehicleInputController* inputController = nullptr;
    VehicleFuel* fuel = nullptr;
    EntityHealth* health = nullptr;
    VehicleFreezeState* freeze = nullptr;
    const LevelBounds* bounds = nullptr;
    const BattleEffectsSystem* battle = nullptr; // knows who takes part before there is a roster
    std::vector<Ref<RaycastWheel>> wheels;
    Vec3 movementOrigin, movementForward, movementRight;
    float movementMultiplier = 0, movementMultiplierVelocity = 0;
    float overturnedTime = 0;  // seconds that it has lain since it last stood on all wheels
    float closedDirection = 0; // in which the way has ended; 0: in none
    bool isOnGround = false, isOutOfFuelMovementAttemptReported = false;
    TankMotionState motionState;

    BOOST_DESCRIBE_CLASS(TankController, (Component), (), (),
                         (rigidBody, moveForce, maxSpeed, movementMultiplierSmoothTime, groundBrakeDamping,
                          additionalAirGravityAcceleration, selfRightingActivationAngle, selfRightingDelay,
                          selfRightingSpringStrength, selfRightingDamping, headingSpringStrength, headingDamping,
                          lateralSpringStrength, lateralDamping))
};

} // namespace KV
