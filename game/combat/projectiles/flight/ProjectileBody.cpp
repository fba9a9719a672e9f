/*
 * Switches one rigid body between guided, free and put-away motion, and looks ahead for what a
 * guided one would hit. Sweep joins the engine's hits with hits on single voxel cells of ruins,
 * found by FindCell, in one list that the next call overwrites. StartGuided has to come before
 * Sweep, since it reads the layers that Sweep asks for.
 */
#include "game/combat/projectiles/flight/ProjectileBody.h"

#include "engine/physics/Collider.h"
#include "engine/scene/SceneObject.h"
#include "voxels/VoxelsContainer.h"
#include "voxels/effects/PersistentVoxelFragment.h"

#include <algorithm>

namespace KV
{

namespace
{

/// Where a ball meets the first cell of a ruin that lies before it, or around its middle.
std::optional<Hit> FindCell(const Cindrel::PersistentVoxelFragment& ruin, Vec3 from, float radius, Vec3 direction,
                            float distance)
{
    // Keeps the loop going where a cell beside or behind the ball leaves no free distance. With
    // radius 0 the contact offset takes over.
    const float leastStep = std::max(radius / 2, Physics::ContactOffset);
    for (float way = 0; way <= distance;)
    {
        const Vec3 center = from + direction * way;
        const auto cell = ruin.VoxelsContainer().TryGetClosestVoxelPoint(center, distance - way + radius);
        if (!cell) break;
        // Nothing is nearer than the closest cell, so the ball may go that far at once. With
        // radius 0.5 and a cell 3 ahead, free is 2.5, and the next round finds the hit at way 2.5.
        const float apart = Distance(center, *cell), free = apart - radius;
        const Vec3 towards = apart > Physics::ContactOffset ? (*cell - center) / apart : direction;
        // A cell that touches from the side or from behind doesn't stop the ball.
        if (free <= Physics::ContactOffset && Dot(towards, direction) > 0)
            return Hit{ruin.Get<Collider>(), ruin.Body(), way, *cell, -towards};
        way += std::max(free, leastStep);
    }
    return {};
}

} // namespace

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
    // These hits are on the hull, which would also close the holes.
    std::erase_if(hits, [](const Hit& hit) { return hit.Collider->Get<Cindrel::PersistentVoxelFragment>(); });
    const float radius = Radius();
    for (const Cindrel::PersistentVoxelFragment* ruin : Cindrel::PersistentVoxelFragment::Awake())
        if (const auto hit = FindCell(*ruin, body->Position(), radius, direction, distance)) hits.push_back(*hit);
    // The cells' hits were added at the end, but callers go through the list by distance.
    std::ranges::stable_sort(hits, {}, &Hit::Distance);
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
    // The other settings of the body are kept: only these two change.
    BodySettings settings = body->Settings();
    settings.UseGravity = isFree;
    settings.DetectCollisions = isFound;
    body->SetSettings(settings);
    body->SetKinematic(!isFree);
}

} // namespace KV
