#pragma once

#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"
#include "game/combat/projectiles/IProjectileRuntime.h"

namespace KV
{

/// A projectile's body with all its colliders, in one of three ways: guided from step to step, free, or put away.
class ProjectileBody
{
public:
    explicit ProjectileBody(RigidBody& body);

    /// It passes through everything, and finds out with Sweep what lies in its way.
    void StartGuided(const Pose& pose);

    void MoveTo(const Pose& pose) { body->MoveTo(pose.Position, pose.Rotation); }

    /// What lies on the way, nearest first. Ruins are solid as the hull around them, but here only their cells count:
    /// it flies through holes. Good until the next call.
    const std::vector<Hit>& Sweep(Vec3 direction, float distance);

    /// It falls, bounces and rolls.
    void StartFree(const ProjectilePhysicalStart& start);

    /// It stands still, and nobody finds it.
    void Stop();

    Pose GetPose() const { return {body->Position(), body->Rotation()}; }

    Vec3 Velocity() const { return body->Velocity(); }

    Vec3 AngularVelocity() const { return body->AngularVelocity(); }

    const std::vector<Ref<Collider>>& Colliders() const { return colliders; }

    /// Of a ball around the largest of them.
    float Radius() const;

    void SetPosition(Vec3 position) { body->SetPose(position, body->Rotation()); }

private:
    void Switch(bool isFree, bool isFound);

    Ref<RigidBody> body;
    std::vector<Ref<Collider>> colliders;
    LayerMask met; // layers whose objects it doesn't pass through
    std::vector<Hit> hits;
};

} // namespace KV
