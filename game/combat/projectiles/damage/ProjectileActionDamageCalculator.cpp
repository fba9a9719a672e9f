/*
 * Works out a shot's damage from the weapon's and the shooter's health, and takes the health it
 * costs. A call changes the shooter, so one shot may make it just once.
 */
#include "game/combat/projectiles/damage/ProjectileActionDamageCalculator.h"

#include "game/combat/entities/GameEntityScope.h"
#include "game/combat/projectiles/ProjectileConfig.h"

namespace KV
{

namespace
{

float BerserkMultiplier(const ProjectileActionModifiersConfig& modifiers, int health, int maxHealth)
{
    if (modifiers.BerserkMultiplierByMissingHealth.Keys.empty()) return 1;
    // With 30 of 120 health, 0.75 is missing. Without a positive maximum nothing counts as
    // missing.
    const float missing = maxHealth > 0 ? Clamp01(1 - static_cast<float>(health) / static_cast<float>(maxHealth)) : 0;
    // The inner maximum keeps the upper bound from falling below 1, which std::clamp does not
    // allow.
    return std::clamp(modifiers.BerserkMultiplierByMissingHealth.Evaluate(missing), 1.f,
                      std::max(1.f, modifiers.MaxBerserkMultiplier));
}

} // namespace

double ProjectileActionDamageCalculator::CalculateAndPay(const GameEntityScope& owner, const ArmamentEntry& weapon)
{
    const std::optional<ProjectileActionModifiersConfig>& modifiers = weapon.Config->ActionModifiers;
    if (!modifiers) return weapon.ActionDamage;

    auto& health = owner.Resolve<EntityHealth>();
    const int before = health.CurrentHealth().Value();
    float multiplier = BerserkMultiplier(*modifiers, before, health.MaxHealth().Value());
    if (modifiers->BloodStakeHealthPercent > 0)
    {
        // A share of the current health, not of the maximum, rounded down: 10 percent of 37 costs
        // 3.
        const float cost = std::min(modifiers->BloodStakeHealthPercent, 100.f) * static_cast<float>(before) / 100;
        health.SpendHealth(ToInt32(std::floor(cost)));
        multiplier *= std::max(1.f, modifiers->BloodStakeDamageMultiplier);
    }
    return multiplier * weapon.ActionDamage;
}

} // namespace KV
