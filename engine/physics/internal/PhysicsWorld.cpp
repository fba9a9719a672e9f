/*
 * Sets up a Bullet world and decides which objects meet, how contact points are finished and which
 * numbers are refused. Bullet objects lead back to engine state through their user pointer and
 * user index: 1 marks a BodyState with its list of solids, 0 a single ColliderState. LayerFilter
 * judges whole objects in the broadphase and MayTouch judges children of compounds, both by asking
 * MayMeet. Configuration picks the algorithm for two shapes, and CompletePoint then gives the
 * found points their friction, bounce and depth. The constructor ties the stepping to three frame
 * steps and also sets globals of Bullet, which hold for the whole process.
 */
#include "engine/physics/internal/PhysicsWorld.h"

#include "engine/core/Log.h"
#include "engine/host/Application.h"
#include "engine/physics/Collider.h"
#include "engine/physics/internal/HullContacts.h"
#include "engine/physics/internal/MeshContacts.h"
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

// The order of the two ids doesn't matter: (7, 3) and (3, 7) both give 3 in the upper half and 7
// in the lower.
std::uint64_t PairKey(int a, int b)
{
    // Going through 32 unsigned bits first keeps a negative id from spreading its sign over the
    // other half of the key.
    return static_cast<std::uint64_t>(static_cast<std::uint32_t>(std::min(a, b))) << 32 |
           static_cast<std::uint32_t>(std::max(a, b));
}

} // namespace

btTransform PoseOfObject(const Component& component)
{
    const Transform& transform = component.GetTransform();
    return btTransform(ToBullet(transform.Rotation()), ToBullet(transform.Position()));
}

// The length must be that of the way the touch was found on, since Share is a part of it: a share
// of 0.25 on a way of 8 is a distance of 2.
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

// The rigid body keeps a pointer to Shape, which is declared before Body and so is built earlier
// and destroyed later. Mass and inertia of 1 stand here until the body is weighed.
BodyState::BodyState(RigidBody& owner)
    : Owner(owner), Body(std::make_unique<btRigidBody>(1, nullptr, &Shape, btVector3(1, 1, 1)))
{
    // Bullet hands this address back in its callbacks, so the state must stay where it is in
    // memory while the body lives. The index below tells CollidersOf what type the pointer has.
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

    // Bullet asks this before it takes up a pair of overlapping boxes. Yes means that at least one
    // collider of one object may meet one of the other; the single pairs inside compounds are
    // judged again by MayTouch.
    bool needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const override
    {
        const auto* one = static_cast<const btCollisionObject*>(a->m_clientObject);
        const auto* other = static_cast<const btCollisionObject*>(b->m_clientObject);
        // Neither of the two could be pushed by a contact. This and the next test are cheap and
        // spare the nested search over both lists.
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
        // The base is named outright because the override below would answer with &hulls, and the
        // fallback in HullMaker would then call itself without end.
        hulls.Usual = btDefaultCollisionConfiguration::getCollisionAlgorithmCreateFunc(CONVEX_HULL_SHAPE_PROXYTYPE,
                                                                                       CONVEX_HULL_SHAPE_PROXYTYPE);
    }

    btCollisionAlgorithmCreateFunc* getCollisionAlgorithmCreateFunc(int a, int b) override
    {
        if (a == FAST_CONCAVE_MESH_PROXYTYPE && btBroadphaseProxy::isConvex(b)) return &meshes;
        if (b == FAST_CONCAVE_MESH_PROXYTYPE && btBroadphaseProxy::isConvex(a)) return &meshes;
        // A box against a hull counts too, in either order. Whether the two shapes really suit
        // HullContacts is settled later for the actual pair, in HullMaker.
        const auto isFlat = [](int type) { return type == CONVEX_HULL_SHAPE_PROXYTYPE || type == BOX_SHAPE_PROXYTYPE; };
        if (isFlat(a) && isFlat(b)) return &hulls;
        return btDefaultCollisionConfiguration::getCollisionAlgorithmCreateFunc(a, b);
    }

private:
    static btDefaultCollisionConstructionInfo Sizes()
    {
        btDefaultCollisionConstructionInfo info;
        // The dispatcher's pool hands out elements of one size, so it has to fit the larger of the
        // two algorithms that are placed in it.
        info.m_customCollisionAlgorithmMaxElementSize = std::max(sizeof(MeshContacts), sizeof(HullContacts));
        return info;
    }

    struct MeshMaker final : btCollisionAlgorithmCreateFunc
    {
        btCollisionAlgorithm* CreateCollisionAlgorithm(btCollisionAlgorithmConstructionInfo& info,
                                                       const btCollisionObjectWrapper*,
                                                       const btCollisionObjectWrapper*) override
        {
            // The memory comes from the dispatcher, which also takes it back; hence the placement
            // new and no owner here.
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
            // Types alone don't tell enough, so a pair that HullContacts can't serve goes to
            // Bullet's own algorithm for two hulls, even when one of them is a box.
            if (!HullContacts::CanServe(*a->getCollisionShape(), *b->getCollisionShape()))
                return Usual->CreateCollisionAlgorithm(info, a, b);
            void* memory = info.m_dispatcher1->allocateCollisionAlgorithm(sizeof(HullContacts));
            return new (memory) HullContacts(*info.m_dispatcher1, Scratch, &PhysicsWorld::CompletePoint);
        }

        btCollisionAlgorithmCreateFunc* Usual = nullptr;
        HullContacts::Scratch Scratch;
    } hulls;
};

