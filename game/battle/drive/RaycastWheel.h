#pragma once

#include "engine/core/AnimationCurve.h"
#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"
#include "game/battle/drive/WheelSurface.h"

namespace KV
{

/// A wheel without a collider. In every fixed step it sweeps a ball down its own up axis, carries the body with a
/// damped spring, holds it against sliding sideways, and, while braked, against rolling downhill. What it runs into
/// counts as ground, whatever way it looks: that is how a tank climbs.
class RaycastWheel : public Component
{
public:
    /// 0 rolls freely, 1 holds.
    void SetBrake(float brake) { brakeMultiplier = Clamp01(brake); }

    /// How fast the surface of the wheel wants to run in the next step. Without it there is no slip.
    void UpdateDesiredSpeed(float speed, float dt);

    float SteeringAngle() const { return steeringAngle; }

    void SetSteeringAngle(float degrees);

    bool IsSteeringWheel() const { return isSteering; }

    /// One that isn't physical feels the ground, but carries nothing.
    bool IsPhysical() const { return isPhysical; }

    void SetPhysical(bool value) { isPhysical = value; }

    float RestDistance() const { return restDistance; }

    float SpringCompression() const { return springCompression; }

    float SpringOverCompression() const;

    bool IsGrounded() const { return hitInfo.has_value(); }

    /// The last touch of the ground; none in the air.
    const std::optional<Hit>& HitInfo() const { return hitInfo; }

    float SlipSpeed() const { return slipSpeed; }

    /// How hard the spring pushed in the last step.
    float SupportAcceleration() const { return supportAcceleration; }

    Vec3 WorldVelocity() const { return worldVelocity; }

    /// The same as the wheel sees it, and as what one sees of it does.
    Vec3 LocalPhysicsVelocity() const { return localPhysicsVelocity; }

    Vec3 LocalVisualVelocity() const;

    const std::shared_ptr<WheelSurfaceMaterial>& SurfaceMaterial() const { return surfaceMaterial; }

    void OnCreated() override;
    void OnDisabled() override;
    void FixedUpdate() override;
    void Update() override;

    static void Mark(Marks<RaycastWheel>& marks);

private:
    void FeelGround();
    void FindGround();
    void UpdatePhysics(const Hit& hit);
    void AddGrip(const Hit& hit);
    void HoldOnSlope(const Hit& hit, Vec3 support);
    void UpdateSlip();
    void ResetPhysics();
    void ShowSuspension();

    float radius = 0.3f;
    bool isPhysical = true;
    bool isSteering = false;
    LayerMask mask;
    float lateralGripStrength = 0;
    AnimationCurve slipCurve = AnimationCurve::Constant(1); // grip over the share of sideways speed
    float springForce = 0;                                  // acceleration when fully compressed
    float springDamping = 0;
    float suspensionVisualRelaxDamping = 0.1f;
    float restDistance = 0;
    float staticGripSlopeTolerance = 0;
    float slipDesiredSpeedReachTime = 0;
    float slipDesiredSpeedLossThresh = 0;
    float slipStopThresh = 0;
    Ref<RigidBody> carRigidbody; // the nearest one upwards unless authored
    Ref<Transform> steeringVisualRoot, rotationVisualRoot;

    Ref<Transform> bodyRoot;
    std::optional<Hit> hitInfo;
    Ref<Collider> currentGroundCollider;
    std::shared_ptr<WheelSurfaceMaterial> surfaceMaterial;
    float springCompression = 0, smoothedSpringCompression = 0;
    float brakeMultiplier = 0, steeringAngle = 0;
    float desiredSpeed = 0, desiredSpeedTime = 0, slipSpeed = 0, supportAcceleration = 0;
    Vec3 worldVelocity, localPhysicsVelocity;

    BOOST_DESCRIBE_CLASS(RaycastWheel, (Component), (), (),
                         (radius, isPhysical, isSteering, mask, lateralGripStrength, slipCurve, springForce,
                          springDamping, suspensionVisualRelaxDamping, restDistance, staticGripSlopeTolerance,
                          slipDesiredSpeedReachTime, slipDesiredSpeedLossThresh, slipStopThresh, carRigidbody,
                          steeringVisualRoot, rotationVisualRoot))
};

} // namespace KV
