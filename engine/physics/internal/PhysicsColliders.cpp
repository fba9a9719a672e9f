// How colliders come into the world, and follow their objects there.

#include "engine/physics/Collider.h"
#include "engine/physics/internal/PhysicsWorld.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

#include <algorithm>

namespace Engine
{

namespace
{

/// Give or take what floats lose far from the middle of the world.
bool IsSamePlace(const btTransform& a, const btTransform& b)
{
    // Squared, to be compared with squared lengths without a root: a shift of 0.00005 gives
    // 2.5e-9, which is below 1e-8 and counts as no movement.
    constexpr btScalar slack2 = btScalar(1e-4 * 1e-4);
    for (int row = 0; row < 3; row++)
        if ((a.getBasis()[row] - b.getBasis()[row]).length2() > slack2) return false;
    return (a.getOrigin() - b.getOrigin()).length2() <= slack2;
}

bool IsSameScale(Vec3 a, Vec3 b)
{
    // Relative to the scale, so a length of 100 may differ by 0.001. Against the 0 that Shape
    // leaves after a refusal, any other scale differs, which brings about the new attempt.
    return Distance(a, b) <= 1e-5f * Length(b);
}

/// A mesh counts as its hull when it is a trigger or when forces move it.
bool NeedsHull(const Collider& collider)
{
    const Ref<RigidBody> body = collider.Body();
    return collider.IsTrigger() || (body && !body->IsKinematic());
}

} // namespace

RigidBody* PhysicsWorld::BodyFor(const Collider& collider) const
{
    RigidBody* body = collider.Object().GetInParents<RigidBody>();
    // A body outside the world is passed over and the search goes on from its parent object, so a
    // collider can belong to a body further up.
    while (body && !(body->state && body->state->IsInWorld))
    {
        SceneObject* above = body->Object().Parent();
        body = above ? above->GetInParents<RigidBody>() : nullptr;
    }
    return body;
}

void PhysicsWorld::FindBody(Collider& collider)
{
    const RigidBody* body = BodyFor(collider);
    // Reshaping costs the body its contacts, so it is done only when the collider really belongs
    // elsewhere.
    if (collider.state->IsInWorld && (body ? body->state.get() : nullptr) != collider.state->Body) Reshape(collider);
}

void PhysicsWorld::Enter(Collider& collider)
{
    ColliderState& state = *collider.state;
    if (state.IsInWorld) return;
    state.IsInWorld = true;
    // A new number for each stay. It orders the two sides of a pair and lets CallListeners
    // recognise a collider that has left and come back.
    state.Arrival = ++arrivals;
    colliders.push_back(&state);
    Put(state);
}

void PhysicsWorld::Leave(Collider& collider)
{
    ColliderState& state = *collider.state;
    if (!state.IsInWorld) return;
    Lift(state);
    state.IsInWorld = false;
    std::erase(colliders, &state);
    // A collider that goes while its object stays active still has its exits told there; an
    // inactive object hears nothing more.
    if (!collider.Object().IsActive()) ForgetListeners(collider);
    if (colliders.empty() && bodies.empty()) Restart();
}

void PhysicsWorld::Reshape(Collider& collider)
{
    // Arrival and IsInWorld stay as they are, so for the listeners a contact goes on through a
    // change of shape.
    Lift(*collider.state);
    Put(*collider.state);
}

void PhysicsWorld::Shape(ColliderState& collider)
{
    const Collider& owner = *collider.Owner;
    const Transform& transform = owner.GetTransform();
    const Vec3 scale = transform.LossyScale();
    // Bullet holds plain pointers to the shape, so Lift must have taken the collider out before
    // this.
    collider.Shape.reset();
    collider.Scale = Vec3(0); // what is refused is looked at again with the next movement
    if (!IsSound(owner, transform.Position(), transform.Rotation()) || !IsSound(owner, {scale})) return;

    Vec3 center{0};
    std::unique_ptr<btCollisionShape> shape = owner.MakeShape(scale, NeedsHull(owner), center);
    if (shape)
    {
        btVector3 low, high;
        shape->getAabb(btTransform(btQuaternion::getIdentity(), ToBullet(center)), low, high);
        // Refused with Scale still 0. A collider that makes no shape at all does get its scale
        // noted below, and so is not tried again until the scale changes.
        if (!IsSound(owner, {FromBullet(low), FromBullet(high)}, EndOfWorld)) return;
        shape->setUserPointer(&collider);
    }
    collider.Scale = scale;
    collider.Shape = std::move(shape);
    collider.Center = ToBullet(center);
    // Needs Center from just above and Body, which Put sets before it calls this.
    collider.Local = LocalPlace(collider);
}

btTransform PhysicsWorld::LocalPlace(const ColliderState& collider) const
{
    const btTransform offset(btQuaternion::getIdentity(), collider.Center);
    // On the body's own object the offset is taken as it is, free of the rounding that going
    // through two world poses would bring.
    if (!collider.Body || &collider.Body->Owner.Object() == &collider.Owner->Object()) return offset;
    // With the body at (5, 0, 0), the collider at (7, 0, 0) and a centre of (0, 1, 0), all
    // unturned, this gives (2, 1, 0). Both poses come from the transforms, so they belong to the
    // same moment.
    return PoseOfObject(collider.Body->Owner).inverseTimes(PoseOfObject(*collider.Owner) * offset);
}

void PhysicsWorld::Put(ColliderState& collider)
{
    collider.Layer = collider.Owner->Object().Layer();
    collider.IsTrigger = collider.Owner->IsTrigger();
    RigidBody* body = BodyFor(*collider.Owner);
    collider.Body = body ? body->state.get() : nullptr;
    Shape(collider);
    collider.Version = collider.Owner->GetTransform().Version();
    // Solid colliders become children of the body's compound shape and get no Bullet object.
    // Triggers and colliders without a body get one each.
    if (collider.Body && !collider.IsTrigger)
    {
        collider.Body->Solids.push_back(&collider);
        Rebuild(*collider.Body);
        WakeAround(collider);
        return;
    }
    // Listed even when its shape was refused, so that Write and Lift still find it.
    if (collider.Body) collider.Body->Triggers.push_back(&collider);
    if (!collider.Shape) return;
    collider.Object = std::make_unique<btCollisionObject>();
    btCollisionObject& object = *collider.Object;
    object.setCollisionShape(collider.Shape.get());
    object.setUserPointer(&collider);
    object.setUserIndex(0);
    object.setCollisionFlags(btCollisionObject::CF_STATIC_OBJECT | btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK |
                             (collider.IsTrigger ? btCollisionObject::CF_NO_CONTACT_RESPONSE : 0));
    object.setWorldTransform(Place(collider).Pose);
    object.forceActivationState(ISLAND_SLEEPING); // else whatever lies on it is looked at in every step
    world->addCollisionObject(&object);
    // Only now does the object have the broadphase box that WakeAround searches.
    WakeAround(collider);
}

void PhysicsWorld::Lift(ColliderState& collider)
{
    // Comes first, while the collider still has its body or object and with it the box to search.
    WakeAround(collider);
    if (collider.Body)
    {
        std::erase(collider.Body->Triggers, &collider);
        // Rebuild takes the shape out of the compound while it still exists; Shape frees it only
        // later.
        if (std::erase(collider.Body->Solids, &collider)) Rebuild(*collider.Body);
        collider.Body = nullptr;
    }
    if (collider.Object)
    {
        world->removeCollisionObject(collider.Object.get());
        collider.Object.reset();
    }
}

Placed PhysicsWorld::Place(const ColliderState& collider) const
{
    // With a body the simulated pose counts, not the transform, which may show a place between two
    // steps.
    const btTransform base = collider.Body ? PoseOf(*collider.Body) : PoseOfObject(*collider.Owner);
    return {collider.Shape.get(), base * collider.Local};
}

Placed PhysicsWorld::PlaceAt(const Collider& collider, const btTransform& pose,
                             std::unique_ptr<btCollisionShape>& shape) const
{
    Vec3 center;
    // The result only points to the shape, so the caller has to keep the owner it passed in for as
    // long as it uses the place.
    shape = collider.MakeShape(collider.GetTransform().LossyScale(), NeedsHull(collider), center);
    return {shape.get(), pose * btTransform(btQuaternion::getIdentity(), ToBullet(center))};
}

const btBoxShape& PhysicsWorld::Probe(Vec3 halfSize)
{
    constexpr float leastHalf = 1e-4f; // what has no thickness has no faces
    // One box serves all callers, so a result holds only until the next call. A half size of (1,
    // 0, 1) becomes (1, 0.0001, 1).
    probe.Resize(Max(halfSize, Vec3(leastHalf)));
    return probe;
}

void PhysicsWorld::Take(ColliderState& collider)
{
    const Transform& transform = collider.Owner->GetTransform();
    // Layer and scale cannot be changed in place: the collider is lifted and put back, which also
    // drops its old pairs.
    if (collider.Layer != collider.Owner->Object().Layer())
    {
        Reshape(*collider.Owner);
        return;
    }
    if (collider.Version == transform.Version()) return;
    // Noted before the checks below, so that a movement is looked at once, whatever comes of it.
    collider.Version = transform.Version();
    const bool isSound = IsSound(*collider.Owner, transform.Position(), transform.Rotation());
    if (!isSound || !IsSameScale(transform.LossyScale(), collider.Scale))
    {
        Reshape(*collider.Owner);
        return;
    }
    if (collider.Body)
    {
        const btTransform local = LocalPlace(collider);
        // Colliders below a body get a new Version when the body's object moves, though their
        // place within it is the same.
        if (IsSamePlace(local, collider.Local)) return; // the body was moved as a whole
        collider.Local = local;
        if (!collider.IsTrigger)
        {
            // The shapes are the same and only one has moved, so the centre of mass is worked out
            // again without building the compound anew.
            Balance(*collider.Body);
            collider.Body->Wake();
            world->updateSingleAabb(collider.Body->Body.get());
            return;
        }
    }
    if (!collider.Object) return;
    btCollisionObject& object = *collider.Object;
    // Called before and after the move, since it searches around the current box: first for what
    // lay on the old place, then for what is met at the new one.
    WakeAround(collider);
    object.setWorldTransform(Place(collider).Pose);
    object.setInterpolationWorldTransform(object.getWorldTransform());
    world->updateSingleAabb(&object);
    WakeAround(collider);
}

void PhysicsWorld::ForgetPairs(btCollisionObject& object)
{
    // First the contact data kept for the pairs is freed, then the pairs go, then the object
    // enters the broadphase afresh, so that pairs are formed under its present flags and layer.
    broadphase->getOverlappingPairCache()->cleanProxyFromPairs(object.getBroadphaseHandle(), dispatcher.get());
    broadphase->getOverlappingPairCache()->removeOverlappingPairsContainingProxy(object.getBroadphaseHandle(),
                                                                                 dispatcher.get());
    world->refreshBroadphaseProxy(&object);
}

void PhysicsWorld::WakeAround(const ColliderState& changed)
{
    const btCollisionObject* object = changed.Body ? changed.Body->Body.get() : changed.Object.get();
    // Triggers hold nothing up, so nobody needs waking for them.
    if (changed.IsTrigger || !object || !object->getBroadphaseHandle()) return;
    // Resting bodies may lie a hair apart, and the wider box still finds them.
    const btVector3 margin(0.02f, 0.02f, 0.02f);
    const btBroadphaseProxy& around = *object->getBroadphaseHandle();
    InBox(around.m_aabbMin - margin, around.m_aabbMax + margin, LookFor{}, [&](ColliderState& collider) {
        if (collider.Body && !collider.Body->Body->isStaticOrKinematicObject() && MayMeet(changed, collider))
            collider.Body->Wake();
    });
}

} // namespace Engine
