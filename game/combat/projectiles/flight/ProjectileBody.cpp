#include "game/combat/projectiles/flight/ProjectileBody.h"

#include "engine/physics/Collider.h"
#include "engine/scene/SceneObject.h"

namespace KV
{

ProjectileBody::ProjectileBody(RigidBody& body) : body(body)
{
    body.Object().GetAllInChildren<Collider>(colliders, Inactive::Include);
}

void ProjectileBody::StartGuided(const Pose& pose)
{
    Switch(false, true);
    body->SetPose(pose.Position, pose.Rotation);
    met = Physics::Current().LayersMet(body->Object().Layer());
}

const std::vector<Hit>& ProjectileBody::Sweep(Vec3 direction, float distance)
{
    body->SweepAll(direction, distance, {.Layers = met}, hits);
    return hits;
}

void ProjectileBody::StartFree(const ProjectilePhysicalStart& start)
{
    Switch(true, true);
    body->SetPose(start.Position, start.Rotation);
    body->SetVelocity(start.LinearVelocity);
    body->SetAngularVelocity(start.AngularVelocity);
    body->Wake();
}

float ProjectileBody::Radius() const
{
    float radius = 0;
    for (const Ref<Collider>& collider : colliders)
        if (collider) radius = std::max(radius, collider->Bounds().Size().x / 2);
    return radius;
}

void ProjectileBody::Stop()
{
    Switch(false, false);
}

void ProjectileBody::Switch(bool isFree, bool isFound)
{
    for (const Ref<Collider>& collider : colliders)
        if (collider) collider->SetTrigger(!isFree);
    BodySettings settings = body->Settings();
    settings.UseGravity = isFree;
    settings.DetectCollisions = isFound;
    body->SetSettings(settings);
    body->SetKinematic(!isFree);
}

} // namespace KV
