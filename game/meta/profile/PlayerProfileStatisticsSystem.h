#pragma once

#include "engine/inject/Roles.h"
#include "game/battle/IGameplaySubSystem.h"
#include "game/combat/ledger/CombatActionTracker.h"
#include "game/core/save/PersistenceManager.h"
#include "game/meta/profile/PlayerProfileDataManager.h"

#include <map>

namespace KV
{

/// Counts the player's shots, hits and battles, each saved at once. A shot counts when it is settled, unless it was
/// cancelled; what it left behind may still make a hit of it.
class PlayerProfileStatisticsSystem : public Living, public IGameplaySubSystem, public IDisposable
{
public:
    PlayerProfileStatisticsSystem(CombatActionTracker& tracker, PlayerProfileDataManager& profile,
                                  PersistenceManager& persistence);

    void OnGameplayStarted() override { isAccepting = !isFinished; }

    void OnGameplayFinished(MatchOutcome outcome) override;

    void Dispose() override { Finish(); }

private:
    struct Shot
    {
        bool HasHit = false, IsCanceled = false, IsRecorded = false;
    };

    void OnActionStarted(const CombatActionContext& action);
    void OnDamage(const EntityDamageOutcome& damage);
    void OnSettled(const CombatActionSettlement& settlement);
    Shot* Find(CombatActionId id);
    void Finish();

    PlayerProfileDataManager& profile;
    PersistenceManager& persistence;
    std::map<std::int64_t, Shot> shots; // by the number of their action
    bool isAccepting = false, isFinished = false;
    std::vector<Subscription> subscriptions;
};

} // namespace KV
