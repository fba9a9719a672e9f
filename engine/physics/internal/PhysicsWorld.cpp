#include "engine/physics/internal/PhysicsWorld.h"

#include "engine/core/Log.h"
#include "engine/host/Application.h"
#include "engine/physics/Collider.h"
#include "engine/physics/internal/HullContacts.h"
#include "engine/physics/internal/MeshContacts.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

#include <BulletCollision/CollisionDispatch/btCompoundCollisionAlgorithm.h>
#include <BulletCollision/CollisionDispatch/btCompoundCompoundCollisionAlgorithm.h>
#include <algorithm>
#include <array>
#include <limits>

extern btScalar gDeactivationTime;

namespace Engine
{

namespace
{

constexpr float LeastMass = 0.001f;
constexpr float EndOfWorld = 1e6f; // metres from its middle; further out, numbers are too coarse for any touch
constexpr float MostSpeed = 1e4f, MostTurning = 1e3f;          // sums and products of them stay numbers
constexpr float SleepingSpeed = 0.15f, SleepingTurning = 0.4f; // slower bodies fall asleep

btTransform PoseOfObject(const Component& component)
{
    const Transform& transform = component.GetTransform();
    return btTransform(ToBullet(transform.Rotation()), ToBullet(transform.Position()));
}

/// Give or take what floats lose far from the middle of the world.
bool IsSamePlace(const btTransform& a, const btTransform& b)
{
    constexpr btScalar slack2 = btScalar(1e-4 * 1e-4);
    for (int row = 0; row < 3; row++)
        if ((a.getBasis()[row] - b.getBasis()[row]).length2() > slack2) return false;
    return (a.getOrigin() - b.getOrigin()).length2() <= slack2;
}

bool IsSameScale(Vec3 a, Vec3 b)
{
    return Distance(a, b) <= 1e-5f * Length(b);
}

std::uint64_t PairKey(int a, int b)
{
    return static_cast<std::uint64_t>(static_cast<std::uint32_t>(std::min(a, b))) << 32 |
           static_cast<std::uint32_t>(std::max(a, b));
}

float HalfWidthOf(const btCollisionShape& shape)
{
    btVector3 low, high;
    shape.getAabb(btTransform::getIdentity(), low, high);
    const btVector3 half = (high - low) * btScalar(0.5);
    return std::min({half.x(), half.y(), half.z()});
}

/// A mesh counts as its hull when it is a trigger or when forces move it.
bool NeedsHull(const Collider& collider)
{
    const Ref<RigidBody> body = collider.Body();
    return collider.IsTrigger() || (body && !body->IsKinematic());
}

bool DependsOnMovement(const btCollisionShape& shape)
{
    return shape.getShapeType() != BOX_SHAPE_PROXYTYPE && shape.getShapeType() != SPHERE_SHAPE_PROXYTYPE;
}

Vec3 Within(float most, Vec3 value)
{
    return Max(Min(value, Vec3(most)), Vec3(-most));
}

float VolumeOf(const btCollisionShape& shape)
{
    btVector3 low, high;
    shape.getAabb(btTransform::getIdentity(), low, high);
    const btVector3 size = high - low;
    const float box = size.x() * size.y() * size.z();
    return shape.getShapeType() == SPHERE_SHAPE_PROXYTYPE ? box * 0.5235988f : box;
}

} // namespace

Hit HitOf(const ColliderState& collider, const Touch& touch, float length)
{
    Hit hit;
    hit.Collider = *collider.Owner;
    if (collider.Body) hit.Body = collider.Body->Owner;
    hit.Distance = touch.Share * length;
    hit.Point = touch.Point;
    hit.Normal = touch.Normal;
    return hit;
}

void SortNearestFirst(std::vector<Hit>& hits)
{
    std::ranges::sort(hits, {}, [](const Hit& hit) { return std::pair(hit.Distance, hit.Collider.InstanceId()); });
}

BodyState::BodyState(RigidBody& owner)
    : Owner(owner), Body(std::make_unique<btRigidBody>(1, nullptr, &Shape, btVector3(1, 1, 1)))
{
    Body->setUserPointer(this);
    Body->setUserIndex(1);
    Body->setSleepingThresholds(SleepingSpeed, SleepingTurning);
    Body->setFlags(BT_DISABLE_WORLD_GRAVITY);
}

/// Coarse: whether any collider of one object may touch any of the other's. Triggers never meet here.
class PhysicsWorld::LayerFilter final : public btOverlapFilterCallback
{
public:
    explicit LayerFilter(const PhysicsWorld& world) : world(world) {}

