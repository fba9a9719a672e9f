/*
 * Answers lookups into the physics world: casts, overlaps and the rules for layers. A lookup first
 * refuses values it can't use, then lets the world pick candidates by their boxes, and last asks
 * the exact test for those that have a shape. Casts describe their path as one vector, the way,
 * and touches as a share of it from 0 to 1. Single casts keep the nearest touch, while the others
 * fill the caller's list and sort it.
 */
#include "engine/physics/Physics.h"

#include "engine/host/Application.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "engine/physics/internal/PhysicsWorld.h"

#include <algorithm>

namespace Engine
{

namespace
{

/// The way of a cast; none when there is nothing that it could find.
std::optional<Vec3> WayOf(const PhysicsWorld& world, Vec3 from, Vec3 direction, float distance, float size)
{
    // The comparisons are negated so that NaN fails them too: !(distance > 0) refuses 0, negative
    // numbers and NaN alike. Infinity passes, and Reach turns it into a finite length.
    const Vec3 unit = NormalizeOrZero(direction);
    if (!IsFinite(from) || unit == Vec3(0) || !(distance > 0) || !(size >= 0)) return {};
    return unit * (world.Reach(from, distance) + (std::isinf(distance) ? size : 0));
}

/// ask(collider, reach) for all that a cast may meet: keeps the nearest touch.
template <class Ask>
std::optional<Hit> Nearest(const PhysicsWorld& world, Vec3 from, Vec3 way, float half, const LookFor& what, Ask ask)
{
    // The share of the way still worth searching. It starts at the whole way and shrinks with each
    // nearer touch: after one at 0.25, later colliders are asked about the first quarter only.
    float reach = 1;
    std::optional<Hit> nearest;
    const float length = Length(way);
    world.Along(from, way, Vec3(half), what, [&](ColliderState& collider) {
        if (!collider.Shape) return;
        const auto touch = ask(collider, reach);
        // Of two touches at the same share the collider with the smaller Arrival stays, so the
        // order in which Along visits them doesn't decide the result.
        if (!touch ||
            (nearest && touch->Share == reach && collider.Arrival > PhysicsWorld::ArrivalOf(nearest->Collider)))
            return;
        reach = touch->Share;
        nearest = HitOf(collider, *touch, length);
    });
    return nearest;
}

// Unlike Nearest this never shortens the way, since a far collider counts as much as a near one.
// The order comes from the sort at the end.
template <class Ask>
void CollectHits(const PhysicsWorld& world, Vec3 from, Vec3 way, Vec3 half, const LookFor& what, std::vector<Hit>& hits,
                 Ask ask)
{
    const float length = Length(way);
    world.Along(from, way, half, what, [&](ColliderState& collider) {
        if (!collider.Shape) return;
        if (const auto touch = ask(collider)) hits.push_back(HitOf(collider, *touch, length));
    });
    PhysicsWorld::SortNearestFirst(hits);
}

// Inside this unnamed namespace the plain name finds this overload first, so those for vectors and
// quaternions are called through Engine.
btTransform ToBullet(const Pose& pose)
{
    return btTransform(Engine::ToBullet(pose.Rotation), Engine::ToBullet(pose.Position));
}

} // namespace

Physics& Physics::Current()
{
    return Application::Current().Shared<Physics>();
}

Physics::Physics() : world(std::make_unique<PhysicsWorld>()) {}

Physics::~Physics() = default;

Vec3 Physics::Gravity() const
{
    return world->Settings->Gravity;
}

bool Physics::LayersMeet(int a, int b) const
{
    return world->Settings->LayersMeet(a, b);
}

LayerMask Physics::LayersMet(int layer) const
{
    // Goes through layers 0 to 31. If the only pair in Apart is 3 and 5, the mask for 3 holds
    // every layer but 5, including 3 itself.
    LayerMask met = LayerMask::None();
    for (int other = 0; other < 32; other++)
        if (LayersMeet(layer, other)) met = met | LayerMask::Of({other});
    return met;
}

void Physics::SetSettings(std::shared_ptr<PhysicsSettings> value)
{
    // Null brings back the defaults instead of being stored, because Gravity and LayersMeet read
    // the settings without a test.
    world->Settings = value ? std::move(value) : std::make_shared<PhysicsSettings>();
}

std::optional<Hit> Physics::RayCast(Vec3 from, Vec3 direction, float distance, const LookFor& what) const
{
    const auto way = WayOf(*world, from, direction, distance, 0);
    if (!way) return {};
    // A ray has no width, so its search box is a point moved along the way. The narrowing reach is
    // handed on to CastRay.
    return Nearest(*world, from, *way, 0, what, [&](const ColliderState& collider, float reach) {
        return CastRay(world->Place(collider), from, *way, reach);
    });
}

std::optional<Hit> Physics::SphereCast(Vec3 center, float radius, Vec3 direction, float distance,
                                       const LookFor& what) const
{
    // A negative or NaN radius ends here without a hit. The radius then serves twice: as half the
    // size of the search box, and for the exact sweep.
    const auto way = WayOf(*world, center, direction, distance, radius);
    if (!way) return {};
    return Nearest(*world, center, *way, radius, what, [&](const ColliderState& collider, float reach) {
        return SweepBall(world->Place(collider), center, radius, *way, reach);
    });
}

void Physics::RayCastAll(Vec3 from, Vec3 direction, float distance, const LookFor& what, std::vector<Hit>& hits) const
{
    // Cleared before the first way out, so a refused cast leaves an empty list and not the hits of
    // an earlier one.
    hits.clear();
    const auto way = WayOf(*world, from, direction, distance, 0);
    if (!way) return;
    CollectHits(*world, from, *way, Vec3(0), what, hits,
                [&](const ColliderState& collider) { return CastRay(world->Place(collider), from, *way, 1); });
}

void Physics::SphereCastAll(Vec3 center, float radius, Vec3 direction, float distance, const LookFor& what,
                            std::vector<Hit>& hits) const
{
    hits.clear();
    const auto way = WayOf(*world, center, direction, distance, radius);
    if (!way) return;
    CollectHits(*world, center, *way, Vec3(radius), what, hits, [&](const ColliderState& collider) {
        return SweepBall(world->Place(collider), center, radius, *way, 1);
    });
}

void Physics::BoxCastAll(Vec3 center, Vec3 halfSize, Quaternion rotation, Vec3 direction, float distance,
                         const LookFor& what, std::vector<Hit>& hits) const
{
    hits.clear();
    // The smallest half side stands for the size, so a single negative one makes WayOf refuse the
    // cast. For (2, 1, 3) it is 1.
    const float size = std::min({halfSize.x, halfSize.y, halfSize.z});
    const auto way = WayOf(*world, center, direction, distance, size);
    // An infinite side can hide behind a smaller one: (infinity, 1, 1) has the size 1 and passes
    // WayOf, so it is caught here.
    if (!way || !IsFinite(halfSize)) return;
    const btBoxShape& box = world->Probe(halfSize);
    const Placed moving{&box, ToBullet(Pose{center, rotation})};
    btVector3 low, high;
    box.getAabb(moving.Pose, low, high);
    // The search needs the box along the world's axes, which grows when the box is turned: a cube
    // of half side 1 turned by 45 degrees about y needs about 1.41 along x and z.
    CollectHits(*world, center, *way, FromBullet(high - low) * 0.5f, what, hits,
                [&](const ColliderState& collider) { return SweepShape(world->Place(collider), moving, *way, 1); });
}

void Physics::OverlapSphere(Vec3 center, float radius, const LookFor& what, std::vector<Ref<Collider>>& found) const
{
    found.clear();
    if (!IsFinite(center) || !(radius >= 0)) return;
    // The box around the ball also takes in colliders near its corners, which the ball itself
    // doesn't reach. MeetsBall sorts those out.
    world->InBox(Engine::ToBullet(center - Vec3(radius)), Engine::ToBullet(center + Vec3(radius)), what,
                 [&](ColliderState& collider) {
                     if (collider.Shape && MeetsBall(world->Place(collider), center, radius))
                         found.push_back(*collider.Owner);
                 });
    // Sorted by Arrival, so the list doesn't depend on the order in which the world finds the
    // colliders.
    std::ranges::sort(found, {}, &PhysicsWorld::ArrivalOf);
}

void Physics::OverlapBox(Vec3 center, Vec3 halfSize, Quaternion rotation, const LookFor& what,
                         std::vector<Ref<Collider>>& found) const
{
    found.clear();
    // Sides of 0 are allowed, negative ones are not.
    if (!IsFinite(center) || !IsFinite(halfSize) || !(std::min({halfSize.x, halfSize.y, halfSize.z}) >= 0)) return;
    const btBoxShape& box = world->Probe(halfSize);
    const Placed place{&box, ToBullet(Pose{center, rotation})};
    btVector3 low, high;
    box.getAabb(place.Pose, low, high);
    world->InBox(low, high, what, [&](ColliderState& collider) {
        if (collider.Shape && Meet(place, world->Place(collider))) found.push_back(*collider.Owner);
    });
    std::ranges::sort(found, {}, &PhysicsWorld::ArrivalOf);
}

std::optional<Separation> Physics::Overlap(const Collider& a, const Pose& aPose, const Collider& b,
                                           const Pose& bPose) const
{
    // These two hold the shapes for this one question and have to live until FindWayOut is done.
    // One that stays null means that its collider has no shape to compare.
    std::unique_ptr<btCollisionShape> one, other;
    const Placed first = world->PlaceAt(a, ToBullet(aPose), one), second = world->PlaceAt(b, ToBullet(bPose), other);
    if (!one || !other) return {};
    const auto way = FindWayOut(first, second);
    if (!way || !IsFinite(way->Direction * way->Depth)) return {}; // one of the poses is none
    return Separation{way->Direction, way->Depth};
}

void Physics::Ignore(Collider& a, Collider& b, bool ignore)
{
    world->Ignore(a, b, ignore);
}

bool Physics::IsIgnored(const Collider& a, const Collider& b) const
{
    return world->IsIgnored(a, b);
}

} // namespace Engine