// The Bullet parts hold plain pointers to one another. The class declares them in the order in
// which they depend on each other, so the world goes first when they are destroyed.
PhysicsWorld::PhysicsWorld()
    : Settings(std::make_shared<PhysicsSettings>()), configuration(std::make_unique<Configuration>()),
      dispatcher(std::make_unique<btCollisionDispatcher>(configuration.get())),
      broadphase(std::make_unique<btDbvtBroadphase>()), filter(std::make_unique<LayerFilter>(*this)),
      solver(std::make_unique<btSequentialImpulseConstraintSolver>()),
      world(std::make_unique<btDiscreteDynamicsWorld>(dispatcher.get(), broadphase.get(), solver.get(),
                                                      configuration.get()))
{
    world->setGravity(btVector3(0, 0, 0));
    // A step now refreshes the boxes of active objects only. Whoever moves a resting or static
    // object has to update its box in the broadphase explicitly.
    world->setForceUpdateAllAabbs(false);
    world->getDispatchInfo().m_deterministicOverlappingPairs = true; // whatever was in the world before
    Restart();
    broadphase->getOverlappingPairCache()->setOverlapFilterCallback(filter.get());
    world->getSolverInfo().m_splitImpulsePenetrationThreshold = btScalar(-0.01); // piles come to rest sooner
    // Seconds that a body must stay below its sleeping thresholds before it may fall asleep. This
    // and the three callbacks below are globals, shared by every Bullet world in the process.
    gDeactivationTime = btScalar(0.5);
    gCompoundChildShapePairCallback = &PhysicsWorld::MayTouch;
    gCompoundCompoundChildShapePairCallback = &PhysicsWorld::MayTouch;
    // Bullet calls this for points of its own algorithms, and only if one of the objects has the
    // flag for custom material callbacks. MeshContacts and HullContacts are given CompletePoint
    // directly.
    gContactAddedCallback = [](btManifoldPoint& point, const btCollisionObjectWrapper* a, int, int,
                               const btCollisionObjectWrapper* b, int, int) {
        CompletePoint(point, *a, *b);
        return true;
    };

    Application& application = Application::Current();
    // The lambdas hold a bare this. The subscriptions are the last members of the class, so they
    // are destroyed before anything the lambdas use.
    fixedStart = application.On(FrameStep::FixedStart, [this] { TakeTransforms(); });
    // Transforms are taken over a second time so that the simulation starts from whatever has been
    // moved since FixedStart.
    physics = application.On(FrameStep::Physics, [this] {
        TakeTransforms();
        Simulate();
    });
    fixedEnd = application.On(FrameStep::FixedEnd, [this] { ShowPosesBetween(); });
}

// Defined here because LayerFilter and Configuration are complete types only in this file, and
// their unique_ptrs need that to delete them.
PhysicsWorld::~PhysicsWorld() = default;

void PhysicsWorld::Restart()
{
    broadphase->resetPool(dispatcher.get());
    // Has to follow resetPool, which puts this setting back to Bullet's default when it clears an
    // empty broadphase.
    broadphase->m_cupdates = 100; // percent of the pairs among which each step finds those that have parted
}

