// How bodies come into the world, and what their colliders make of them.

#include "engine/physics/Collider.h"
#include "engine/physics/internal/PhysicsWorld.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

#include <algorithm>

namespace Engine
{

namespace
{

// Refresh raises lighter bodies to this mass, because Bullet takes a mass of 0 for a static body.
constexpr float LeastMass = 0.001f;

float HalfWidthOf(const btCollisionShape& shape)
{
    // Half of the thinnest side of the shape's own box: one of 2 by 0.2 by 1 gives 0.1. Rebuild
    // keeps the least of these for the body, and CatchFastBody sweeps a ball of that radius.
    btVector3 low, high;
    shape.getAabb(btTransform::getIdentity(), low, high);
    const btVector3 half = (high - low) * btScalar(0.5);
    return std::min({half.x(), half.y(), half.z()});
}

bool DependsOnMovement(const btCollisionShape& shape)
{
    // Boxes and spheres are the same whether forces move them or not. Other shapes may have to
    // change between mesh and hull, so Refresh makes them anew when a body turns kinematic or
    // back.
    return shape.getShapeType() != BOX_SHAPE_PROXYTYPE && shape.getShapeType() != SPHERE_SHAPE_PROXYTYPE;
}

float VolumeOf(const btCollisionShape& shape)
{
    // Only a rough weight for sharing out the mass: a sphere fills π/6 of its box, so radius 1
    // gives 8 * 0.5236 = 4.19, and whatever is neither box nor sphere counts as its full box.
    btVector3 low, high;
    shape.getAabb(btTransform::getIdentity(), low, high);
    const btVector3 size = high - low;
    const float box = size.x() * size.y() * size.z();
    return shape.getShapeType() == SPHERE_SHAPE_PROXYTYPE ? box * 0.5235988f : box;
}

} // namespace

btTransform PhysicsWorld::PoseOf(const BodyState& body) const
{
    // Bullet keeps a body at its centre of mass, turned to its principal axes. MassFrame is that
    // frame as seen from the object, so taking it off again gives the object's pose. Whoever sets
    // the native transform multiplies by MassFrame in turn.
    return body.Body->getWorldTransform() * body.MassFrame.inverse();
}

void PhysicsWorld::Enter(RigidBody& owner)
{
    BodyState& body = *owner.state;
    if (body.IsInWorld) return;
    body.IsInWorld = true;
    bodies.push_back(&body);
    // Must come before MassFrame is reset, since PoseOf still needs the old one to say where the
    // body was. An object at an unusable place is put back there.
    const btTransform pose = HasSoundPlace(body) ? PoseOfObject(owner) : PoseOf(body);
    body.MassFrame = btTransform::getIdentity(); // of an earlier stay, it would still show in the last digits
    // What a body without any solid shape keeps, as WeighAgain leaves both values alone then.
    body.Inertia = btVector3(1, 1, 1);
    body.Body->setWorldTransform(pose * body.MassFrame);
    body.Body->setInterpolationWorldTransform(body.Body->getWorldTransform());
    body.Body->setSleepingThresholds(BodyState::SleepingSpeed, BodyState::SleepingTurning);
    // With the start of the step and the seen Version both set to this pose, the next step finds
    // neither a movement to sweep nor a transform to take over.
    body.Before = pose;
    body.StillAt = FromBullet(pose.getOrigin());
    body.StillTime = 0;
    body.Version = owner.GetTransform().Version();
    body.ShowsBetween = false;
    body.LinearChange = body.AngularChange = Vec3(0);
    // Flags and mass have to be right before the body is added, because Bullet sorts static and
    // moving bodies at that moment.
    Refresh(owner);
    world->addRigidBody(body.Body.get());

    // Colliders that came earlier stand alone or belong to a body further up. Reshape lets BodyFor
    // choose again, and it finds this body only because IsInWorld is already set.
    std::vector<Collider*> below;
    owner.Object().GetAllInChildren<Collider>(below);
    for (Collider* collider : below)
        if (collider->state->IsInWorld) Reshape(*collider);
}

void PhysicsWorld::Leave(RigidBody& owner)
{
    BodyState& body = *owner.state;
    if (!body.IsInWorld) return;
    // Cleared first, so that BodyFor passes over this body when the colliders are put back below.
    body.IsInWorld = false;
    std::erase(bodies, &body);
    // The object shows a pose between two steps; it is left at the simulated one instead.
    if (body.ShowsBetween)
    {
        const btTransform pose = PoseOf(body);
        owner.GetTransform().SetPose(FromBullet(pose.getOrigin()), FromBullet(pose.getRotation()));
    }
    // A copy, because Lift and Put change both lists during the loop.
    std::vector<ColliderState*> left = body.Solids;
    left.insert(left.end(), body.Triggers.begin(), body.Triggers.end());
    for (ColliderState* collider : left)
    {
        // Active colliders join the next body above or stand alone from now on; the others are
        // only lifted.
        const bool stays = collider->Owner->IsActive();
        Lift(*collider);
        if (stays) Put(*collider);
    }
    // Last, because Lift still needs the body's broadphase entry to wake what touches it.
    world->removeRigidBody(body.Body.get());
    if (colliders.empty() && bodies.empty()) Restart();
}

void PhysicsWorld::Refresh(RigidBody& owner)
{
    BodyState& body = *owner.state;
    btRigidBody& native = *body.Body;
    const bool wasKinematic = native.isKinematicObject();
    // Built from nothing each time, which also drops the static flag that a mass of 0 has left.
    int flags = btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK;
    if (owner.IsKinematic()) flags |= btCollisionObject::CF_KINEMATIC_OBJECT;
    if (!owner.Settings().DetectCollisions) flags |= btCollisionObject::CF_NO_CONTACT_RESPONSE;
    const bool changed = native.getCollisionFlags() != flags;
    native.setCollisionFlags(flags);
    if (owner.IsKinematic())
    {
        native.setMassProps(0, btVector3(0, 0, 0));
        native.setCollisionFlags(flags); // a mass of 0 makes it static
        native.setLinearVelocity(btVector3(0, 0, 0));
        native.setAngularVelocity(btVector3(0, 0, 0));
        // Pushes gathered so far are dropped, or they would all break loose once the body is moved
        // by forces again.
        body.LinearChange = body.AngularChange = Vec3(0);
    }
    else
    {
        const float mass = std::max(owner.Mass(), LeastMass);
        // Inertia is kept for a mass of 1, so a new mass needs no new weighing: (1, 2, 2) at mass
        // 3 becomes (3, 6, 6).
        native.setMassProps(mass, body.Inertia * mass);
        native.setCollisionFlags(flags);
        native.updateInertiaTensor();
        // A body released from kinematic starts at rest, without the speed Bullet worked out from
        // its last movement. Simulate may have put it to sleep, hence the forced state.
        if (wasKinematic)
        {
            native.setLinearVelocity(btVector3(0, 0, 0));
            native.setAngularVelocity(btVector3(0, 0, 0));
            native.forceActivationState(ACTIVE_TAG);
            body.Wake();
        }
    }
    if (changed && wasKinematic != owner.IsKinematic())
    {
        // Reshape reorders Solids, hence the copy. It also comes back here through Rebuild and
        // Balance, but by then the flags agree, so the inner call stops short of this block.
        const std::vector<ColliderState*> solids = body.Solids;
        for (ColliderState* collider : solids)
            if (collider->Shape && DependsOnMovement(*collider->Shape)) Reshape(*collider->Owner);
    }
    if (changed && body.IsInWorld && native.getBroadphaseHandle()) ForgetPairs(native);
}

void PhysicsWorld::LayersChanged(RigidBody& owner)
{
    Refresh(owner);
    BodyState& body = *owner.state;
    if (!body.IsInWorld) return;
    // Refresh drops the pairs only when flags have changed, and a new layer changes none.
    ForgetPairs(*body.Body);
    body.Wake();
}

void PhysicsWorld::WeighAgain(BodyState& body)
{
    // Expects the children placed relative to the object, as Balance does first. Volumes become
    // shares of a total mass of 1: boxes of 1 and 3 weigh 0.25 and 0.75. The tiny least volume
    // keeps the total above 0 for flat shapes.
    masses.clear();
    btScalar total = 0;
    for (int i = 0; i < body.Shape.getNumChildShapes(); i++)
        total += masses.emplace_back(std::max(VolumeOf(*body.Shape.getChildShape(i)), 1e-9f));
    if (masses.empty()) return;
    for (btScalar& mass : masses)
        mass /= total;
    btTransform principal;
    btVector3 inertia;
    body.Shape.calculatePrincipalAxisTransform(masses.data(), principal, inertia);
    if (body.Owner.centerOfMass)
    {
        // The same colliders turn harder about another centre.
        const btVector3 away = (ToBullet(*body.Owner.centerOfMass) - principal.getOrigin()) * principal.getBasis();
        // The parallel axis rule for a mass of 1, along the principal axes: a centre moved by (2,
        // 0, 0) adds (0, 4, 4).
        inertia += btVector3(1, 1, 1) * away.length2() - away * away;
        principal.setOrigin(ToBullet(*body.Owner.centerOfMass));
    }
    body.MassFrame = principal;
    body.Inertia = inertia;
}

void PhysicsWorld::Rebuild(BodyState& body)
{
    while (body.Shape.getNumChildShapes() > 0)
        body.Shape.removeChildShapeByIndex(body.Shape.getNumChildShapes() - 1);
    // An absent collider has no place among the children, whose numbers are those of Solids: it goes to the end.
    std::ranges::partition(body.Solids, [](const ColliderState* collider) { return collider->Shape != nullptr; });
    // Stays this large for a body without shapes, which CatchFastBody leaves out anyway.
    body.HalfWidth = std::numeric_limits<float>::max();
    for (const ColliderState* collider : body.Solids)
    {
        if (!collider->Shape) break;
        body.Shape.addChildShape(collider->Local, collider->Shape.get());
        body.HalfWidth = std::min(body.HalfWidth, HalfWidthOf(*collider->Shape));
    }
    // The children still lie relative to the object; this moves them to the centre of mass.
    Balance(body);
    if (!body.Body->getBroadphaseHandle()) return;
    ForgetPairs(*body.Body);
    body.Wake();
}

void PhysicsWorld::Balance(BodyState& body)
{
    // Read with the old MassFrame. The object must stay where it is while the centre of mass moves
    // inside it.
    const btTransform pose = PoseOf(body);
    const auto place = [&](const btTransform& origin) {
        for (int i = 0; i < body.Shape.getNumChildShapes(); i++)
            body.Shape.updateChildTransform(i, origin * body.Solids[i]->Local, false);
    };
    // Twice placed: first about the object for weighing, then about the new centre of mass, which
    // Bullet expects at the origin. The box around all is worked out once, after the last move.
    place(btTransform::getIdentity());
    WeighAgain(body);
    place(body.MassFrame.inverse());
    body.Shape.recalculateLocalAabb();

    // Refresh stops a kinematic body, so both velocities are kept here and given back after it.
    const btVector3 velocity = body.Body->getLinearVelocity(), turning = body.Body->getAngularVelocity();
    body.Body->setWorldTransform(pose * body.MassFrame);
    body.Body->setInterpolationWorldTransform(body.Body->getWorldTransform());
    Refresh(body.Owner);
    body.Body->setLinearVelocity(velocity);
    body.Body->setAngularVelocity(turning);
}

void PhysicsWorld::SetPose(BodyState& body, Vec3 position, Quaternion rotation, bool jump)
{
    if (!body.IsInWorld)
    {
        body.Owner.GetTransform().SetPose(position, rotation);
        return;
    }
    Write(body, position, rotation);
    body.ShowsBetween = false;
    const btTransform pose(ToBullet(rotation).normalized(), ToBullet(position));
    btRigidBody& native = *body.Body;
    // A jump leaves no way behind it. Otherwise the first move since the last step notes where it
    // began: from 0 to 1 and then to 3, Before stays at 0.
    if (jump)
        body.Before = pose;
    else if (!std::exchange(body.HasMoved, true))
        body.Before = PoseOf(body);
    native.setWorldTransform(pose * body.MassFrame);
    // Without a jump the old value stays, since Bullet works out a kinematic body's velocity from
    // the difference, and that velocity carries others along.
    if (jump) native.setInterpolationWorldTransform(native.getWorldTransform());
    native.updateInertiaTensor();
    if (native.isKinematicObject())
        native.forceActivationState(ACTIVE_TAG);
    else
        body.Wake();
    world->updateSingleAabb(&native);
    // Triggers are Bullet objects of their own and do not follow the body by themselves.
    MoveTriggers(body);
}

void PhysicsWorld::Write(BodyState& body, Vec3 position, Quaternion rotation)
{
    // A collider that code has moved within its body is taken over first; the new Version numbers
    // below would hide that movement. The search starts again each time, because Take may reorder
    // the lists.
    const auto wasMoved = [](const ColliderState* collider) {
        return collider->Version != collider->Owner->GetTransform().Version();
    };
    const std::array parts = {&body.Solids, &body.Triggers};
    for (const std::vector<ColliderState*>* list : parts)
        for (auto moved = std::ranges::find_if(*list, wasMoved); moved != list->end();
             moved = std::ranges::find_if(*list, wasMoved))
            Take(**moved);

    Transform& transform = body.Owner.GetTransform();
    // Who rides on another object is there already, and would drift by rounding.
    if (transform.Position() != position || transform.Rotation() != rotation) transform.SetPose(position, rotation);
    // Marks the movement as our own. Otherwise Take would see it as a jump made by code.
    body.Version = transform.Version();
    for (const std::vector<ColliderState*>* list : parts)
        for (ColliderState* collider : *list)
            collider->Version = collider->Owner->GetTransform().Version();
}

void PhysicsWorld::WritePose(BodyState& body)
{
    const btTransform pose = PoseOf(body);
    Write(body, FromBullet(pose.getOrigin()), FromBullet(pose.getRotation()));
}

void PhysicsWorld::MoveTriggers(BodyState& body)
{
    for (ColliderState* collider : body.Triggers)
    {
        if (!collider->Object) continue;
        collider->Object->setWorldTransform(Place(*collider).Pose);
        world->updateSingleAabb(collider->Object.get());
    }
}

} // namespace Engine
