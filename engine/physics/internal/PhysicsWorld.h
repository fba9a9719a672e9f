#pragma once

#include "engine/core/Subscription.h"
#include "engine/physics/Contact.h"
#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"
#include "engine/physics/internal/HullFeatures.h"
#include "engine/physics/internal/ShapeQueries.h"

#include <array>
#include <limits>
#include <memory>
#include <span>
#include <unordered_set>
#include <vector>

namespace Engine
{

/// What the world holds of a collider that is in it.
struct ColliderState
{
    explicit ColliderState(Collider& owner) : Owner(&owner) {}

    Collider* Owner;
    ColliderState* Self = this;                // lets one collider pass as a list
    BodyState* Body = nullptr;                 // null: it stands still
    std::unique_ptr<btCollisionShape> Shape;   // null: absent
    std::unique_ptr<btCollisionObject> Object; // of triggers, and of solid ones without a body
    btVector3 Center;                          // of the shape, in the own object's space
    btTransform Local;                         // in the space of the body's object, or of the own one
    Vec3 Scale{0};
    std::uint32_t Version = 0; // of the transform when it was last taken over
    int Layer = 0;
    bool IsTrigger = false;
    std::int64_t Arrival = 0; // numbers all that have come into the world, by which lists are sorted
    bool IsInWorld = false;
};

/// What the world holds of a body that is in it.
struct BodyState
{
    static constexpr float SleepingSpeed = 0.15f, SleepingTurning = 0.4f; // slower ones fall asleep

    explicit BodyState(RigidBody& owner);

    void Wake()
    {
        Body->activate(true);
        StillTime = 0;
    }

    /// Has stayed in one place for a while.
    bool IsSettled() const { return StillTime > 0.2f; }

    RigidBody& Owner;
    btCompoundShape Shape{false}; // the solid colliders, in the order of Solids
    std::unique_ptr<btRigidBody> Body;
    std::vector<ColliderState*> Solids, Triggers;
    btTransform MassFrame = btTransform::getIdentity(); // centre and axes of the mass in the object's space
    btVector3 Inertia{1, 1, 1};                         // for a mass of 1
    btTransform Before = btTransform::getIdentity();    // the object's pose one step earlier
    Vec3 LinearChange{0}, AngularChange{0};             // what forces have added up since the last step
    Vec3 VelocityBefore{0}, AngularBefore{0};           // as the collisions of the last step found them
    Vec3 StillAt{0};                                    // where the centre of mass stays, give or take a little
    float StillTime = 0;                                // for how long
    float HalfWidth = 0;                                // of the thinnest solid collider
    std::uint32_t Version = 0;                          // of the transform when it was last written or taken over
    bool HasMoved = false;                              // kinematic: MoveTo since the last step
    bool ShowsBetween = false;                          // the transform shows an interpolated pose
    bool IsInWorld = false;
};

/// That of the component's object.
btTransform PoseOfObject(const Component& component);

/// What a lookup tells of a touch on a way of that length.
Hit HitOf(const ColliderState& collider, const Touch& touch, float length);

/// The bodies and colliders of all active objects, in Bullet's terms. Everything but lookups stays in this room.
class PhysicsWorld
{
public:
    PhysicsWorld();
    ~PhysicsWorld();

    std::shared_ptr<PhysicsSettings> Settings;

    void Enter(Collider& collider);
    void Leave(Collider& collider);
    void Reshape(Collider& collider);

    /// It was moved in the tree, perhaps away from its body.
    void FindBody(Collider& collider);
    void Enter(RigidBody& body);
    void Leave(RigidBody& body);

    /// Mass, kinematic or not, what it collides with: whatever the body says now.
    void Refresh(RigidBody& body);
    void LayersChanged(RigidBody& body);

    /// Puts the solid colliders together anew, and weighs them.
    void Rebuild(BodyState& body);
    void SetPose(BodyState& body, Vec3 position, Quaternion rotation, bool jump);
    btTransform PoseOf(const BodyState& body) const;
    Placed Place(const ColliderState& collider) const;

