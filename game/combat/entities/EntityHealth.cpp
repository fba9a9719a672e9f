/*
 * Keeps an entity's health in whole points and derives IsAlive from it. Changes go through
 * currentHealth, and the constructor's subscription carries them over to isAlive. Damage, healing
 * and spending change only a living entity, and TryRestore only a dead one.
 */
#include "game/combat/entities/EntityHealth.h"

#include "engine/core/Math.h"

namespace KV
{

namespace
{

constexpr std::string_view ListenerFailed = "A listener of an entity's health failed: {0}";

} // namespace

EntityHealth::EntityHealth(const GameEntityStats& stats)
    : currentHealth(stats.MaxHealth), maxHealth(stats.MaxHealth), isAlive(stats.MaxHealth > 0),
      life(currentHealth.Subscribe([this](int health) { isAlive.SetEach(ListenerFailed, health > 0); }))
{}

EntityDamageResult EntityHealth::ApplyDamage(int damage)
{
    const int before = currentHealth.Value();
    // With 10 health, 25 damage takes 10 and leaves 0; the result still carries the 25 asked for.
    const int after = damage > 0 && before > 0 ? std::max(0, before - damage) : before;
    currentHealth.SetEach(ListenerFailed, after);
    return {damage, before - after, before, after};
}

int EntityHealth::Heal(int amount)
{
    const int before = currentHealth.Value();
    if (amount < 1 || before < 1) return 0;
    // Stops at the maximum: 50 points on 80 of 100 heal 20.
    const int healed = std::min(amount, maxHealth.Value() - before);
    currentHealth.SetEach(ListenerFailed, before + healed);
    return healed;
}

int EntityHealth::SpendHealth(int amount)
{
    const int before = currentHealth.Value();
    // With 10 health, asking for 15 spends 9; with 1 or 0 nothing is spent.
    const int spent = std::clamp(amount, 0, std::max(0, before - 1));
    currentHealth.SetEach(ListenerFailed, before - spent);
    return spent;
}

bool EntityHealth::TryRestore(int healthPercent)
{
    const int most = maxHealth.Value();
    if (isAlive.Value() || most < 1) return false;
    // Rounded up: 25 percent of 30 is 7.5 and restores 8, while 0 percent still restores 1.
    const double share = std::ceil(std::clamp(healthPercent, 0, 100) * static_cast<double>(most) / 100);
    const int restored = std::clamp(ToInt32(share), 1, most);
    currentHealth.SetEach(ListenerFailed, restored);
    // Raised after the health is set, so listeners find the entity alive.
    HealthRestored.RaiseEach(ListenerFailed, restored);
    return true;
}

void EntityHealth::ApplyPreBattleMaxHealth(int value)
{
    if (value == maxHealth.Value()) return;
    maxHealth.SetEach(ListenerFailed, value);
    currentHealth.SetEach(ListenerFailed, value);
}

} // namespace KV
