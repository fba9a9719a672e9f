/*
 * Turns a centre and a radius into a Bullet sphere; each setter drops a value that the world's
 * check refuses or that changes nothing, and otherwise reports a changed shape.
 */
#include "engine/physics/SphereCollider.h"

#include "engine/physics/Physics.h"
#include "engine/physics/internal/PhysicsWorld.h"

namespace Engine
{

void SphereCollider::Mark(Marks<SphereCollider>& marks)
{
    marks[&SphereCollider::radius].AtLeast(0);
}

void SphereCollider::SetCenter(Vec3 value)
{
    if (!Physics::Current().world->IsSound(*this, {value}) || center == value) return;
    center = value;
    ShapeChanged();
}

void SphereCollider::SetRadius(float value)
{
    if (!Physics::Current().world->IsSound(*this, {Vec3(value)}) || radius == value) return;
    radius = value;
    ShapeChanged();
}

std::unique_ptr<btCollisionShape> SphereCollider::MakeShape(Vec3 scale, bool, Vec3& place) const
{
    const Vec3 factors = Abs(scale);
    // A negative factor counts by its size: radius 0.5 at scale (1, -3, 2) gives 1.5. Size 0 gives
    // no shape.
    const float size = std::abs(radius) * std::max({factors.x, factors.y, factors.z});
    place = center * scale;
    return size > 0 ? std::make_unique<btSphereShape>(size) : nullptr;
}

} // namespace Engine
