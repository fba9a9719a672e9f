/*
 * Keeps the tracked combat actions and publishes their course: started, sealed, settled,
 * completed. A sealed action still takes outcomes and leases, settles when no lease is out, and
 * may do so repeatedly. It completes after ten quiet seconds or, when canceled, as soon as no
 * lease is out. Handlers run in the middle of these steps and may change the list, so ids and
 * copies, not pointers to actions, are carried across a Publish. Expiry depends on Tick being
 * called.
 */
#include "game/combat/ledger/CombatActionTracker.h"

#include "engine/core/Clock.h"
#include "engine/core/Errors.h"

#include <algorithm>

namespace KV
{

namespace
{

constexpr std::int64_t RetentionTicks = 10 * Clock::TicksPerSecond;
constexpr std::int64_t CleanupTicks = Clock::TicksPerSecond / 4;

std::int64_t Now()
{
    return Clock::Current().Ticks(Time::Unscaled);
}

} // namespace

CombatActionLease::CombatActionLease(CombatActionTracker& tracker, CombatActionId actionId)
    : tracker(tracker), actionId(actionId)
{}

CombatActionLease& CombatActionLease::operator=(CombatActionLease&& other) noexcept
{
    // The old lease moves into a local, whose destructor gives it back after this one has taken
    // over the other.
    CombatActionLease previous = std::move(*this);
    tracker = std::move(other.tracker);
    actionId = other.actionId;
    return *this;
}

CombatActionLease::~CombatActionLease()
{
    Release();
}

void CombatActionLease::Release()
{
    // Emptied before the call, so that a second Release, or the destructor after it, does nothing.
    const Ref<CombatActionTracker> owner = std::exchange(tracker, {});
    if (owner) owner->Release(actionId);
}

bool CombatActionTracker::Action::IsIdle(std::int64_t at) const
{
    // With the last activity at 12 s a sealed action is idle from 22 s on. One that isn't sealed,
    // or still has a lease out, never is.
    return IsSealed && PendingLeases == 0 && at - LastActivity >= RetentionTicks;
}

bool CombatActionTracker::Action::AcceptsActivity(std::int64_t at) const
{
    return !IsCanceled && !IsIdle(at);
}

CombatActionStep CombatActionTracker::Action::Step(std::int64_t at) const
{
    return {Id, SourceId, RootActor, static_cast<float>(Clock::ToSeconds(at)), IsCanceled};
}

CombatActionId CombatActionTracker::NextId(const CombatActor& rootActor)
{
    if (!rootActor.IsValid()) throw ArgumentError("A combat action requires a valid root actor.", "rootActor");
    if (isDisposed) throw ObjectDisposedError("CombatActionTracker has ended with its level.");
    // Numbers only rise and new actions go to the end, which keeps the list sorted for Find.
    // Untracked actions use up numbers too and leave gaps.
    return {++lastId};
}

CombatActionContext CombatActionTracker::Begin(const Ref<GameEntityScope>& rootInstigator)
{
    return Begin(CombatActor::FromEntity(rootInstigator));
}

CombatActionContext CombatActionTracker::BeginEffect(const CombatActor& rootActor, CombatActionId sourceActionId)
{
    const CombatActionId id = NextId(rootActor);
    // The context copies what it needs, because a handler that begins another action may move the
    // list's elements.
    const CombatActionContext context = ContextOf(actions.emplace_back(id, sourceActionId, rootActor, Now()));
    ActionStarted.Publish(context);
    return context;
}

CombatActionContext CombatActionTracker::BeginUntracked(const Ref<GameEntityScope>& rootInstigator)
{
    return BeginUntracked(CombatActor::FromEntity(rootInstigator));
}

CombatActionContext CombatActionTracker::BeginUntracked(const CombatActor& rootActor)
{
    return CombatActionContext(*this, NextId(rootActor), rootActor, {}, false, {});
}

CombatActionContext CombatActionTracker::ContextOf(const Action& action)
{
    return CombatActionContext(*this, action.Id, action.RootActor, {}, true, action.SourceId);
}

CombatActionTracker::Action* CombatActionTracker::Find(CombatActionId id)
{
    // Finds the first number that isn't smaller, so equality must be checked: among 3 and 5, a
    // search for 4 lands on 5 and gives null.
    const auto found = std::ranges::lower_bound(actions, id.Value, {}, [](const Action& a) { return a.Id.Value; });
    return found != actions.end() && found->Id == id ? &*found : nullptr;
}

CombatActionTracker::Action* CombatActionTracker::Find(const CombatActionContext& context)
{
    // Each tracker counts for itself, so the same number from another one would mean a different
    // action.
    return context.IsOwnedBy(*this) ? Find(context.ActionId()) : nullptr;
}

void CombatActionTracker::Remove(const Action& action)
{
    // The index comes from the address, so the action must be the list's own element and not a
    // copy. The reference is no longer usable afterwards.
    actions.erase(actions.begin() + (&action - actions.data()));
}

std::optional<CombatActionContext> CombatActionTracker::TryGetContext(CombatActionId actionId)
{
    const Action* action = Find(actionId);
    return action && action->AcceptsActivity(Now()) ? std::optional(ContextOf(*action)) : std::nullopt;
}

void CombatActionTracker::Seal(const CombatActionContext& context)
{
    if (Action* action = Find(context); action && !action->IsSealed) Seal(*action, false);
}

void CombatActionTracker::Cancel(const CombatActionContext& context)
{
    if (Action* action = Find(context); action && !action->IsSealed) Seal(*action, true);
}

void CombatActionTracker::Seal(Action& action, bool isCanceled)
{
    // Copied because the action may have moved or gone once the handlers have run.
    const CombatActionId id = action.Id;
    action.LastActivity = Now();
    action.IsSealed = true;
    action.IsCanceled = isCanceled;
    ActionSealed.Publish({action.Step(action.LastActivity)});
    // Settling comes before completion, which removes the action. Canceling without leases thus
    // publishes sealed, settled and completed in one call.
    SettleIfReady(id);
    CompleteIfCanceled(id);
}

CombatActionLease CombatActionTracker::AcquireLease(const CombatActionContext& context)
{
    const std::int64_t now = Now();
    Action* action = Find(context);
    if (!action || !action->AcceptsActivity(now)) return {};
    action->LastActivity = now;
    action->PendingLeases++;
    // New work opens a settled action again, and it settles once more when the lease comes back.
    action->IsSettled = false;
    return {*this, action->Id};
}

void CombatActionTracker::Release(CombatActionId id)
{
    Action* action = Find(id);
    if (!action) return;
    action->PendingLeases--;
    // Giving back a lease counts as activity, so the ten seconds start anew.
    action->LastActivity = Now();
    SettleIfReady(id);
    CompleteIfCanceled(id);
}

void CombatActionTracker::SettleIfReady(CombatActionId id)
{
    Action* action = Find(id);
    if (!action || !action->IsSealed || action->PendingLeases > 0 || action->IsSettled) return;
    action->IsSettled = true;
    ActionSettled.Publish({action->Step(Now())});
}

void CombatActionTracker::CompleteIfCanceled(CombatActionId id)
{
    const Action* action = Find(id);
    if (!action || !action->IsCanceled || action->PendingLeases > 0) return;
    // Taken before Remove, which destroys the action it is made from.
    const CombatActionCompletion completion{action->Step(Now())};
    Remove(*action);
    ActionCompleted.Publish(completion);
}

template <class Outcome>
bool CombatActionTracker::Record(const CombatActionContext& context, const Outcome& outcome,
                                 CombatEvent<Outcome>& event)
{
    // The outcome has a context of its own, which must name the same action and belong to this
    // tracker.
    if (context.ActionId() != outcome.Context.ActionId() || !outcome.Context.IsOwnedBy(*this)) return false;
    const std::int64_t now = Now();
    Action* action = Find(context);
    if (!action || !action->AcceptsActivity(now)) return false;
    action->LastActivity = now;
    // Lets a sealed action without leases settle again after this outcome, so listeners hear of
    // settling after each late result.
    action->IsSettled = false;
    const CombatActionId id = action->Id;
    event.Publish(outcome);
    SettleIfReady(id);
    return true;
}

bool CombatActionTracker::TryRecord(const CombatActionContext& context, const EntityDamageOutcome& outcome)
{
    return Record(context, outcome, EntityDamageRecorded);
}

bool CombatActionTracker::TryRecord(const CombatActionContext& context, const EntityDamageZoneDestroyedOutcome& outcome)
{
    return Record(context, outcome, EntityDamageZoneDestroyed);
}

bool CombatActionTracker::TryRecord(const CombatActionContext& context, const InteractiveObjectHitOutcome& outcome)
{
    return Record(context, outcome, InteractiveObjectHit);
}

bool CombatActionTracker::TryRecord(const CombatActionContext& context, const VoxelDamageOutcome& outcome)
{
    return Record(context, outcome, VoxelDamageRecorded);
}

bool CombatActionTracker::TryRecord(const CombatActionContext& context, const ExplosiveDetonationOutcome& outcome)
{
    return Record(context, outcome, ExplosiveDetonated);
}

void CombatActionTracker::Tick()
{
    const std::int64_t now = Now();
    if (now < nextCleanup) return;
    // The list is searched at most four times a second, so completion may come a little later than
    // the ten seconds.
    nextCleanup = now + CleanupTicks;
    CompleteExpired(now);
}

void CombatActionTracker::CompleteExpired(std::int64_t at)
{
    std::vector<CombatActionCompletion> completions;
    for (const Action& action : actions)
        if (action.IsIdle(at)) completions.push_back({action.Step(at)});
    if (completions.empty()) return;
    // Expired actions leave the list before anyone is told, so handlers may change it freely. Both
    // passes use the same time and so pick the same actions.
    std::erase_if(actions, [at](const Action& action) { return action.IsIdle(at); });
    for (const CombatActionCompletion& completion : completions)
        ActionCompleted.Publish(completion);
}

void CombatActionTracker::Dispose()
{
    // From here on new actions throw, while seals, leases and outcomes find no entry and do
    // nothing. Actions still open are dropped without a completion.
    isDisposed = true;
    actions.clear();
    ActionStarted.Clear();
    ActionSealed.Clear();
    ActionSettled.Clear();
    EntityDamageRecorded.Clear();
    EntityDamageZoneDestroyed.Clear();
    InteractiveObjectHit.Clear();
    VoxelDamageRecorded.Clear();
    ExplosiveDetonated.Clear();
    ActionCompleted.Clear();
}

} // namespace KV