    bool needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const override
    {
        const auto* one = static_cast<const btCollisionObject*>(a->m_clientObject);
        const auto* other = static_cast<const btCollisionObject*>(b->m_clientObject);
        if (one->isStaticOrKinematicObject() && other->isStaticOrKinematicObject()) return false;
        if (!one->hasContactResponse() || !other->hasContactResponse()) return false;
        const std::span<ColliderState* const> ones = CollidersOf(*one), others = CollidersOf(*other);
        return std::ranges::any_of(ones, [&](const ColliderState* mine) {
            return std::ranges::any_of(others,
                                       [&](const ColliderState* theirs) { return world.MayMeet(*mine, *theirs); });
        });
    }

private:
    const PhysicsWorld& world;
};

/// Bullet's usual ways to meet, but ours for meshes and for pieces with few edges.
class PhysicsWorld::Configuration final : public btDefaultCollisionConfiguration
{
public:
    Configuration() : btDefaultCollisionConfiguration(Sizes())
    {
        hulls.Usual = btDefaultCollisionConfiguration::getCollisionAlgorithmCreateFunc(CONVEX_HULL_SHAPE_PROXYTYPE,
                                                                                       CONVEX_HULL_SHAPE_PROXYTYPE);
    }

    btCollisionAlgorithmCreateFunc* getCollisionAlgorithmCreateFunc(int a, int b) override
    {
        if (a == FAST_CONCAVE_MESH_PROXYTYPE && btBroadphaseProxy::isConvex(b)) return &meshes;
        if (b == FAST_CONCAVE_MESH_PROXYTYPE && btBroadphaseProxy::isConvex(a)) return &meshes;
        const auto isFlat = [](int type) { return type == CONVEX_HULL_SHAPE_PROXYTYPE || type == BOX_SHAPE_PROXYTYPE; };
        if (isFlat(a) && isFlat(b)) return &hulls;
        return btDefaultCollisionConfiguration::getCollisionAlgorithmCreateFunc(a, b);
    }

private:
    static btDefaultCollisionConstructionInfo Sizes()
    {
        btDefaultCollisionConstructionInfo info;
        info.m_customCollisionAlgorithmMaxElementSize = std::max(sizeof(MeshContacts), sizeof(HullContacts));
        return info;
    }

    struct MeshMaker final : btCollisionAlgorithmCreateFunc
    {
        btCollisionAlgorithm* CreateCollisionAlgorithm(btCollisionAlgorithmConstructionInfo& info,
                                                       const btCollisionObjectWrapper*,
                                                       const btCollisionObjectWrapper*) override
        {
            void* memory = info.m_dispatcher1->allocateCollisionAlgorithm(sizeof(MeshContacts));
            return new (memory) MeshContacts(*info.m_dispatcher1, Scratch, &PhysicsWorld::CompletePoint);
        }

        MeshContacts::Scratch Scratch;
    } meshes;

    struct HullMaker final : btCollisionAlgorithmCreateFunc
    {
        btCollisionAlgorithm* CreateCollisionAlgorithm(btCollisionAlgorithmConstructionInfo& info,
                                                       const btCollisionObjectWrapper* a,
                                                       const btCollisionObjectWrapper* b) override
        {
            if (!HullContacts::CanServe(*a->getCollisionShape(), *b->getCollisionShape()))
                return Usual->CreateCollisionAlgorithm(info, a, b);
            void* memory = info.m_dispatcher1->allocateCollisionAlgorithm(sizeof(HullContacts));
            return new (memory) HullContacts(*info.m_dispatcher1, Scratch, &PhysicsWorld::CompletePoint);
        }

