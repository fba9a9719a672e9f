#pragma once

#include "engine/core/Living.h"
#include "engine/inject/Roles.h"
#include "game/combat/ledger/CombatOutcomes.h"

#include <vector>

namespace KV
{

/// A step in the life of an action.
struct CombatActionStep
{
    CombatActionId ActionId, SourceActionId;
    CombatActor RootActor;
    float OccurredAt = 0; // unscaled time
    bool IsCanceled = false;

    bool IsPlayerAction() const { return RootActor.IsPlayer; }
};

struct CombatActionSeal : CombatActionStep
{};

struct CombatActionSettlement : CombatActionStep
{};

struct CombatActionCompletion : CombatActionStep
{};

/// Work of an action that isn't done yet: it ends when this goes. An empty one stands for an action that takes no more.
class [[nodiscard]] CombatActionLease
{
public:
    CombatActionLease() = default;
    CombatActionLease(CombatActionTracker& tracker, CombatActionId actionId);
    CombatActionLease(CombatActionLease&& other) noexcept = default;
    CombatActionLease& operator=(CombatActionLease&& other) noexcept;
    ~CombatActionLease();

    void Release();

    /// Whether it counts.
    explicit operator bool() const { return !tracker.IsEmpty(); }

private:
    Ref<CombatActionTracker> tracker;
    CombatActionId actionId;
};

/// The ledger of a level: every shot, and every later harm of what a shot left behind, is an action with a number. It
/// tells what each action did, and when it can do no more:
///
///     ActionStarted → outcomes → ActionSealed → ActionSettled → ActionCompleted
///
/// An action is sealed when no new work will begin for it, settled when its last lease has ended, and completed ten
/// seconds after it last did something. An outcome that comes in these ten seconds settles it once more. A cancelled
/// action takes nothing more and completes with its last lease.
///
/// Only beginning an action can fail. All else does nothing for an action that isn't known here or takes no more.
class CombatActionTracker : public Living, public ITickable, public IDisposable
{
public:
    CombatActionContext Begin(const Ref<GameEntityScope>& rootInstigator);

    CombatActionContext Begin(const CombatActor& rootActor) { return BeginEffect(rootActor, {}); }

    /// One step of harm by what `sourceActionId` left behind.
    CombatActionContext BeginEffect(const CombatActor& rootActor, CombatActionId sourceActionId);

    /// Only a number: no events, and outcomes aren't taken.
    CombatActionContext BeginUntracked(const Ref<GameEntityScope>& rootInstigator);
    CombatActionContext BeginUntracked(const CombatActor& rootActor);

    void Seal(const CombatActionContext& context);

    /// Without effect once it is sealed.
    void Cancel(const CombatActionContext& context);

    /// By its number alone, for those who kept nothing else. Empty when the action takes no more.
    std::optional<CombatActionContext> TryGetContext(CombatActionId actionId);

    CombatActionLease AcquireLease(const CombatActionContext& context);

    bool TryRecord(const CombatActionContext& context, const EntityDamageOutcome& outcome);
    bool TryRecord(const CombatActionContext& context, const EntityDamageZoneDestroyedOutcome& outcome);
    bool TryRecord(const CombatActionContext& context, const InteractiveObjectHitOutcome& outcome);
    bool TryRecord(const CombatActionContext& context, const VoxelDamageOutcome& outcome);
    bool TryRecord(const CombatActionContext& context, const ExplosiveDetonationOutcome& outcome);

    /// Comes before the one who begins the action has its context.
    CombatEvent<CombatActionContext> ActionStarted;
    CombatEvent<CombatActionSeal> ActionSealed;
    CombatEvent<CombatActionSettlement> ActionSettled; // perhaps more than once
    CombatEvent<EntityDamageOutcome> EntityDamageRecorded;
    CombatEvent<EntityDamageZoneDestroyedOutcome> EntityDamageZoneDestroyed;
    CombatEvent<InteractiveObjectHitOutcome> InteractiveObjectHit;
    CombatEvent<VoxelDamageOutcome> VoxelDamageRecorded;
    CombatEvent<ExplosiveDetonationOutcome> ExplosiveDetonated;
    CombatEvent<CombatActionCompletion> ActionCompleted;

    void Tick() override;
    void Dispose() override;

private:
    friend class CombatActionLease;

    /// Events may begin and remove actions: look an action up again after each.
    struct Action
    {
        CombatActionId Id, SourceId;
        CombatActor RootActor;
        std::int64_t LastActivity; // ticks of unscaled time
        int PendingLeases = 0;
        bool IsSealed = false, IsCanceled = false, IsSettled = false;

        bool AcceptsActivity(std::int64_t at) const;
        bool IsIdle(std::int64_t at) const;
        CombatActionStep Step(std::int64_t at) const;
    };

    CombatActionId NextId(const CombatActor& rootActor);
    CombatActionContext ContextOf(const Action& action);
    Action* Find(CombatActionId id);
    Action* Find(const CombatActionContext& context);
    void Remove(const Action& action);

    template <class Outcome>
    bool Record(const CombatActionContext& context, const Outcome& outcome, CombatEvent<Outcome>& event);
    void Seal(Action& action, bool isCanceled);
    void Release(CombatActionId id);
    void SettleIfReady(CombatActionId id);
    void CompleteIfCanceled(CombatActionId id);
    void CompleteExpired(std::int64_t at);

    std::vector<Action> actions; // by number
    std::int64_t lastId = 0;
    std::int64_t nextCleanup = 0;
    bool isDisposed = false;
};

} // namespace KV