    /// A new shape of the collider, as if its object stood at the pose.
    Placed PlaceAt(const Collider& collider, const btTransform& pose, std::unique_ptr<btCollisionShape>& shape) const;

    /// The box that a lookup asks about, until the next one.
    const btBoxShape& Probe(Vec3 halfSize);

    /// The collider comes, moves or leaves: whoever may lie on it has to look again.
    void WakeAround(const ColliderState& changed);

    bool MayMeet(const ColliderState& a, const ColliderState& b) const;
    void Ignore(const Collider& a, const Collider& b, bool ignore);
    bool IsIgnored(const Collider& a, const Collider& b) const;
    void Forget(const Collider& destroyed);

    /// visit(collider) for each one that `what` asks for and whose surroundings meet the box.
    template <class Visit>
    void InBox(const btVector3& low, const btVector3& high, const LookFor& what, Visit visit) const;

    /// The same along the way of a box of half size `half`. `way` may not be infinite: see Reach.
    template <class Visit>
    void Along(Vec3 from, Vec3 way, Vec3 half, const LookFor& what, Visit visit) const;

    /// The distance after which nothing more can come.
    float Reach(Vec3 from, float distance) const;

    /// Ids would tell how long the program has been running: pooled objects keep theirs.
    static std::int64_t ArrivalOf(const Ref<Collider>& collider);
    static void SortNearestFirst(std::vector<Hit>& hits);

    /// False, and one logged line for each object, when one of the numbers isn't finite, or exceeds `most`.
    bool IsSound(const Living& object, std::initializer_list<Vec3> values,
                 float most = std::numeric_limits<float>::max());

    /// The same for a place in the world.
    bool IsSound(const Living& object, Vec3 position, Quaternion rotation);

    /// True from the second call for an object on: warnings come once.
    bool WasWarned(const Living& object) { return !warned.insert(object.InstanceId()).second; }

private:
    /// One of two that meet.
    struct Side
    {
        explicit Side(const ColliderState& collider) : Collider(*collider.Owner), Arrival(collider.Arrival) {}

        Ref<Engine::Collider> Collider;
        std::int64_t Arrival;
        bool WasTold = false;    // of the enter: only then it hears of the exit
        bool ObjectLeft = false; // the collider's object went to sleep: its listeners begin anew
    };

    struct Pair
    {
        Side A, B; // in the order in which they came
        bool Trigger = false;
        int FirstPoint = 0, PointCount = 0; // normals point to A

        auto Key() const { return std::tuple(A.Arrival, B.Arrival, Trigger); }
    };

    /// Whom one call reaches: the components of the collider's object, and those of its body's.
    template <class Listener>
    using Audience = std::array<std::vector<Ref<Listener>>, 2>;

    enum class Change
    {
        Exit,
        Enter,
        Stay
    };

    class LayerFilter;
    class Configuration;
    template <class Visit>
    struct Visitor;

    static constexpr float EndOfWorld =
        1e6f; // metres from its middle; further out, numbers are too coarse for any touch

    static Vec3 Within(float most, Vec3 value) { return Max(Min(value, Vec3(most)), Vec3(-most)); }

    static bool MayTouch(const btCollisionShape* a, const btCollisionShape* b);
    static void CompletePoint(btManifoldPoint& point, const btCollisionObjectWrapper& a,
                              const btCollisionObjectWrapper& b);

    /// The solid ones of a body, or the one that the object is made of.
    static std::span<ColliderState* const> CollidersOf(const btCollisionObject& object);
    static ColliderState* Find(const btCollisionObject* object, int index);
    static bool Wanted(const ColliderState& collider, const LookFor& what);

    /// Once nothing is left: trees and counters would go on telling of what was there.
    void Restart();

    void TakeTransforms();
    void Take(BodyState& body);
    void Take(ColliderState& collider);
    bool HasSoundPlace(BodyState& body);
    void Simulate();
    void ApplyForces(BodyState& body, float step);
    void KeepInWorld(BodyState& body);
    void HoldStill(BodyState& body, float step);
    void CatchFastBody(BodyState& body);
    void ShowPosesBetween();