        btCollisionAlgorithmCreateFunc* Usual = nullptr;
        HullContacts::Scratch Scratch;
    } hulls;
};

PhysicsWorld::PhysicsWorld()
    : Settings(std::make_shared<PhysicsSettings>()), configuration(std::make_unique<Configuration>()),
      dispatcher(std::make_unique<btCollisionDispatcher>(configuration.get())),
      broadphase(std::make_unique<btDbvtBroadphase>()), filter(std::make_unique<LayerFilter>(*this)),
      solver(std::make_unique<btSequentialImpulseConstraintSolver>()),
      world(std::make_unique<btDiscreteDynamicsWorld>(dispatcher.get(), broadphase.get(), solver.get(),
                                                      configuration.get()))
{
    world->setGravity(btVector3(0, 0, 0));
    world->setForceUpdateAllAabbs(false);
    broadphase->getOverlappingPairCache()->setOverlapFilterCallback(filter.get());
    world->getSolverInfo().m_splitImpulsePenetrationThreshold = btScalar(-0.01); // piles come to rest sooner
    gDeactivationTime = btScalar(0.5);
    gCompoundChildShapePairCallback = &PhysicsWorld::MayTouch;
    gCompoundCompoundChildShapePairCallback = &PhysicsWorld::MayTouch;
    gContactAddedCallback = [](btManifoldPoint& point, const btCollisionObjectWrapper* a, int, int,
                               const btCollisionObjectWrapper* b, int, int) {
        CompletePoint(point, *a, *b);
        return true;
    };

    Application& application = Application::Current();
    fixedStart = application.On(FrameStep::FixedStart, [this] { TakeTransforms(); });
    physics = application.On(FrameStep::Physics, [this] {
        TakeTransforms();
        Simulate();
    });
    fixedEnd = application.On(FrameStep::FixedEnd, [this] { ShowPosesBetween(); });
}

PhysicsWorld::~PhysicsWorld() = default;

// Who meets whom

bool PhysicsWorld::MayMeet(const ColliderState& a, const ColliderState& b) const
{
    const auto layers = [](const ColliderState& collider, LayerMask BodySettings::* mask) {
        return collider.Body ? collider.Body->Owner.Settings().*mask : LayerMask::None();
    };
    if (layers(a, &BodySettings::ExcludeLayers).Contains(b.Layer)) return false;
    if (layers(b, &BodySettings::ExcludeLayers).Contains(a.Layer)) return false;
    const bool included = layers(a, &BodySettings::IncludeLayers).Contains(b.Layer) ||
                          layers(b, &BodySettings::IncludeLayers).Contains(a.Layer);
    if (!included && !Settings->LayersMeet(a.Layer, b.Layer)) return false;
    return ignored.empty() || !ignored.contains(PairKey(a.Owner->InstanceId(), b.Owner->InstanceId()));
}

bool PhysicsWorld::MayTouch(const btCollisionShape* a, const btCollisionShape* b)
{
    const auto* one = static_cast<const ColliderState*>(a->getUserPointer());
    const auto* other = static_cast<const ColliderState*>(b->getUserPointer());
    return !one || !other || Physics::Current().world->MayMeet(*one, *other);
}

void PhysicsWorld::Ignore(const Collider& a, const Collider& b, bool ignore)
{
    const std::uint64_t key = PairKey(a.InstanceId(), b.InstanceId());
    if (ignore ? !ignored.insert(key).second : ignored.erase(key) == 0) return;
    for (const Collider* collider : {&a, &b})
    {
        const ColliderState* state = collider->state.get();
        if (!state || !state->IsInWorld) continue;
        if (state->Body)
        {
            ForgetPairs(*state->Body->Body);
            state->Body->Wake();
        }
        else if (state->Object)
            ForgetPairs(*state->Object);
    }
}

void PhysicsWorld::Forget(const Collider& destroyed)
{
    const auto id = static_cast<std::uint32_t>(destroyed.InstanceId());
    std::erase_if(ignored, [id](std::uint64_t pair) {
        return static_cast<std::uint32_t>(pair) == id || static_cast<std::uint32_t>(pair >> 32) == id;
    });
}

bool PhysicsWorld::IsIgnored(const Collider& a, const Collider& b) const
{
    return ignored.contains(PairKey(a.InstanceId(), b.InstanceId()));
}

std::span<ColliderState* const> PhysicsWorld::CollidersOf(const btCollisionObject& object)
{
    if (object.getUserIndex() == 1) return static_cast<BodyState*>(object.getUserPointer())->Solids;
    return {&static_cast<ColliderState*>(object.getUserPointer())->Self, 1};
}

ColliderState* PhysicsWorld::Find(const btCollisionObject* object, int index)
{
    if (object->getUserIndex() == 0) return static_cast<ColliderState*>(object->getUserPointer());
    const std::span<ColliderState* const> solids = CollidersOf(*object);
    return index >= 0 && index < static_cast<int>(solids.size()) ? solids[index] : nullptr;
}

void PhysicsWorld::CompletePoint(btManifoldPoint& point, const btCollisionObjectWrapper& a,
                                 const btCollisionObjectWrapper& b)
{
    static const PhysicsMaterial usual;
    const auto material = [](const btCollisionObject* object, int index) -> const PhysicsMaterial& {
        const ColliderState* collider = Find(object, index);
        return collider && collider->Owner->Material() ? *collider->Owner->Material() : usual;
    };
    const PhysicsMaterial& one = material(a.getCollisionObject(), point.m_index0);
    const PhysicsMaterial& other = material(b.getCollisionObject(), point.m_index1);
    point.m_combinedFriction = (one.Friction + other.Friction) / 2;
    point.m_combinedRestitution = (one.Bounce + other.Bounce) / 2;

    // What has settled half in the ground is eased out: a push would stir the whole heap.
    constexpr btScalar gentleDepth = 0.01f;
    const auto isSettled = [](const btCollisionObject* object) {
        return object->getUserIndex() == 1 && static_cast<BodyState*>(object->getUserPointer())->IsSettled();
    };
    if (isSettled(a.getCollisionObject()) || isSettled(b.getCollisionObject()))
        point.m_distance1 = std::max(point.m_distance1, -gentleDepth);
}

bool PhysicsWorld::Wanted(const ColliderState& collider, const LookFor& what)
{
    if (!what.Layers.Contains(collider.Layer)) return false;
    if (what.Triggers == Triggers::Ignore && collider.IsTrigger) return false;
    if (what.Triggers == Triggers::Only && !collider.IsTrigger) return false;
    return !collider.Body || collider.Body->Owner.Settings().DetectCollisions;
}

float PhysicsWorld::Reach(Vec3 from, float distance) const
{
    btVector3 low, high;
    broadphase->getBroadphaseAabb(low, high);
    const Vec3 center = FromBullet(low + high) * 0.5f, half = FromBullet(high - low) * 0.5f;
    return std::min(distance, Distance(from, center) + Length(half) + 1);
}

bool PhysicsWorld::IsSound(const Living& object, std::initializer_list<Vec3> values, float most)
{
    for (const Vec3& value : values)
    {
        if (value == Within(most, value)) continue;
        if (!WasWarned(object))
            Log::Error("A body or collider was given a value that isn't finite, or beyond all measure; it was refused.",
                       &object);
        return false;
    }
    return true;
}

bool PhysicsWorld::IsSound(const Living& object, Vec3 position, Quaternion rotation)
{
    const float length2 = ToBullet(rotation).length2();
    return IsSound(object, {position, Vec3(length2 + 1 / length2)}, EndOfWorld); // nothing turns by a rotation of 0
}

// Colliders

RigidBody* PhysicsWorld::BodyFor(const Collider& collider) const
{
    RigidBody* body = collider.Object().GetInParents<RigidBody>();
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
    if (collider.state->IsInWorld && (body ? body->state.get() : nullptr) != collider.state->Body) Reshape(collider);
}

void PhysicsWorld::Enter(Collider& collider)
{
    ColliderState& state = *collider.state;
    if (state.IsInWorld) return;
    state.IsInWorld = true;
    state.Stay++;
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
    if (!collider.Object().IsActive()) ForgetListeners(collider);
}

void PhysicsWorld::Reshape(Collider& collider)
{
    Lift(*collider.state);
    Put(*collider.state);
}

void PhysicsWorld::Shape(ColliderState& collider)
{
    const Collider& owner = *collider.Owner;
    const Transform& transform = owner.GetTransform();
    const Vec3 scale = transform.LossyScale();
    collider.Shape.reset();
    collider.Scale = Vec3(0); // what is refused is looked at again with the next movement
    if (!IsSound(owner, transform.Position(), transform.Rotation()) || !IsSound(owner, {scale})) return;

    Vec3 center{0};
    std::unique_ptr<btCollisionShape> shape = owner.MakeShape(scale, NeedsHull(owner), center);
    if (shape)
    {
        btVector3 low, high;
        shape->getAabb(btTransform(btQuaternion::getIdentity(), ToBullet(center)), low, high);
        if (!IsSound(owner, {FromBullet(low), FromBullet(high)}, EndOfWorld)) return;
        shape->setUserPointer(&collider);
    }
    collider.Scale = scale;
    collider.Shape = std::move(shape);
    collider.Center = ToBullet(center);
    collider.Local = LocalPlace(collider);
}

btTransform PhysicsWorld::LocalPlace(const ColliderState& collider) const
{
    const btTransform offset(btQuaternion::getIdentity(), collider.Center);
    if (!collider.Body || &collider.Body->Owner.Object() == &collider.Owner->Object()) return offset;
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
    if (collider.Body && !collider.IsTrigger)
    {
        collider.Body->Solids.push_back(&collider);
        Rebuild(*collider.Body);
        return;
    }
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
    if (!collider.IsTrigger)
        WakeAround(object.getBroadphaseHandle()->m_aabbMin, object.getBroadphaseHandle()->m_aabbMax);
}

void PhysicsWorld::Lift(ColliderState& collider)
{
    if (collider.Body)
    {
        std::erase(collider.Body->Triggers, &collider);
        if (std::erase(collider.Body->Solids, &collider)) Rebuild(*collider.Body);
        collider.Body = nullptr;
    }
    if (collider.Object)
    {
        const btVector3 low = collider.Object->getBroadphaseHandle()->m_aabbMin;
        const btVector3 high = collider.Object->getBroadphaseHandle()->m_aabbMax;
        world->removeCollisionObject(collider.Object.get());
        collider.Object.reset();
        if (!collider.IsTrigger) WakeAround(low, high);
    }
}

Placed PhysicsWorld::Place(const ColliderState& collider) const
{
    const btTransform base = collider.Body ? PoseOf(*collider.Body) : PoseOfObject(*collider.Owner);
    return {collider.Shape.get(), base * collider.Local};
}

Placed PhysicsWorld::PlaceAt(const Collider& collider, const btTransform& pose,
                             std::unique_ptr<btCollisionShape>& shape) const
{
    Vec3 center;
    shape = collider.MakeShape(collider.GetTransform().LossyScale(), NeedsHull(collider), center);
    return {shape.get(), pose * btTransform(btQuaternion::getIdentity(), ToBullet(center))};
}

const btBoxShape& PhysicsWorld::Probe(Vec3 halfSize)
{
    constexpr float leastHalf = 1e-4f; // what has no thickness has no faces
    probe.Resize(Max(halfSize, Vec3(leastHalf)));
    return probe;
}

void PhysicsWorld::Take(ColliderState& collider)
{
    const Transform& transform = collider.Owner->GetTransform();
    if (collider.Layer != collider.Owner->Object().Layer())
    {
        Reshape(*collider.Owner);
        return;
    }
    if (collider.Version == transform.Version()) return;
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
        if (IsSamePlace(local, collider.Local)) return; // the body was moved as a whole
        collider.Local = local;
        if (!collider.IsTrigger)
        {
            Balance(*collider.Body);
            collider.Body->Wake();
            world->updateSingleAabb(collider.Body->Body.get());
            return;
        }
    }
    if (!collider.Object) return;
    btCollisionObject& object = *collider.Object;
    if (!collider.IsTrigger)
        WakeAround(object.getBroadphaseHandle()->m_aabbMin, object.getBroadphaseHandle()->m_aabbMax);
    object.setWorldTransform(Place(collider).Pose);
    object.setInterpolationWorldTransform(object.getWorldTransform());
    world->updateSingleAabb(&object);
    if (!collider.IsTrigger)
        WakeAround(object.getBroadphaseHandle()->m_aabbMin, object.getBroadphaseHandle()->m_aabbMax);
}

