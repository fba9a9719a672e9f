#pragma once

#include "engine/core/Observable.h"
#include "game/combat/ledger/EntityHit.h"

namespace KV
{

struct GameEntityStats
{
    int MaxHealth = 0;
};

/// An entity's health in whole points. Harm comes through EntityDamageSystem, which knows why. An error of those who
/// listen is logged, and the others hear it all the same.
class EntityHealth : public Living
{
public:
    explicit EntityHealth(const GameEntityStats& stats);

    const ReadOnly<int>& CurrentHealth() const { return currentHealth; }

    const ReadOnly<int>& MaxHealth() const { return maxHealth; }

    /// Follows the current health.
    const ReadOnly<bool>& IsAlive() const { return isAlive; }

    /// Gives what was healed: nothing for the dead.
    int Heal(int amount);

    /// Pays with health, but never with the last point. Gives what was spent.
    int SpendHealth(int amount);

    /// Brings a dead entity back with this share of its health, one point at least.
    bool TryRestore(int healthPercent);

    /// Carries the health after TryRestore.
    Event<int> HealthRestored;

    /// The player has changed the vehicle before the battle. It is as good as new.
    void ApplyPreBattleMaxHealth(int value);

private:
    friend class EntityDamageSystem;

    EntityDamageResult ApplyDamage(int damage);

    Observable<int> currentHealth, maxHealth;
    Observable<bool> isAlive;
    Subscription life; // the first to hear of the health
};

} // namespace KV
