// What a fixed step does: take over what code has moved, simulate, and show the new places.

#include "engine/physics/Collider.h"
#include "engine/physics/internal/PhysicsWorld.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

#include <algorithm>

namespace Engine
{

namespace
{

constexpr float MostSpeed = 1e4f, MostTurning = 1e3f; // sums and products of them stay numbers

} // namespace

/// An object at a place that is none goes back to where its body is.
bool PhysicsWorld::HasSoundPlace(BodyState& body)
{
    Transform& transform = body.Owner.GetTransform();
    if (IsSound(body.Owner, transform.Position(), transform.Rotation())) return true;
    const btTransform pose = PoseOf(body);
    transform.SetPose(FromBullet(pose.getOrigin()), FromBullet(pose.getRotation()));
    return false;
}

void PhysicsWorld::Take(BodyState& body)
{
    const Transform& transform = body.Owner.GetTransform();
    if (body.Version != transform.Version())
    {
        if (HasSoundPlace(body)) SetPose(body, transform.Position(), transform.Rotation(), true);
        body.Version = transform.Version();
        return;
    }
    if (!body.ShowsBetween) return;
    WritePose(body);
    body.ShowsBetween = false;
}

void PhysicsWorld::TakeTransforms()
{
    for (std::size_t i = 0; i < bodies.size(); i++)
        Take(*bodies[i]);
    for (std::size_t i = 0; i < colliders.size(); i++)
        Take(*colliders[i]);
}

void PhysicsWorld::ApplyForces(BodyState& body, float step)
{
    btRigidBody& native = *body.Body;
    if (!body.HasMoved) body.Before = PoseOf(body);
    const bool pushed = body.LinearChange != Vec3(0) || body.AngularChange != Vec3(0);
    if (pushed && !IsSound(body.Owner, {body.LinearChange, body.AngularChange}))
        body.LinearChange = body.AngularChange = Vec3(0);
    else if (pushed)
        body.Wake();
    if (native.isActive() && !native.isKinematicObject())
    {
        Vec3 velocity = FromBullet(native.getLinearVelocity()) + std::exchange(body.LinearChange, Vec3(0));
        if (body.Owner.Settings().UseGravity) velocity += Settings->Gravity * step;
        velocity *= std::max(0.0f, 1 - body.Owner.LinearDamping() * step);
        const Vec3 turning = (FromBullet(native.getAngularVelocity()) + std::exchange(body.AngularChange, Vec3(0))) *
                             std::max(0.0f, 1 - body.Owner.AngularDamping() * step);
        native.setLinearVelocity(ToBullet(Within(MostSpeed, velocity)));
        native.setAngularVelocity(ToBullet(Within(MostTurning, turning)));
    }
    body.VelocityBefore = body.Owner.Velocity();
    body.AngularBefore = body.Owner.AngularVelocity();
}

void PhysicsWorld::Simulate()
{
    const auto step = static_cast<float>(Clock::Current().FixedDelta());
    for (BodyState* body : bodies)
        ApplyForces(*body, step);
    world->stepSimulation(step, 0);
    for (BodyState* body : bodies)
        KeepInWorld(*body);
    for (BodyState* body : bodies)
        HoldStill(*body, step);
    for (BodyState* body : bodies)
        CatchFastBody(*body);
    world->updateAabbs();
    for (BodyState* body : bodies)
    {
        if (body->Body->isActive()) MoveTriggers(*body);
        if (std::exchange(body->HasMoved, false) || !body->Body->isKinematicObject()) continue;
        body->Body->setLinearVelocity(btVector3(0, 0, 0));
        body->Body->setAngularVelocity(btVector3(0, 0, 0));
        body->Body->forceActivationState(ISLAND_SLEEPING);
    }
    for (BodyState* body : bodies)
        if (body->Body->isActive() && !body->Body->isKinematicObject()) WritePose(*body);
    std::swap(pairs, pairsBefore);
    pairs.clear();
    points.clear();
    FindContacts();
    FindTriggerPairs();
    Tell();
}

/// Whoever falls for ever ends there, and so does what a collision has pushed beyond all measure.
void PhysicsWorld::KeepInWorld(BodyState& body)
{
    btRigidBody& native = *body.Body;
    if (!native.isActive()) return;
    const Vec3 place = FromBullet(native.getWorldTransform().getOrigin());
    const Vec3 movement = body.Owner.Velocity() + body.Owner.AngularVelocity();
    if (IsFinite(movement) && place == Within(EndOfWorld, place)) return;
    native.setWorldTransform(body.Before * body.MassFrame);
    native.setInterpolationWorldTransform(native.getWorldTransform());
    native.setLinearVelocity(btVector3(0, 0, 0));
    native.setAngularVelocity(btVector3(0, 0, 0));
}

/// No solver brings a heap quite to rest: its pieces tremble and creep, and each keeps all others awake. Whoever has
/// stayed in one place for a while is held there and falls asleep more easily. The velocity stays, so that a steady
/// pull adds up and gets the body going.
void PhysicsWorld::HoldStill(BodyState& body, float step)
{
    constexpr float placeSize = 0.03f, heldSpeed = 0.1f, heldTurning = 0.3f;
    btRigidBody& native = *body.Body;
    const Vec3 center = FromBullet(native.getWorldTransform().getOrigin());
    body.StillTime += step;
    if (native.isKinematicObject() || !native.isActive() || Distance(center, body.StillAt) > placeSize)
    {
        body.StillAt = center;
        body.StillTime = 0;
    }
    const float ease = body.IsSettled() ? 2 : 1;
    native.setSleepingThresholds(BodyState::SleepingSpeed * ease, BodyState::SleepingTurning * ease);
    if (!body.IsSettled() || Length(body.Owner.Velocity()) > heldSpeed ||
        Length(body.Owner.AngularVelocity()) > heldTurning)
        return;
    native.setWorldTransform(body.Before * body.MassFrame);
    native.setInterpolationWorldTransform(native.getWorldTransform());
}

/// A body that went through something in one step goes back to where it touched; the next step collides at full speed.
void PhysicsWorld::CatchFastBody(BodyState& body)
{
    btRigidBody& native = *body.Body;
    if (native.isKinematicObject() || !native.isActive() || body.Solids.empty() || !body.Solids[0]->Shape) return;
    const btVector3 start = (body.Before * body.MassFrame).getOrigin();
    const Vec3 from = FromBullet(start), way = FromBullet(native.getWorldTransform().getOrigin() - start);
    const float length = Length(way), half = body.HalfWidth;
    if (!(length > half / 2)) return;

    float reach = 1;
    std::optional<Touch> first;
    Along(from, way, Vec3(half), LookFor{}, [&](ColliderState& other) {
        if (other.Body == &body || !other.Shape || !MayMeet(*body.Solids[0], other)) return;
        const auto touch = SweepBall(Place(other), from, half, way, reach);
        if (!touch) return;
        reach = touch->Share;
        first = touch;
    });
    if (!first || first->Share <= 0) return;
    const float depth = -Dot(way, first->Normal) * (1 - first->Share);
    if (depth <= half / 2) return;
    btTransform back = native.getWorldTransform();
    back.setOrigin(start + ToBullet(way * (first->Share + 0.001f / length)));
    native.setWorldTransform(back);
    native.setInterpolationWorldTransform(back);
}

void PhysicsWorld::ShowPosesBetween()
{
    const auto part = static_cast<float>(Clock::Current().FixedFraction());
    for (BodyState* body : bodies)
    {
        if (!body->Owner.Settings().Interpolate || !body->Body->isActive()) continue;
        if (body->Version != body->Owner.GetTransform().Version()) continue; // code has put it elsewhere
        const btTransform now = PoseOf(*body);
        const Vec3 position = Lerp(FromBullet(body->Before.getOrigin()), FromBullet(now.getOrigin()), part);
        const Quaternion rotation = Slerp(FromBullet(body->Before.getRotation()), FromBullet(now.getRotation()), part);
        Write(*body, position, rotation);
        body->ShowsBetween = true;
    }
}

} // namespace Engine