void PhysicsWorld::ForgetPairs(btCollisionObject& object)
{
    broadphase->getOverlappingPairCache()->cleanProxyFromPairs(object.getBroadphaseHandle(), dispatcher.get());
    broadphase->getOverlappingPairCache()->removeOverlappingPairsContainingProxy(object.getBroadphaseHandle(),
                                                                                 dispatcher.get());
    world->refreshBroadphaseProxy(&object);
}

void PhysicsWorld::WakeAround(const btVector3& low, const btVector3& high)
{
    const btVector3 margin(0.02f, 0.02f, 0.02f);
    InBox(low - margin, high + margin, LookFor{}, [](ColliderState& collider) {
        if (collider.Body && !collider.Body->Body->isStaticOrKinematicObject()) collider.Body->Wake();
    });
}

// Bodies

btTransform PhysicsWorld::PoseOf(const BodyState& body) const
{
    return body.Body->getWorldTransform() * body.MassFrame.inverse();
}

void PhysicsWorld::Enter(RigidBody& owner)
{
    BodyState& body = *owner.state;
    if (body.IsInWorld) return;
    body.IsInWorld = true;
    bodies.push_back(&body);
    const btTransform pose = HasSoundPlace(body) ? PoseOfObject(owner) : PoseOf(body);
    body.Body->setWorldTransform(pose * body.MassFrame);
    body.Body->setInterpolationWorldTransform(body.Body->getWorldTransform());
    body.Before = pose;
    body.Version = owner.GetTransform().Version();
    body.ShowsBetween = false;
    body.LinearChange = body.AngularChange = Vec3(0);
    Refresh(owner);
    world->addRigidBody(body.Body.get());

    std::vector<Collider*> below;
    owner.Object().GetAllInChildren<Collider>(below);
    for (Collider* collider : below)
        if (collider->state->IsInWorld) Reshape(*collider);
}

