/*
 * Books a lost zone under the combat action that was damaging the entity at that moment.
 * Initialize subscribes to the zones, and whoever does the damage holds a Tracking from Track
 * meanwhile. When a zone comes off, OnDetached records it only if the open trackings agree on one
 * action.
 */
#include "game/combat/entities/EntityDamageZoneTracker.h"

#include "engine/core/Clock.h"
#include "game/combat/entities/GameEntityScope.h"

#include <algorithm>

namespace KV
{

EntityDamageZoneTracker::EntityDamageZoneTracker(GameEntityScope& entity, CombatActionTracker& actions)
    : entity(entity), actions(actions)
{}

void EntityDamageZoneTracker::Initialize()
{
    entity.Object().GetAllInChildren<EntityDamageZone>(zones, Inactive::Include);
    for (const Ref<EntityDamageZone>& zone : zones)
        detached.push_back(zone->Detached.Subscribe([this](const auto& lost) { OnDetached(*lost); }));
    isInitialized = true;
}

EntityDamageZoneTracker::Tracking EntityDamageZoneTracker::Track(const CombatActionContext& context)
{
    // Before Initialize and after Dispose the caller gets an empty Tracking, whose End does
    // nothing.
    if (!isInitialized) return {};
    tracked.push_back({++lastId, context});
    return {*this, lastId};
}

EntityDamageZoneTracker::Tracking& EntityDamageZoneTracker::Tracking::operator=(Tracking&& other) noexcept
{
    // The scope held so far moves into a local, whose destructor ends it on return.
    const Tracking previous = std::move(*this);
    tracker = std::move(other.tracker);
    id = other.id;
    return *this;
}

void EntityDamageZoneTracker::Tracking::End()
{
    // Emptying the handle makes a second End harmless, such as the destructor's after an explicit
    // one.
    const Ref<EntityDamageZoneTracker> owner = std::exchange(tracker, {});
    if (owner) std::erase_if(owner->tracked, [this](const Tracked& scope) { return scope.Id == id; });
}

/// None while the vehicle blows up: whoever has killed it has pierced no armour by that.
CombatActionId EntityDamageZoneTracker::TrackedAction() const
{
    if (tracked.empty()) return {};
    const CombatActionId first = tracked.front().Context.ActionId();
    // Overlapping scopes of one action are fine: 7 and 7 give 7, while 7 and 8 give none.
    const bool isOne = std::ranges::all_of(tracked, [first](const Tracked& scope) {
        return scope.Context.IsValid() && scope.Context.ActionId() == first &&
               scope.Context.Cause().Type != CombatCauseType::VehicleDestruction;
    });
    return isOne ? first : CombatActionId();
}

void EntityDamageZoneTracker::OnDetached(EntityDamageZone& zone)
{
    const std::optional<CombatActionContext> context = actions.TryGetContext(TrackedAction());
    if (!context) return;
    context->TryRecord(
        EntityDamageZoneDestroyedOutcome{.Context = *context,
                                         .Target = CombatActor::FromEntity(entity),
                                         .ZoneInstanceId = zone.Object().InstanceId(),
                                         .ZoneInfo = zone.Info(),
                                         .OccurredAt = static_cast<float>(Clock::Current().UnscaledNow())});
}

void EntityDamageZoneTracker::Dispose()
{
    isInitialized = false;
    // Handles still held find nothing to erase later: lastId isn't reset, so their ids don't come
    // back after another Initialize.
    tracked.clear();
    detached.clear();
    zones.clear();
}

} // namespace KV