// The rules in order of strength: an excluded layer on either side forbids, an included layer on
// either side overrules the layer settings, and an ignored pair is refused even if its layers were
// included.
bool PhysicsWorld::MayMeet(const ColliderState& a, const ColliderState& b) const
{
    // Without a body the mask is empty, so such a collider neither excludes nor includes anything
    // by itself.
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

// Bullet gives this callback nothing but the shapes, so the world is found through
// Physics::Current(). A shape without a user pointer isn't a collider's own and is let through.
bool PhysicsWorld::MayTouch(const btCollisionShape* a, const btCollisionShape* b)
{
    const auto* one = static_cast<const ColliderState*>(a->getUserPointer());
    const auto* other = static_cast<const ColliderState*>(b->getUserPointer());
    return !one || !other || Physics::Current().world->MayMeet(*one, *other);
}

void PhysicsWorld::Ignore(const Collider& a, const Collider& b, bool ignore)
{
    const std::uint64_t key = PairKey(a.InstanceId(), b.InstanceId());
    // Nothing to do if the pair was already in the wanted state: a second insert, or erasing what
    // isn't there, leaves contacts alone and wakes nobody.
    if (ignore ? !ignored.insert(key).second : ignored.erase(key) == 0) return;
    for (const Collider* collider : {&a, &b})
    {
        const ColliderState* state = collider->state.get();
        if (!state || !state->IsInWorld) continue;
        if (state->Body)
        {
            // The filter isn't asked again about a pair that goes on overlapping, so pairs found
            // under the old rule must go. A sleeping body is woken, as what it rests on may no
            // longer hold it.
            ForgetPairs(*state->Body->Body);
            state->Body->Wake();
        }
        else if (state->Object)
            ForgetPairs(*state->Object);
    }
}

// An id may stand in either half of a key, depending on whether its partner's is larger, so the
// whole set is searched. A pair left behind would apply to a later collider with the same id.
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

// The span looks into Solids or at Self without copying, so it is valid only until the body's list
// changes. A body without solids gives an empty span and thus passes no filter.
std::span<ColliderState* const> PhysicsWorld::CollidersOf(const btCollisionObject& object)
{
    if (object.getUserIndex() == 1) return static_cast<BodyState*>(object.getUserPointer())->Solids;
    return {&static_cast<ColliderState*>(object.getUserPointer())->Self, 1};
}

// The index is that of the compound's child, which works because Solids has the same order as the
// children. It is disregarded for a single collider; for a body, -1 or an index past the end gives
// null.
ColliderState* PhysicsWorld::Find(const btCollisionObject* object, int index)
{
    if (object->getUserIndex() == 0) return static_cast<ColliderState*>(object->getUserPointer());
    const std::span<ColliderState* const> solids = CollidersOf(*object);
    return index >= 0 && index < static_cast<int>(solids.size()) ? solids[index] : nullptr;
}

// Friction and bounce are the mean of both sides, such as 0.5 for 0.2 and 0.8. A collider that
// isn't found or has no material counts with the default one.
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
    // Depth is a negative distance: -0.05 becomes -0.01, while -0.004 stays. One settled body of
    // the two is enough.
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

std::int64_t PhysicsWorld::ArrivalOf(const Ref<Collider>& collider)
{
    return collider->state->Arrival;
}

// Equal distances are ordered by arrival, as the sort isn't stable: two hits at 2 with arrivals 9
// and 4 come out as 4, then 9.
void PhysicsWorld::SortNearestFirst(std::vector<Hit>& hits)
{
    std::ranges::sort(hits, {}, [](const Hit& hit) { return std::pair(hit.Distance, ArrivalOf(hit.Collider)); });
}

// Whatever is in the broadphase lies within the ball around its box. With the centre 20 away and a
// half diagonal of 5, an infinite distance becomes 26, which Along can work with.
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
        // One comparison covers every case: clamping changes an infinite or too large value, and
        // NaN equals nothing, not even itself.
        if (value == Within(most, value)) continue;
        // Only the logging is limited to once for an object; the value is refused every time.
        if (!WasWarned(object))
            Log::Error("A body or collider was given a value that isn't finite, or beyond all measure; it was refused.",
                       &object);
        return false;
    }
    return true;
}

bool PhysicsWorld::IsSound(const Living& object, Vec3 position, Quaternion rotation)
{
    // The sum is 2 for a unit rotation and grows towards both ends: a squared length of 0 gives
    // infinity, and 1e-7 gives about 1e7, beyond EndOfWorld. NaN passes through and is refused as
    // well.
    const float length2 = ToBullet(rotation).length2();
    return IsSound(object, {position, Vec3(length2 + 1 / length2)}, EndOfWorld); // nothing turns by a rotation of 0
}

} // namespace Engine