void PhysicsWorld::Leave(RigidBody& owner)
{
    BodyState& body = *owner.state;
    if (!body.IsInWorld) return;
    body.IsInWorld = false;
    std::erase(bodies, &body);
    if (body.ShowsBetween)
    {
        const btTransform pose = PoseOf(body);
        owner.GetTransform().SetPose(FromBullet(pose.getOrigin()), FromBullet(pose.getRotation()));
    }
    std::vector<ColliderState*> left = body.Solids;
    left.insert(left.end(), body.Triggers.begin(), body.Triggers.end());
    for (ColliderState* collider : left)
    {
        const bool stays = collider->Owner->IsActive();
        Lift(*collider);
        if (stays) Put(*collider);
    }
    world->removeRigidBody(body.Body.get());
}

void PhysicsWorld::Refresh(RigidBody& owner)
{
    BodyState& body = *owner.state;
    btRigidBody& native = *body.Body;
    const bool wasKinematic = native.isKinematicObject();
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
        body.LinearChange = body.AngularChange = Vec3(0);
    }
    else
    {
        const float mass = std::max(owner.Mass(), LeastMass);
        native.setMassProps(mass, body.Inertia * mass);
        native.setCollisionFlags(flags);
        native.updateInertiaTensor();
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
    ForgetPairs(*body.Body);
    body.Wake();
}

