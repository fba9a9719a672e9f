#pragma once

#include "game/battle/GameplayRoster.h"
#include "game/battle/VehicleFireSystem.h"
#include "game/combat/ledger/CombatActionTracker.h"

#include <unordered_map>

namespace KV
{

/// What a shot did to those who fight.
class BotEmojiShotOutcome
{
public:
    BotEmojiShotOutcome(Ref<GameEntityScope> shooter, bool hasDeferredDamage)
        : Shooter(std::move(shooter)), HasDeferredDamage(hasDeferredDamage)
    {}

    Ref<GameEntityScope> Shooter;
    bool HasDeferredDamage = false; // more may come later

    void AddDamage(const Ref<GameEntityScope>& target, int damage) { damages[target] += damage; }

    /// Of the target's whole health.
    float GetDamageFraction(const Ref<GameEntityScope>& target) const;

private:
    std::unordered_map<Ref<GameEntityScope>, int> damages;
};

/// Tells for each shot of a battle what it has done, once it has done it.
class BotEmojiShotDetector
{
public:
    BotEmojiShotDetector(const GameplayRoster& roster, CombatActionTracker& actionTracker);

    void Start();

    /// Forgets the shots under way.
    void Stop();

    Event<BotEmojiShotOutcome> ShotResolved;

private:
    Ref<GameEntityScope> FindEntity(const CombatActor& actor) const;
    void OnShotStarted(const ShotOperation& shot);
    void OnDamage(const EntityDamageOutcome& outcome);
    void OnSettled(const CombatActionSettlement& settlement);

    const GameplayRoster& roster;
    CombatActionTracker& actionTracker;
    std::unordered_map<CombatActionId, BotEmojiShotOutcome> shots;
    std::vector<Subscription> subscriptions;
};

} // namespace KV
