#pragma once

#include "engine/core/Math.h"
#include "engine/data/Marks.h"
#include "engine/scene/Component.h"
#include "engine/scene/LayerMask.h"

#include <memory>
#include <optional>
#include <vector>

namespace Engine
{

struct BodyState;
struct Hit;
struct LookFor;

enum class ForceMode
{
    Force,          // over the step, by mass
    Impulse,        // at once, by mass
    Acceleration,   // over the step, whatever the mass
    VelocityChange, // at once, whatever the mass
};

/// What one body can copy from another in one go.
struct BodySettings
{
    bool UseGravity = true;
    bool DetectCollisions = true;                // off: it stays and moves, but is neither hit nor found
    bool Interpolate = false;                    // the transform shows the pose between the last two steps
    LayerMask IncludeLayers = LayerMask::None(); // met whatever the physics settings say
    LayerMask ExcludeLayers = LayerMask::None(); // never met, not even when included
    bool operator==(const BodySettings&) const = default;
    BOOST_DESCRIBE_CLASS(BodySettings, (), (UseGravity, DetectCollisions, Interpolate, IncludeLayers, ExcludeLayers),
                         (), ())
};

/// Moves its object, with all colliders on it and below, by forces; a kinematic one moves as it is told. Forces add up
/// until the step, and Velocity reads as before them. Radians per second, world axes.
class RigidBody : public Component
{
public:
    RigidBody();
    ~RigidBody() override;

    float Mass() const { return mass; }

    float LinearDamping() const { return linearDamping; } // per second; may exceed 1

    float AngularDamping() const { return angularDamping; }

    bool IsKinematic() const { return isKinematic; }

    const BodySettings& Settings() const { return settings; }

    void SetMass(float value);
    void SetLinearDamping(float value);
    void SetAngularDamping(float value);
    void SetKinematic(bool value);
    void SetSettings(const BodySettings& value);

    Vec3 Velocity() const;
    Vec3 AngularVelocity() const;
    Vec3 VelocityAt(Vec3 point) const;

    /// Count at once. On a kinematic body they do nothing.
    void SetVelocity(Vec3 value);
    void SetAngularVelocity(Vec3 value);

    /// As of the last step; the transform may show an interpolated pose.
    Vec3 Position() const;
    Quaternion Rotation() const;

    /// A jump, never smoothed.
    void SetPose(Vec3 position, Quaternion rotation);

    /// For kinematic bodies: a movement that others feel, as fast as the way divided by a step.
    void MoveTo(Vec3 position, Quaternion rotation);

    void AddForce(Vec3 force, ForceMode mode = ForceMode::Force);
    void AddForceAt(Vec3 force, Vec3 point, ForceMode mode = ForceMode::Force);
    void AddTorque(Vec3 torque, ForceMode mode = ForceMode::Force);

    /// strength × (1 - distance / radius) at the body's point nearest to the centre, away from the centre lowered by
    /// `lift`.
    void AddExplosion(Vec3 center, float strength, float radius, float lift = 0, ForceMode mode = ForceMode::Force);

    /// In the object's space. It follows the solid colliders until it is set; none lets it follow them again.
    Vec3 CenterOfMass() const;
    void SetCenterOfMass(std::optional<Vec3> value);

    void Sleep();
    void Wake();
    bool IsSleeping() const;

    /// What each collider of the body, triggers included, would hit on the way: the nearest touch for each collider
    /// there.
    void SweepAll(Vec3 direction, float distance, const LookFor& what, std::vector<Hit>& hits);

    void OnEnabled() override;
    void OnDisabled() override;

    static void Mark(Marks<RigidBody>& marks);

private:
    friend class PhysicsWorld;

    Vec3 AngularChange(Vec3 torque, ForceMode mode) const;

    float mass = 1;
    float linearDamping = 0;
    float angularDamping = 0.05f;
    bool isKinematic = false;
    BodySettings settings;
    std::optional<Vec3> centerOfMass;
    std::unique_ptr<BodyState> state;

    BOOST_DESCRIBE_CLASS(RigidBody, (Component), (), (), (mass, linearDamping, angularDamping, isKinematic, settings))
};

} // namespace Engine
