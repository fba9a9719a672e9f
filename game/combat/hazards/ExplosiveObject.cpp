/*
 * Carries an explosive from ready through requested to detonated, with no way back. Vehicles, fire
 * and direct calls all end in TryDetonate, which hands the request to the level's queue; the queue
 * calls GoOff when the turn comes. GoOff then works in an action derived from the one that caused
 * it, so the harm stays on that account. Initialize must have supplied the queue, or requests are
 * refused.
 */
#include "game/combat/hazards/ExplosiveObject.h"

#include "engine/async/Combine.h"
#include "engine/core/Clock.h"
#include "game/combat/hazards/ExplosiveDetonationQueue.h"
#include "game/combat/hazards/VehicleActivationTrigger.h"
#include "game/combat/impacts/ImpactEffectExecutor.h"
#include "game/combat/ledger/CombatActionTracker.h"
#include "game/combat/ledger/CombatDamageBatch.h"
#include "game/common/pooling/PoolingSystem.h"

namespace KV
{

void ExplosiveObject::OnCreated()
{
    auto* trigger = Get<VehicleActivationTrigger>();
    if (!trigger) return;
    // The subscription is kept in a member, since the handler uses this object.
    vehicles = trigger->Activated.Subscribe([this](const VehicleActivationContext& activation) {
        TryDetonate({.Context = activation.CombatContext,
                     .TriggerType = CombatDetonationTriggerType::VehicleEntry,
                     .TriggerVehicle = activation.Vehicle,
                     .TriggerOccurredAt = activation.OccurredAt,
                     .TriggerAttributionOccurredAt = activation.MotionAttributionOccurredAt});
    });
}

void ExplosiveObject::Initialize(ExplosiveDetonationQueue& newQueue)
{
    queue = newQueue;
}

void ExplosiveObject::OnFireExposure(const CombatActionContext& action)
{
    TryDetonate({.Context = action, .TriggerType = CombatDetonationTriggerType::Fire});
}

bool ExplosiveObject::TryDetonate(ExplosiveDetonationRequest request, std::optional<Vec3> source)
{
    if (!CanDetonate()) return false;
    // Set before the queue is asked, because it may call GoOff within that very call; set
    // afterwards, it would overwrite Detonated.
    state = State::Requested;
    // Written as a negation so that NaN is replaced as well as the default of -1.
    if (!(request.TriggerOccurredAt >= 0))
        request.TriggerOccurredAt = static_cast<float>(Clock::Current().UnscaledNow());
    // Squared distance is enough for sorting. Without a source it is 0, which puts the explosive
    // ahead of more distant ones of the same frame.
    queue->Request(*this, request, source ? SquaredLength(Place().Position() - *source) : 0);
    return true;
}

void ExplosiveObject::GoOff(const ExplosiveDetonationRequest& request)
{
    state = State::Detonated;
    // Opened before the action's lease and so released after it, in the same order as for a
    // waiting entry.
    const CombatDamageBatch::Lease open = queue->damageBatch.Begin();
    const int id = Object().InstanceId();
    const CombatActionContext action = request.Context.DeriveExplosive(ObjectType, id);
    const CombatActionLease lease = action.AcquireLease();
    // Recorded before the impact is carried out, so the detonation stands in the action ahead of
    // the harm it does. Without a vehicle the actor stays a default one.
    action.TryRecord(ExplosiveDetonationOutcome{
        .Context = action,
        .ExplosiveInstanceId = id,
        .ExplosiveType = ObjectType,
        .TriggerType = request.TriggerType,
        .TriggerActor = request.TriggerVehicle ? CombatActor::FromEntity(request.TriggerVehicle) : CombatActor(),
        .TriggerOccurredAt = request.TriggerOccurredAt,
        .TriggerAttributionOccurredAt = request.TriggerAttributionOccurredAt,
        .OccurredAt = static_cast<float>(Clock::Current().UnscaledNow())});

    const Vec3 point = Place().Position(), up = Place().Up();
    PoolingSystem::Pool(ExplosionEffect, {.Position = point, .Rotation = Place().Rotation(), .In = GetScene()});
    // Not awaited: the event below is raised without waiting for the impact to complete.
    Forget(queue->impacts
               .Execute({.Point = point,
                         .Normal = up,
                         .Direction = up,
                         .HitMask = HitMask,
                         .Settings = Damage,
                         .Damage = ImpactDamage::FromMaxHealthPercent(HealthDamage),
                         .Action = action,
                         .UseRadialForce = true,
                         .PlayDamageHaptic = false})
               .Completion,
           this);
    OnDetonate.Raise();
}

void ExplosiveObject::Mark(Marks<ExplosiveObject>& marks)
{
    marks.OnlyOne();
    marks[&ExplosiveObject::HealthDamage].Range(0, 100);
}

} // namespace KV
