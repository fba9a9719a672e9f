#pragma once

#include "engine/inject/Roles.h"
#include "game/combat/hazards/ExplosiveObject.h"
#include "game/combat/ledger/CombatActionTracker.h"
#include "game/combat/ledger/CombatDamageBatch.h"

namespace KV
{

class GameplayFlowConfig;
class ImpactEffectExecutor;

/// Lets the explosives of a level go off one after another, the nearest first. Until the last one has, no turn begins,
/// and the action that began it stays open.
class ExplosiveDetonationQueue : public Living, public ITickable, public IDisposable
{
public:
    ExplosiveDetonationQueue(const GameplayFlowConfig& flow, CombatDamageBatch& damageBatch,
                             ImpactEffectExecutor& impacts, CombatActionTracker& actions)
        : flow(flow), damageBatch(damageBatch), impacts(impacts), actions(actions)
    {}

    /// Once for each level, when it begins: all of its explosives, sleeping ones too.
    void Arm(const Scene& scene);

    /// Sets it off at once, or in its turn while others wait or one has just gone off.
    void Request(ExplosiveObject& explosive, const ExplosiveDetonationRequest& request, float squaredDistance);

    void Tick() override;
    void Dispose() override;

private:
    friend class ExplosiveObject;

    struct Pending
    {
        std::int64_t Frame;
        float SquaredDistance;
        Ref<ExplosiveObject> Explosive;
        ExplosiveDetonationRequest Request;
        CombatDamageBatch::Lease OpenBatch; // declared first: it ends after the action's
        CombatActionLease OpenAction;
    };

    bool IsOpen() const;
    void GoOff(ExplosiveObject& explosive, const ExplosiveDetonationRequest& request);

    const GameplayFlowConfig& flow;
    CombatDamageBatch& damageBatch;
    ImpactEffectExecutor& impacts;
    CombatActionTracker& actions;
    std::vector<Pending> pending;    // the next one first
    std::int64_t nextDetonation = 0; // ticks of the battle's time before which it waits
    bool isDisposed = false;
};

} // namespace KV
