/*
 * Tracks the rigid bodies whose colliders touch the water's trigger, and drives the WaterBody of
 * each. Enter and stay events both go through Register, which starts a contact or refreshes its
 * depth; exit events take colliders away until none is left. The contact list is the shared state,
 * and it can change while events are raised, so entries are looked up afresh or copied before such
 * calls.
 */
#include "game/battle/water/WaterSystem.h"

#include "engine/physics/Physics.h"
#include "engine/scene/Transform.h"
#include "game/common/pooling/PoolingSystem.h"

#include <algorithm>

namespace KV
{

void WaterSystem::OnCreated()
{
    if (splashParticles) PoolingSystem::Preload(splashParticles, 1, GetScene());
}

// The pointer leads into the contacts vector, so it holds only until that list next changes. Null
// means that the body's WaterBody is not active.
WaterSystem::WaterContact* WaterSystem::FindContact(RigidBody& body)
{
    const auto found = std::ranges::find_if(contacts, [&](const auto& entry) { return entry.first == Ref(body); });
    if (found != contacts.end()) return &found->second;
    auto& water = body.Object().GetOrAdd<WaterBody>();
    if (!water.IsActive()) return nullptr;
    contacts.emplace_back(Ref(body), WaterContact{.Body = water});
    WaterContact& contact = contacts.back().second;
    // If something else takes the body out of the water, its contact goes too, and the next stay
    // event can begin a new one.
    contact.Exit = water.WaterExited.Subscribe([this, body = Ref(body)] { RemoveContact(body); });
    return &contact;
}

void WaterSystem::Register(Collider& other)
{
    const Ref<RigidBody> body = other.Body();
    WaterContact* contact = body ? FindContact(*body) : nullptr;
    if (!contact) return;
    if (!contact->Body || !contact->Body->IsActive()) return RemoveContact(body);

    const Transform& surface = GetTransform();
    // Positive below the surface: with the surface at height 5, the body at 3 and up pointing
    // straight up, this gives 2. A body at 6 gives -1.
    const float depth = Dot(surface.Position() - body->Position(), surface.Up());
    const Ref<WaterBody> water = contact->Body; // whoever hears of it may change the list
    if (water->IsInWater())
    {
        DropStaleColliders(*contact, *body);
        // Stay events bring the same collider again and again, so it is added only once.
        if (std::ranges::find(contact->Colliders, Ref(other)) == contact->Colliders.end())
            contact->Colliders.push_back(other);
        water->SetWaterDepth(depth);
        return;
    }
    contact->Colliders = {other};
    if (splashParticles)
        PoolingSystem::Pool(splashParticles, {.Position = GetSurfacePoint(other), .Rotation = Quaternion()});
    // Comes last because it raises events. The drag follows the speed at this moment and is not
    // evaluated again while the body stays in.
    water->EnterWater(depth, moveSpeedDrag.Evaluate(Length(body->Velocity())), rotationDrag);
}

void WaterSystem::OnTriggerExit(Collider& other)
{
    const Ref<RigidBody> body = other.Body();
    const auto found = std::ranges::find_if(contacts, [&](const auto& entry) { return body && entry.first == body; });
    if (found == contacts.end()) return;
    std::vector<Ref<Collider>>& colliders = found->second.Colliders;
    std::erase(colliders, Ref(other));
    DropStaleColliders(found->second, *body);
    if (!colliders.empty()) return;
    // The last collider is tested against the actual poses before the body is let go. If it still
    // overlaps the water, it goes back on the list and the contact lives on.
    if (StillTouches(other))
        colliders.push_back(other);
    else
        RemoveContact(body);
}

bool WaterSystem::StillTouches(const Collider& other) const
{
    const auto* water = Get<Collider>();
    const auto poseOf = [](const Collider& collider) {
        return Pose{collider.GetTransform().Position(), collider.GetTransform().Rotation()};
    };
    return water && water->IsActive() && other.IsActive() &&
           Physics::Current().Overlap(*water, poseOf(*water), other, poseOf(other));
}

void WaterSystem::DropStaleColliders(WaterContact& contact, const RigidBody& body)
{
    std::erase_if(contact.Colliders, [&](const Ref<Collider>& collider) {
        return !collider || !collider->IsActive() || collider->Body().Get() != &body;
    });
}

void WaterSystem::RemoveContact(const Ref<RigidBody>& body)
{
    const auto found = std::ranges::find_if(contacts, [&](const auto& entry) { return entry.first == body; });
    if (found == contacts.end()) return;
    const Ref<WaterBody> water = found->second.Body;
    // Erased before ExitWater, which raises WaterExited: a call that comes back here finds no
    // entry and stops.
    contacts.erase(found);
    if (water) water->ExitWater();
}

void WaterSystem::OnDisabled()
{
    // The list is taken out whole, so listeners that touch contacts meet an empty one and cannot
    // disturb this loop.
    for (const auto& [body, contact] : std::exchange(contacts, {}))
        if (contact.Body) contact.Body->ExitWater();
}

Vec3 WaterSystem::GetSurfacePoint(const Collider& other) const
{
    const Vec3 surface = GetTransform().Position(), up = GetTransform().Up();
    // Drops a point onto the surface plane along up: with the surface at height 5, a point at 8 is
    // 3 above it and lands at 5. Needs up to have length 1.
    const auto project = [&](Vec3 point) { return point - up * Dot(point - surface, up); };
    return project(other.ClosestPoint(project(other.Bounds().Center())));
}

} // namespace KV