void PhysicsWorld::WeighAgain(BodyState& body)
{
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
        inertia += btVector3(1, 1, 1) * away.length2() - away * away;
        principal.setOrigin(ToBullet(*body.Owner.centerOfMass));
    }
    body.MassFrame = principal;
    body.Inertia = inertia;
}

void PhysicsWorld::Rebuild(BodyState& body)
{
    if (body.Body->getBroadphaseHandle())
        WakeAround(body.Body->getBroadphaseHandle()->m_aabbMin, body.Body->getBroadphaseHandle()->m_aabbMax);
    while (body.Shape.getNumChildShapes() > 0)
        body.Shape.removeChildShapeByIndex(body.Shape.getNumChildShapes() - 1);
    // An absent collider has no place among the children, whose numbers are those of Solids: it goes to the end.
    std::ranges::partition(body.Solids, [](const ColliderState* collider) { return collider->Shape != nullptr; });
    body.HalfWidth = std::numeric_limits<float>::max();
    for (const ColliderState* collider : body.Solids)
    {
        if (!collider->Shape) break;
        body.Shape.addChildShape(collider->Local, collider->Shape.get());
        body.HalfWidth = std::min(body.HalfWidth, HalfWidthOf(*collider->Shape));
    }
    Balance(body);
    if (!body.Body->getBroadphaseHandle()) return;
    ForgetPairs(*body.Body);
    body.Wake();
    WakeAround(body.Body->getBroadphaseHandle()->m_aabbMin, body.Body->getBroadphaseHandle()->m_aabbMax);
}

