/*
 * Turns a vehicle's entry into the trigger collider into two rounds of events, one at once and one
 * after a wait. The vehicle and the action that pushed it last are noted on entry, and both rounds
 * get that same context, so an action that ends during the wait keeps its credit.
 */
#include "game/combat/hazards/VehicleActivationTrigger.h"

#include "engine/core/Clock.h"
#include "engine/physics/Collider.h"
#include "engine/scene/SceneObject.h"
#include "game/combat/entities/GameEntityScope.h"
#include "game/combat/impacts/CombatMotionAttribution.h"
#include "game/combat/impacts/VehicleImpactReceiver.h"

namespace KV
{

void VehicleActivationTrigger::Initialize(CombatActionTracker& tracker)
{
    actions = tracker;
}

void VehicleActivationTrigger::OnTriggerEnter(Collider& other)
{
    auto* entity = other.Object().GetInParents<GameEntityScope>();
    // TryFire comes last, so that a collider without an impact receiver can't set the trigger off.
    if (!entity || !entity->TryResolve<IEntityImpactReceiver>() || !TryFire()) return;
    Forget(ActivateAsync(Describe(*entity)), this);
}

VehicleActivationContext VehicleActivationTrigger::Describe(GameEntityScope& vehicle) const
{
    VehicleActivationContext context{.Vehicle = vehicle,
                                     .OccurredAt = static_cast<float>(Clock::Current().UnscaledNow())};
    const auto* motion = vehicle.TryResolve<CombatMotionAttribution>();
    // Without a ledger, a remembered push or a known action, the context goes out with no credit
    // and a push time of -1.
    if (!actions || !motion || !motion->TryGetLatest()) return context;
    if (const auto action = actions->TryGetContext(motion->TryGetLatest()->ActionId))
    {
        context.CombatContext = *action;
        context.MotionAttributionOccurredAt = motion->TryGetLatest()->RecordedAt;
    }
    return context;
}

Task<> VehicleActivationTrigger::ActivateAsync(VehicleActivationContext context)
{
    Triggered.Raise(context);
    OnTriggered.Raise();
    if (!co_await WaitAsync()) co_return;
    Activated.Raise(context);
    OnActivated.Raise();
}

} // namespace KV
