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
            if (point.getDistance() >= Physics::ContactOffset) continue;
            ColliderState* a = Find(manifold.getBody0(), point.m_index0);
            ColliderState* b = Find(manifold.getBody1(), point.m_index1);
            if (!a || !b) continue;
            if (k == 0 && !HasListener(*a) && !HasListener(*b)) break;
            Vec3 normal = FromBullet(point.m_normalWorldOnB);
            if (a->Owner->InstanceId() > b->Owner->InstanceId()) std::swap(a, b), normal = -normal;
            pairs.push_back({*a->Owner, *b->Owner, false, static_cast<int>(points.size()), 1});
            points.push_back({FromBullet(point.getPositionWorldOnB()), normal, point.getDistance()});
        }
    }

    // One entry for each pair of colliders, with all its points side by side, the deepest first.
    std::ranges::sort(pairs, {}, [&](const Pair& pair) { return std::tuple(pair.Key(), points[pair.FirstPoint].Gap); });
    pointsTold.clear();
    std::size_t kept = 0;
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
    pairs.resize(kept);
}

void PhysicsWorld::FindTriggerPairs()
{
    for (ColliderState* trigger : colliders)
    {
        if (!trigger->IsTrigger || !trigger->Object) continue;
        if (trigger->Body && !trigger->Body->Owner.Settings().DetectCollisions) continue;
        const btBroadphaseProxy& bounds = *trigger->Object->getBroadphaseHandle();
        const Placed place = Place(*trigger);
        InBox(bounds.m_aabbMin, bounds.m_aabbMax, {.Triggers = Triggers::Include}, [&](ColliderState& other) {
            if (&other == trigger || !other.Shape || (!trigger->Body && !other.Body)) return;
            if (trigger->Body && trigger->Body == other.Body) return;
            if (other.IsTrigger && other.Owner->InstanceId() < trigger->Owner->InstanceId()) return; // told from there
            if (!MayMeet(*trigger, other) || !Meet(place, Place(other))) return;
            const bool inOrder = trigger->Owner->InstanceId() < other.Owner->InstanceId();
            pairs.push_back({inOrder ? *trigger->Owner : *other.Owner, inOrder ? *other.Owner : *trigger->Owner, true});
        });
    }
    std::ranges::sort(pairs, {}, &Pair::Key);
}

void PhysicsWorld::Tell()
{
    // Both lists are sorted. What callbacks do to the world changes neither of them.
    const auto has = [](const std::vector<Pair>& list, const Pair& pair) {
        return std::ranges::binary_search(list, pair.Key(), {}, &Pair::Key);
    };
    for (const Pair& pair : pairsBefore)
        if (!has(pairs, pair)) Tell(Change::Exit, pair);
    for (const Pair& pair : pairs)
        if (!has(pairsBefore, pair)) Tell(Change::Enter, pair);
    for (const Pair& pair : pairs)
        if (has(pairsBefore, pair)) Tell(Change::Stay, pair);
}

void PhysicsWorld::Tell(Change change, const Pair& pair)
{
    for (const bool isA : {true, false})
    {
        if (!pair.A || !pair.B) return;
        Collider &own = isA ? *pair.A : *pair.B, &other = isA ? *pair.B : *pair.A;
        if (pair.Trigger)
            TellTrigger(change, own, other);
        else
            TellContact(change, pair, own, other, isA);
    }
}

/// Whoever hears of a touch may end it: each listener is asked for again.
template <class Listener, class Call>
void PhysicsWorld::CallListeners(Collider& own, Collider& other, Change change, Call call)
{
    std::vector<Ref<Listener>> listeners, ofBody;
    own.Object().GetAll<Listener>(listeners);
    if (const Ref<RigidBody> body = own.Body(); body && &body->Object() != &own.Object())
    {
        body->Object().GetAll<Listener>(ofBody);
        listeners.insert(listeners.end(), ofBody.begin(), ofBody.end());
    }
    const Ref<Collider> mine(own), theirs(other);
    for (const Ref<Listener>& listener : listeners)
    {
        if (!mine || !theirs || !listener) return;
        if (change != Change::Exit && (!own.IsActive() || !other.IsActive())) return;
        if (const auto* component = dynamic_cast<const Component*>(listener.Get()); component && !component->IsActive())
            continue;
        try
        {
            call(*listener);
        }
        catch (...)
        {
            Log::Exception(std::current_exception(), &own);
        }
    }
}

void PhysicsWorld::TellContact(Change change, const Pair& pair, Collider& own, Collider& other, bool isA)
{
    if (!own.Object().Get<IContactListener>() && !(own.Body() && own.Body()->Object().Get<IContactListener>())) return;
    std::vector<ContactPoint> seen;
    if (change != Change::Exit)
        seen.assign(pointsTold.begin() + pair.FirstPoint, pointsTold.begin() + pair.FirstPoint + pair.PointCount);
    if (!isA)
        for (ContactPoint& point : seen)
            point.Normal = -point.Normal;
    const BodyState *mine = own.state->Body, *theirs = other.state->Body;
    Contact contact{own, other, seen};
    if (mine) contact.Velocity = mine->VelocityBefore, contact.AngularVelocity = mine->AngularBefore;
    contact.RelativeVelocity = contact.Velocity - (theirs ? theirs->VelocityBefore : Vec3(0));
    CallListeners<IContactListener>(own, other, change, [&](IContactListener& listener) {
        if (change == Change::Enter) listener.OnContactEnter(contact);
        if (change == Change::Stay) listener.OnContactStay(contact);
        if (change == Change::Exit) listener.OnContactExit(contact);
    });
}

void PhysicsWorld::TellTrigger(Change change, Collider& own, Collider& other)
{
    CallListeners<ITriggerListener>(own, other, change, [&](ITriggerListener& listener) {
        if (change == Change::Enter) listener.OnTriggerEnter(other);
        if (change == Change::Stay) listener.OnTriggerStay(other);
        if (change == Change::Exit) listener.OnTriggerExit(other);
    });
}

} // namespace Engine
