/*
 * Carries the calls on a body over to its Bullet body and to the physics world. Setters refuse
 * values that the world doesn't find sound, and those that alter more than a number tell the world
 * to follow. Forces and torques don't change the velocity at once: they add up as changes of
 * velocity in the shared state. A kinematic body ignores forces and set velocities, and gets its
 * velocity from MoveTo instead.
 */
#include "engine/physics/RigidBody.h"

#include "engine/core/Clock.h"
#include "engine/physics/Collider.h"
#include "engine/physics/internal/PhysicsWorld.h"
#include "engine/scene/Transform.h"

#include <algorithm>

namespace Engine
{

namespace
{

float StepLength()
{
    return static_cast<float>(Clock::Current().FixedDelta());
}

// With IsByMass this sorts the modes: Force counts step length and mass, Acceleration only the
// step length, Impulse only the mass, and any other mode neither.
bool IsOverTime(ForceMode mode)
{
    return mode == ForceMode::Force || mode == ForceMode::Acceleration;
}

bool IsByMass(ForceMode mode)
{
    return mode == ForceMode::Force || mode == ForceMode::Impulse;
}

} // namespace

RigidBody::RigidBody() : state(std::make_unique<BodyState>(*this)) {}

RigidBody::~RigidBody() = default;

void RigidBody::OnEnabled()
{
    Physics::Current().world->Enter(*this);
}

void RigidBody::OnDisabled()
{
    Physics::Current().world->Leave(*this);
}

void RigidBody::SetMass(float value)
{
    // An equal mass returns early and spares the world a Refresh.
    if (!Physics::Current().world->IsSound(*this, {Vec3(value)}) || mass == value) return;
    mass = value;
    Physics::Current().world->Refresh(*this);
}

void RigidBody::SetLinearDamping(float value)
{
    if (Physics::Current().world->IsSound(*this, {Vec3(value)})) linearDamping = value;
}

void RigidBody::SetAngularDamping(float value)
{
    if (Physics::Current().world->IsSound(*this, {Vec3(value)})) angularDamping = value;
}

void RigidBody::SetKinematic(bool value)
{
    if (isKinematic == value) return;
    isKinematic = value;
    Physics::Current().world->Refresh(*this);
}

void RigidBody::SetSettings(const BodySettings& value)
{
    if (settings == value) return;
    settings = value;
    Physics::Current().world->LayersChanged(*this);
}

Vec3 RigidBody::Velocity() const
{
    return FromBullet(state->Body->getLinearVelocity());
}

Vec3 RigidBody::AngularVelocity() const
{
    return FromBullet(state->Body->getAngularVelocity());
}

Vec3 RigidBody::VelocityAt(Vec3 point) const
{
    // Bullet keeps a body's origin at its center of mass, so the turning part is the cross product
    // with the arm from there. Velocity (2, 0, 0), turning (0, 1, 0) and an arm of (1, 0, 0) give
    // (2, 0, -1).
    const Vec3 center = FromBullet(state->Body->getWorldTransform().getOrigin());
    return Velocity() + Cross(AngularVelocity(), point - center);
}

void RigidBody::SetVelocity(Vec3 value)
{
    if (isKinematic || !Physics::Current().world->IsSound(*this, {value})) return;
    state->Body->setLinearVelocity(ToBullet(value));
    // Setting zero doesn't wake the body, so a sleeping one can be stopped again without
    // disturbing its sleep.
    if (value != Vec3(0)) Wake();
}

void RigidBody::SetAngularVelocity(Vec3 value)
{
    if (isKinematic || !Physics::Current().world->IsSound(*this, {value})) return;
    state->Body->setAngularVelocity(ToBullet(value));
    if (value != Vec3(0)) Wake();
}

Vec3 RigidBody::Position() const
{
    // Outside the world the Bullet body isn't asked, and the object's transform gives the answer.
    if (!state->IsInWorld) return GetTransform().Position();
    return FromBullet(Physics::Current().world->PoseOf(*state).getOrigin());
}

Quaternion RigidBody::Rotation() const
{
    if (!state->IsInWorld) return GetTransform().Rotation();
    return FromBullet(Physics::Current().world->PoseOf(*state).getRotation());
}

void RigidBody::SetPose(Vec3 position, Quaternion rotation)
{
    PhysicsWorld& world = *Physics::Current().world;
    if (world.IsSound(*this, position, rotation)) world.SetPose(*state, position, rotation, true);
}

void RigidBody::MoveTo(Vec3 position, Quaternion rotation)
{
    PhysicsWorld& world = *Physics::Current().world;
    if (!world.IsSound(*this, position, rotation)) return;
    // Only a kinematic body in the world travels to the pose; any other is put there as by
    // SetPose.
    if (!isKinematic || !state->IsInWorld)
    {
        world.SetPose(*state, position, rotation, true);
        return;
    }
    // Read before SetPose, which gives the body its new place; afterwards the start of the
    // movement would be lost.
    const btTransform before = state->Body->getInterpolationWorldTransform();
    world.SetPose(*state, position, rotation, false);
    btVector3 velocity, turning;
    // The velocity that covers the way in one step: 0.1 units in a step of 0.02 seconds make 5
    // units per second.
    btTransformUtil::calculateVelocity(before, state->Body->getWorldTransform(), StepLength(), velocity, turning);
    state->Body->setLinearVelocity(velocity);
    state->Body->setAngularVelocity(turning);
}

void RigidBody::AddForce(Vec3 force, ForceMode mode)
{
    if (isKinematic || !state->IsInWorld || !Physics::Current().world->IsSound(*this, {force})) return;
    // Turns the force into a change of velocity. In mode Force, 10 on a mass of 2 with a step of
    // 0.02 gives 10 * 0.02 * 0.5 = 0.1. Several calls add up.
    if (IsOverTime(mode)) force *= StepLength();
    if (IsByMass(mode)) force *= static_cast<float>(state->Body->getInvMass());
    state->LinearChange += force;
}

Vec3 RigidBody::AngularChange(Vec3 torque, ForceMode mode) const
{
    if (IsOverTime(mode)) torque *= StepLength();
    // The inverse inertia is taken in world space, as the torque is, so it fits the body's present
    // rotation.
    if (IsByMass(mode)) torque = FromBullet(state->Body->getInvInertiaTensorWorld() * ToBullet(torque));
    return torque;
}

void RigidBody::AddTorque(Vec3 torque, ForceMode mode)
{
    if (isKinematic || !state->IsInWorld || !Physics::Current().world->IsSound(*this, {torque})) return;
    state->AngularChange += AngularChange(torque, mode);
}

void RigidBody::AddForceAt(Vec3 force, Vec3 point, ForceMode mode)
{
    // The point is tested together with the force, so a bad point stops the whole call before
    // AddForce has added its half.
    if (isKinematic || !state->IsInWorld || !Physics::Current().world->IsSound(*this, {force, point})) return;
    AddForce(force, mode);
    // Whatever the mass: the push on a body of this shape that weighs 1.
    const float weight = IsByMass(mode) ? 1 : 1 / static_cast<float>(state->Body->getInvMass());
    const Vec3 arm = point - FromBullet(state->Body->getWorldTransform().getOrigin());
    // Modes that ignore mass still need the inertia for turning, so the force is first multiplied
    // by the mass and then treated as one that counts it. With mass 4 an acceleration of 3 turns
    // the body like a force of 12.
    const ForceMode byMass = IsOverTime(mode) ? ForceMode::Force : ForceMode::Impulse;
    state->AngularChange += AngularChange(Cross(arm, force) * weight, byMass);
}

void RigidBody::AddExplosion(Vec3 center, float strength, float radius, float lift, ForceMode mode)
{
    if (isKinematic || !state->IsInWorld ||
        !Physics::Current().world->IsSound(*this, {center, Vec3(strength, radius, lift)}))
        return;
    // The push acts at the point of the solid colliders nearest to the center. Triggers don't
    // count, and a body without solids is hit at its position.
    Vec3 nearest = Position();
    float distance = std::numeric_limits<float>::max();
    for (const ColliderState* collider : state->Solids)
    {
        if (!collider->Shape) continue;
        const Vec3 point = collider->Owner->ClosestPoint(center);
        if (const float away = Distance(point, center); away < distance) distance = away, nearest = point;
    }
    if (state->Solids.empty()) distance = Distance(nearest, center);
    // The strength falls evenly with distance: at 4 of a radius of 10 it is 0.6, and from 10 on
    // nothing is left. A radius of 0 or less means full strength at any distance.
    const float part = radius > 0 ? 1 - distance / radius : 1;
    if (part <= 0) return;
    // Lift lowers the center for the direction only, not for the distance. With the center at the
    // origin, the nearest point at (3, 0, 0) and a lift of 4, the push goes along (0.6, 0.8, 0).
    Vec3 direction = NormalizeOrZero(nearest - (center - Vec3(0, lift, 0)));
    // Without lift, a center inside a solid box or ball is its own nearest point and leaves no
    // direction, so the push goes up.
    if (direction == Vec3(0)) direction = Vec3(0, 1, 0);
    AddForceAt(direction * (strength * part), nearest, mode);
}

Vec3 RigidBody::CenterOfMass() const
{
    // A center that was set wins over the one in the mass frame.
    return centerOfMass ? *centerOfMass : FromBullet(state->MassFrame.getOrigin());
}

void RigidBody::SetCenterOfMass(std::optional<Vec3> value)
{
    if (value && !Physics::Current().world->IsSound(*this, {*value})) return;
    // An empty value goes back to the computed center. Outside the world there is nothing to
    // rebuild yet.
    centerOfMass = value;
    if (state->IsInWorld) Physics::Current().world->Rebuild(*state);
}

void RigidBody::Sleep()
{
    if (!state->IsInWorld || isKinematic) return;
    // Collected pushes are dropped along with the velocity, so none from before the call is left
    // to act later.
    state->LinearChange = state->AngularChange = Vec3(0);
    state->Body->setLinearVelocity(btVector3(0, 0, 0));
    state->Body->setAngularVelocity(btVector3(0, 0, 0));
    // Forced, because Bullet's plain setter leaves a body alone whose deactivation is disabled.
    state->Body->forceActivationState(ISLAND_SLEEPING);
}

void RigidBody::Wake()
{
    if (state->IsInWorld && !isKinematic) state->Wake();
}

bool RigidBody::IsSleeping() const
{
    return state->IsInWorld && !state->Body->isActive();
}

void RigidBody::SweepAll(Vec3 direction, float distance, const LookFor& what, std::vector<Hit>& hits)
{
    hits.clear();
    const PhysicsWorld& world = *Physics::Current().world;
    const Vec3 unit = NormalizeOrZero(direction);
    if (!state->IsInWorld || unit == Vec3(0) || !(distance > 0)) return;
    const float length = world.Reach(Position(), distance);
    const Vec3 way = unit * length;
    const auto sweep = [&](const ColliderState& own) {
        if (!own.Shape) return;
        const Placed moving = world.Place(own);
        btVector3 low, high;
        moving.Shape->getAabb(moving.Pose, low, high);
        // The search starts from the middle of the collider's box, which needn't be the origin of
        // its shape.
        const Vec3 middle = FromBullet(low + high) * 0.5f, half = FromBullet(high - low) * 0.5f;
        world.Along(middle, way, half, what, [&](ColliderState& other) {
            // Colliders of the same body are skipped, or the body would run into itself.
            if (other.Body == state.get() || !other.Shape) return;
            // Several colliders of this body can meet the same other one. The list keeps one hit
            // for each, so an earlier one is looked up by id.
            const auto known = std::ranges::find(hits, other.Owner->InstanceId(),
                                                 [](const Hit& hit) { return hit.Collider.InstanceId(); });
            // An earlier hit limits the search: at distance 5 on a length of 20 the reach is 0.25,
            // so a touch farther away can't replace it.
            const float reach = known == hits.end() ? 1 : known->Distance / length;
            const auto touch = SweepShape(world.Place(other), moving, way, reach);
            if (!touch) return;
            if (known == hits.end())
                hits.push_back(HitOf(other, *touch, length));
            else
                *known = HitOf(other, *touch, length);
        });
    };
    for (const ColliderState* own : state->Solids)
        sweep(*own);
    // The body's own triggers sweep as well; what they may find is still decided by the caller's
    // filter.
    for (const ColliderState* own : state->Triggers)
        sweep(*own);
    PhysicsWorld::SortNearestFirst(hits);
}

void RigidBody::Mark(Marks<RigidBody>& marks)
{
    marks.OnlyOne();
    // Zero itself is allowed here, as for both dampings.
    marks[&RigidBody::mass].AtLeast(0);
    marks[&RigidBody::linearDamping].AtLeast(0);
    marks[&RigidBody::angularDamping].AtLeast(0);
}

} // namespace Engine