void PhysicsWorld::Balance(BodyState& body)
{
    const btTransform pose = PoseOf(body);
    const auto place = [&](const btTransform& origin) {
        for (int i = 0; i < body.Shape.getNumChildShapes(); i++)
            body.Shape.updateChildTransform(i, origin * body.Solids[i]->Local, false);
    };
    place(btTransform::getIdentity());
    WeighAgain(body);
    place(body.MassFrame.inverse());
    body.Shape.recalculateLocalAabb();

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
    if (jump)
        body.Before = pose;
    else if (!std::exchange(body.HasMoved, true))
        body.Before = PoseOf(body);
    native.setWorldTransform(pose * body.MassFrame);
    if (jump) native.setInterpolationWorldTransform(native.getWorldTransform());
    native.updateInertiaTensor();
    if (native.isKinematicObject())
        native.forceActivationState(ACTIVE_TAG);
    else
        body.Wake();
    world->updateSingleAabb(&native);
    MoveTriggers(body);
}

void PhysicsWorld::Write(BodyState& body, Vec3 position, Quaternion rotation)
{
    const auto wasMoved = [](const ColliderState* collider) {
        return collider->Version != collider->Owner->GetTransform().Version();
    };
    const std::array parts = {&body.Solids, &body.Triggers};
    for (const std::vector<ColliderState*>* list : parts)
        for (auto moved = std::ranges::find_if(*list, wasMoved); moved != list->end();
             moved = std::ranges::find_if(*list, wasMoved))
            Take(**moved);

    Transform& transform = body.Owner.GetTransform();
    transform.SetPose(position, rotation);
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

// A fixed step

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
    native.setSleepingThresholds(SleepingSpeed * ease, SleepingTurning * ease);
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
