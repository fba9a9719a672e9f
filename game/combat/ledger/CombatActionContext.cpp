/*
 * Carries one combat action's number, actor and cause by value and passes leases and outcomes on
 * to the tracker, which holds the state. The Derive methods copy the ticket through WithCause and
 * exchange only the cause, so later harm still counts for the same action and actor. The TryRecord
 * overloads share Record, which turns away what can't be tracked.
 */
#include "game/combat/ledger/CombatActionContext.h"

#include "game/combat/ledger/CombatActionTracker.h"

namespace KV
{

CombatCause CombatCause::Projectile(int sourceInstanceId)
{
    // Other is named outright because the field's own default is Barrel.
    return {CombatCauseType::Projectile, sourceInstanceId, ExplosiveObjectType::Other};
}

CombatCause CombatCause::VehicleDestruction(int sourceInstanceId)
{
    return {CombatCauseType::VehicleDestruction, sourceInstanceId, ExplosiveObjectType::Other};
}

CombatCause CombatCause::ExplosiveObject(int sourceInstanceId, KV::ExplosiveObjectType type, const CombatCause& parent)
{
    const bool isChained = parent.IsExplosiveObject();
    // A barrel 7 set off by a projectile gets parent 0 and depth 1; a mine 9 set off by that
    // barrel gets parent 7 and depth 2. Any other cause in between starts again at 1.
    return {CombatCauseType::ExplosiveObject, sourceInstanceId, type, isChained ? parent.SourceInstanceId : 0,
            isChained ? parent.ExplosionDepth + 1 : 1};
}

CombatActionContext::CombatActionContext(Ref<CombatActionTracker> tracker, CombatActionId actionId,
                                         CombatActor rootActor, CombatCause cause, bool isTracked,
                                         CombatActionId sourceActionId)
    : tracker(std::move(tracker)), actionId(actionId), sourceActionId(sourceActionId), rootActor(rootActor),
      cause(cause), isTracked(isTracked)
{}

bool CombatActionContext::IsOwnedBy(const CombatActionTracker& owner) const
{
    return tracker.Get() == &owner;
}

CombatActionContext CombatActionContext::WithCause(const CombatCause& nearer) const
{
    if (!IsValid()) return {};
    CombatActionContext derived = *this;
    derived.cause = nearer;
    return derived;
}

CombatActionContext CombatActionContext::DeriveProjectile(int sourceInstanceId) const
{
    return WithCause(CombatCause::Projectile(sourceInstanceId));
}

CombatActionContext CombatActionContext::DeriveExplosive(ExplosiveObjectType type, int sourceInstanceId) const
{
    return WithCause(CombatCause::ExplosiveObject(sourceInstanceId, type, cause));
}

CombatActionContext CombatActionContext::DeriveVehicleDestruction(int sourceInstanceId) const
{
    return WithCause(CombatCause::VehicleDestruction(sourceInstanceId));
}

CombatActionLease CombatActionContext::AcquireLease() const
{
    // IsValid isn't enough, as an untracked action has a valid number too but no entry in the
    // tracker.
    return IsValid() && isTracked && tracker ? tracker->AcquireLease(*this) : CombatActionLease();
}

// The body can stand here, although it is a template, because only the overloads below use it.
template <class Outcome>
bool CombatActionContext::Record(const Outcome& outcome) const
{
    return IsValid() && isTracked && tracker && tracker->TryRecord(*this, outcome);
}

bool CombatActionContext::TryRecord(const EntityDamageOutcome& outcome) const
{
    return Record(outcome);
}

bool CombatActionContext::TryRecord(const EntityDamageZoneDestroyedOutcome& outcome) const
{
    return Record(outcome);
}

bool CombatActionContext::TryRecord(const InteractiveObjectHitOutcome& outcome) const
{
    return Record(outcome);
}

bool CombatActionContext::TryRecord(const VoxelDamageOutcome& outcome) const
{
    return Record(outcome);
}

bool CombatActionContext::TryRecord(const ExplosiveDetonationOutcome& outcome) const
{
    return Record(outcome);
}

} // namespace KV
