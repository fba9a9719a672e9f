/*
 * Ties a collider's life in the scene to the physics world: enabling, disabling, destroying and a
 * change of parent are each passed on to it. The ColliderState tells whether the collider is in
 * the world and with which shape and body, and the queries answer from it, or from the scene when
 * it has nothing to offer.
 */
#include "engine/physics/Collider.h"

#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"
#include "engine/physics/internal/PhysicsWorld.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace Engine
{

Collider::Collider() : state(std::make_unique<ColliderState>(*this)) {}

Collider::~Collider() = default;

void Collider::OnEnabled()
{
    Physics::Current().world->Enter(*this);
}

void Collider::OnDisabled()
{
    Physics::Current().world->Leave(*this);
}

void Collider::OnDestroyed()
{
    Physics::Current().world->Forget(*this);
}

void Collider::OnParentChanged()
{
    Physics::Current().world->FindBody(*this);
}

void Collider::ShapeChanged()
{
    if (state->IsInWorld) Physics::Current().world->Reshape(*this);
}

void Collider::SetTrigger(bool value)
{
    if (isTrigger == value) return;
    isTrigger = value;
    ShapeChanged();
}

void Collider::SetMaterial(std::shared_ptr<PhysicsMaterial> value)
{
    material = std::move(value);
}

Ref<RigidBody> Collider::Body() const
{
    // In the world its state decides, even if it names no body; outside, the parents are searched,
    // inactive ones too.
    if (state->IsInWorld) return state->Body ? Ref<RigidBody>(state->Body->Owner) : Ref<RigidBody>();
    return Ref<RigidBody>(Object().GetInParents<RigidBody>(Inactive::Include));
}

Box Collider::Bounds() const
{
    const Vec3 place = GetTransform().Position();
    const PhysicsWorld& world = *Physics::Current().world;
    // Without a shape in the world, the bounds shrink to a point.
    if (!state->IsInWorld || !state->Shape) return Box{place, place};
    const Placed shape = world.Place(*state);
    btVector3 low, high;
    shape.Shape->getAabb(shape.Pose, low, high);
    return Box{FromBullet(low), FromBullet(high)};
}

Vec3 Collider::ClosestPoint(Vec3 point) const
{
    if (!state->IsInWorld || !state->Shape) return GetTransform().Position();
    // Qualified, because the bare name would find this method instead of the free function.
    return Engine::ClosestPoint(Physics::Current().world->Place(*state), point);
}

} // namespace Engine