    /// Moves the body's object. Colliders that were moved inside the body meanwhile keep their new places there.
    void Write(BodyState& body, Vec3 position, Quaternion rotation);
    void WritePose(BodyState& body);

    void Shape(ColliderState& collider);

    /// As the objects stand now, wherever the last step has put the body.
    btTransform LocalPlace(const ColliderState& collider) const;
    void Put(ColliderState& collider);
    void Lift(ColliderState& collider);

    /// The solid colliders are where they were, or have moved a little: weighs them, and keeps all contacts.
    void Balance(BodyState& body);
    void WeighAgain(BodyState& body);
    void ForgetPairs(btCollisionObject& object);
    void MoveTriggers(BodyState& body);
    RigidBody* BodyFor(const Collider& collider) const;

    void FindContacts();
    void FindTriggerPairs();
    void Tell();
    void Tell(Change change, Pair& pair);
    void TellContact(Change change, const Pair& pair, Side& own, Side& other);
    void TellTrigger(Change change, Side& own, Side& other);
    template <class Listener, class Call>
    void CallListeners(Audience<Listener>& audience, Side& own, Side& other, Change change, Call call);
    void ForgetListeners(const Collider& asleep);
    bool HasListener(const ColliderState& collider) const;

    std::unique_ptr<Configuration> configuration;
    std::unique_ptr<btCollisionDispatcher> dispatcher;
    std::unique_ptr<btDbvtBroadphase> broadphase;
    std::unique_ptr<LayerFilter> filter;
    std::unique_ptr<btSequentialImpulseConstraintSolver> solver;
    std::unique_ptr<btDiscreteDynamicsWorld> world;

    std::vector<BodyState*> bodies; // in the order in which they came
    std::vector<ColliderState*> colliders;
    std::int64_t arrivals = 0;
    std::unordered_set<std::uint64_t> ignored; // pairs of instance ids
    std::unordered_set<int> warned;
    std::vector<btScalar> masses; // of one body's colliders, while it is weighed

    std::vector<Pair> pairs, pairsBefore;
    std::vector<ContactPoint> points, pointsTold, pointsSeen;
    Audience<IContactListener> contactAudience;
    Audience<ITriggerListener> triggerAudience;
    BoxShape probe{Vec3(1)};
    Subscription fixedStart, physics, fixedEnd;
};

/// Hands on the colliders that a lookup asks for, from whatever the broadphase finds.
template <class Visit>
struct PhysicsWorld::Visitor final : btBroadphaseRayCallback
{
    Visitor(const LookFor& what, Visit& visit) : what(what), visit(visit) {}

    bool process(const btBroadphaseProxy* proxy) override
    {
        const auto* object = static_cast<const btCollisionObject*>(proxy->m_clientObject);
        for (ColliderState* collider : CollidersOf(*object))
            if (Wanted(*collider, what)) visit(*collider);
        return true;
    }

    const LookFor& what;
    Visit& visit;
};

template <class Visit>
void PhysicsWorld::InBox(const btVector3& low, const btVector3& high, const LookFor& what, Visit visit) const
{
    Visitor<Visit> visitor(what, visit);
    broadphase->aabbTest(low, high, visitor);
}

template <class Visit>
void PhysicsWorld::Along(Vec3 from, Vec3 way, Vec3 half, const LookFor& what, Visit visit) const
{
    Visitor<Visit> visitor(what, visit);
    const float length = Length(way);
    for (int axis = 0; axis < 3; axis++)
    {
        const float direction = way[axis] / length;
        visitor.m_rayDirectionInverse[axis] = direction == 0 ? btScalar(BT_LARGE_FLOAT) : 1 / direction;
        visitor.m_signs[axis] = visitor.m_rayDirectionInverse[axis] < 0;
    }
    visitor.m_lambda_max = length;
    broadphase->rayTest(ToBullet(from), ToBullet(from + way), visitor, ToBullet(-half), ToBullet(half));
}

} // namespace Engine
