// What the world tells after a step: who touches whom, who entered what.

#include "engine/core/Log.h"
#include "engine/physics/Collider.h"
#include "engine/physics/internal/PhysicsWorld.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Engine
{

bool PhysicsWorld::HasListener(const ColliderState& collider) const
{
    // Both the collider's own object and that of its body may listen, the same two places
    // CallListeners gathers from.
    const SceneObject& object = collider.Owner->Object();
    if (object.Get<IContactListener>()) return true;
    const SceneObject* body = collider.Body ? &collider.Body->Owner.Object() : nullptr;
    return body && body != &object && body->Get<IContactListener>();
}

void PhysicsWorld::FindContacts()
{
    for (int i = 0; i < dispatcher->getNumManifolds(); i++)
    {
        const btPersistentManifold& manifold = *dispatcher->getManifoldByIndexInternal(i);
        for (int k = 0; k < manifold.getNumContacts(); k++)
        {
            const btManifoldPoint& point = manifold.getContactPoint(k);
            // Bullet also keeps points where the two are merely near each other; the distance is a
            // gap, and negative when they overlap.
            if (point.getDistance() >= Physics::ContactOffset) continue;
            ColliderState* a = Find(manifold.getBody0(), point.m_index0);
            ColliderState* b = Find(manifold.getBody1(), point.m_index1);
            if (!a || !b) continue;
            // A shortcut that spares the whole manifold when nobody listens. TellContact asks
            // again for each side.
            if (k == 0 && !HasListener(*a) && !HasListener(*b)) break;
            Vec3 normal = FromBullet(point.m_normalWorldOnB);
            // Bullet may name the two in either order. The earlier arrival becomes A, so a pair
            // can be found again in the next step, and the normal turns round with the swap.
            if (a->Arrival > b->Arrival) std::swap(a, b), normal = -normal;
            // Each point begins as a pair of its own, which the merging below joins.
            pairs.push_back({Side(*a), Side(*b), false, static_cast<int>(points.size()), 1});
            points.push_back({FromBullet(point.getPositionWorldOnB()), normal, point.getDistance()});
        }
    }

    // One entry for each pair of colliders, with all its points side by side, the deepest first.
    std::ranges::sort(pairs, {}, [&](const Pair& pair) {
        // Overlap is a negative gap, so -0.02 comes before 0.001. The index settles ties.
        return std::tuple(pair.Key(), points[pair.FirstPoint].Gap, pair.FirstPoint);
    });
    pointsTold.clear();
    std::size_t kept = 0;
    // Points are copied in sorted order, so those of one pair lie together. If points 0 and 2
    // belong to X, 2 being deeper, and 1 to Y, pointsTold becomes 2, 0, 1: X starts at 0 with two
    // points, Y at 2 with one. Merged entries are written at or before the one being read, so the
    // list can shrink in place.
    for (const Pair& pair : pairs)
    {
        pointsTold.push_back(points[pair.FirstPoint]);
        if (kept > 0 && pairs[kept - 1].Key() == pair.Key())
        {
            pairs[kept - 1].PointCount++;
            continue;
        }
        Pair merged = pair;
        merged.FirstPoint = static_cast<int>(pointsTold.size()) - 1;
        pairs[kept++] = std::move(merged);
    }
    pairs.erase(pairs.begin() + static_cast<std::ptrdiff_t>(kept), pairs.end());
}

void PhysicsWorld::FindTriggerPairs()
{
    for (ColliderState* trigger : colliders)
    {
        if (!trigger->IsTrigger || !trigger->Object) continue;
        if (trigger->Body && !trigger->Body->Owner.Settings().DetectCollisions) continue;
        // The broadphase box only picks candidates; Meet then tests the shapes themselves.
        const btBroadphaseProxy& bounds = *trigger->Object->getBroadphaseHandle();
        const Placed place = Place(*trigger);
        InBox(bounds.m_aabbMin, bounds.m_aabbMax, {.Triggers = Triggers::Include}, [&](ColliderState& other) {
            // At least one of the two needs a body, so a trigger standing alone does not report
            // fixed colliders.
            if (&other == trigger || !other.Shape || (!trigger->Body && !other.Body)) return;
            // Parts of one body do not set off each other.
            if (trigger->Body && trigger->Body == other.Body) return;
            if (other.IsTrigger && other.Arrival < trigger->Arrival) return; // told from there
            if (!MayMeet(*trigger, other) || !Meet(place, Place(other))) return;
            const bool inOrder = trigger->Arrival < other.Arrival;
            pairs.push_back({Side(inOrder ? *trigger : other), Side(inOrder ? other : *trigger), true});
        });
    }
    // Contacts and triggers share this list, and Tell searches it by key, so it has to be sorted
    // again after the additions.
    std::ranges::sort(pairs, {}, &Pair::Key);
}

void PhysicsWorld::Tell()
{
    // Both lists are sorted. What callbacks do to the world changes neither of them.
    const auto find = [](std::vector<Pair>& list, const Pair& pair) -> Pair* {
        const auto found = std::ranges::lower_bound(list, pair.Key(), {}, &Pair::Key);
        return found != list.end() && found->Key() == pair.Key() ? &*found : nullptr;
    };
    // Each step builds its pairs anew, so what a side has been told must be carried over before
    // anyone is called.
    for (Pair& pair : pairs)
        if (const Pair* before = find(pairsBefore, pair))
        {
            pair.A.WasTold = before->A.WasTold;
            pair.B.WasTold = before->B.WasTold;
        }
    // All exits come first, then what is new, then what goes on, so a listener that counts its
    // contacts has let go of the old ones before new ones come.
    for (Pair& pair : pairsBefore)
        if (!find(pairs, pair)) Tell(Change::Exit, pair);
    for (Pair& pair : pairs)
        if (!find(pairsBefore, pair)) Tell(Change::Enter, pair);
    for (Pair& pair : pairs)
        if (find(pairsBefore, pair)) Tell(Change::Stay, pair);
}

void PhysicsWorld::Tell(Change change, Pair& pair)
{
    for (const bool isA : {true, false})
    {
        Side &own = isA ? pair.A : pair.B, &other = isA ? pair.B : pair.A;
        // Asked again for the second side, because a callback of the first may have destroyed
        // either collider.
        if (!own.Collider || !other.Collider) return;
        // Stay and Exit go only to a side that has heard Enter, so no listener is told the end of
        // something it never saw begin.
        if (change != Change::Enter && !own.WasTold) continue;
        if (pair.Trigger)
            TellTrigger(change, own, other);
        else
            TellContact(change, pair, own, other);
    }
}

void PhysicsWorld::ForgetListeners(const Collider& asleep)
{
    // Both lists, as an exit may still be due from either. Only the listeners on the collider's
    // own object fall silent; those of its body still hear.
    for (std::vector<Pair>* list : {&pairs, &pairsBefore})
        for (Pair& pair : *list)
            for (Side* side : {&pair.A, &pair.B})
                if (side->Collider.InstanceId() == asleep.InstanceId()) side->ObjectLeft = true;
}

/// One side hears of a change as a whole, or not at all when one of the two has left the world meanwhile.
template <class Listener, class Call>
void PhysicsWorld::CallListeners(Audience<Listener>& audience, Side& own, Side& other, Change change, Call call)
{
    // A collider that left and came back has a new Arrival, so it no longer counts as the one in
    // this pair.
    const auto isHere = [](const Side& side) {
        return side.Collider->state->IsInWorld && side.Collider->state->Arrival == side.Arrival;
    };
    // Exit is told even so, since leaving the world is one of its causes.
    if (change != Change::Exit && (!isHere(own) || !isHere(other))) return;
    for (std::vector<Ref<Listener>>& listeners : audience)
        listeners.clear();
    // Listeners are gathered before the first call, so callbacks can add or remove components
    // without disturbing the loop.
    if (!own.ObjectLeft) own.Collider->Object().GetAll<Listener>(audience[0]);
    // With collider and body on one object, the same listeners would otherwise be called twice.
    if (const Ref<RigidBody> body = own.Collider->Body(); body && &body->Object() != &own.Collider->Object())
        body->Object().GetAll<Listener>(audience[1]);
    own.WasTold = true;
    for (const std::vector<Ref<Listener>>& listeners : audience)
        for (const Ref<Listener>& listener : listeners)
        {
            // Checked before each call, because the listener before may have destroyed a collider
            // or switched off the next listener.
            if (!own.Collider || !other.Collider) return;
            if (!listener) continue;
            const auto* component = dynamic_cast<const Component*>(listener.Get());
            if (component && !component->IsActive()) continue;
            LogErrors([&] { call(*listener); }, own.Collider.Get());
        }
}

void PhysicsWorld::TellContact(Change change, const Pair& pair, Side& own, Side& other)
{
    if (!HasListener(*own.Collider->state)) return;
    pointsSeen.clear();
    // On Exit the pair's indices belong to the step before, while pointsTold already holds this
    // step's points, so the list stays empty.
    if (change != Change::Exit)
        pointsSeen.assign(pointsTold.begin() + pair.FirstPoint, pointsTold.begin() + pair.FirstPoint + pair.PointCount);
    // Normals were stored as A sees them. B gets them reversed, in a copy, so the stored points
    // stay as they are.
    if (&own == &pair.B)
        for (ContactPoint& point : pointsSeen)
            point.Normal = -point.Normal;
    const BodyState *mine = own.Collider->state->Body, *theirs = other.Collider->state->Body;
    Contact contact{*own.Collider, *other.Collider, pointsSeen};
    // The speeds ApplyForces noted before the solver ran; afterwards the collision has already
    // changed them. At 3 against 1 along one axis, the relative speed is 2. A collider without a
    // body counts as standing still.
    if (mine) contact.Velocity = mine->VelocityBefore, contact.AngularVelocity = mine->AngularBefore;
    contact.RelativeVelocity = contact.Velocity - (theirs ? theirs->VelocityBefore : Vec3(0));
    CallListeners<IContactListener>(contactAudience, own, other, change, [&](IContactListener& listener) {
        if (change == Change::Enter) listener.OnContactEnter(contact);
        if (change == Change::Stay) listener.OnContactStay(contact);
        if (change == Change::Exit) listener.OnContactExit(contact);
    });
}

void PhysicsWorld::TellTrigger(Change change, Side& own, Side& other)
{
    // The reference holds through the loop, as CallListeners checks both colliders before each
    // call.
    Collider& collider = *other.Collider;
    CallListeners<ITriggerListener>(triggerAudience, own, other, change, [&](ITriggerListener& listener) {
        if (change == Change::Enter) listener.OnTriggerEnter(collider);
        if (change == Change::Stay) listener.OnTriggerStay(collider);
        if (change == Change::Exit) listener.OnTriggerExit(collider);
    });
}

} // namespace Engine
