/*
 * Keeps the centre and size of a box and builds its Bullet shape. Setters pass over unsound or
 * equal values and report real changes through ShapeChanged.
 */
#include "engine/physics/BoxCollider.h"

#include "engine/physics/Physics.h"
#include "engine/physics/internal/HullFeatures.h"
#include "engine/physics/internal/PhysicsWorld.h"

namespace Engine
{

void BoxCollider::SetCenter(Vec3 value)
{
    if (!Physics::Current().world->IsSound(*this, {value}) || center == value) return;
    center = value;
    ShapeChanged();
}

void BoxCollider::SetSize(Vec3 value)
{
    if (!Physics::Current().world->IsSound(*this, {value}) || size == value) return;
    size = value;
    ShapeChanged();
}

std::unique_ptr<btCollisionShape> BoxCollider::MakeShape(Vec3 scale, bool, Vec3& place) const
{
    // Bullet wants half the lengths, and a mirrored scale must not make them negative: size 2 at
    // scale -3 gives 3.
    const Vec3 half = Abs(size * scale) * 0.5f;
    place = center * scale;
    // A box without volume gets no shape.
    if (half.x * half.y * half.z == 0) return nullptr;
    return std::make_unique<BoxShape>(half);
}

} // namespace Engine
