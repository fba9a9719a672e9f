/*
 * Finds the tier for a damage share by scanning the whole list, so tiers may stand in any order,
 * and reports unusable tiers as text.
 */
#include "game/levels/bots/BotProjectileSwitchConfig.h"

#include "game/levels/bots/Limits.h"

namespace KV
{

const BotProjectileSwitchTier* BotProjectileSwitchConfig::GetTier(float damageShare) const
{
    constexpr float Tolerance = 1e-4f;
    const BotProjectileSwitchTier *lowest = nullptr, *reached = nullptr;
    for (const BotProjectileSwitchTier& tier : Tiers)
    {
        if (!lowest || tier.DamageShare < lowest->DamageShare) lowest = &tier;
        // The tolerance lets a share that rounding put just below a threshold still reach it. With
        // thresholds 0.33, 0.66 and 1, a share of 0.7 gets 0.66.
        if (tier.DamageShare <= damageShare + Tolerance && (!reached || tier.DamageShare > reached->DamageShare))
            reached = &tier;
    }
    return reached ? reached : lowest;
}

std::string BotProjectileSwitchConfig::GetFault() const
{
    // all_of holds for an empty list, hence the separate test.
    const bool isValid = !Tiers.empty() && std::ranges::all_of(Tiers, [](const BotProjectileSwitchTier& tier) {
        return tier.DamageShare > 0 && tier.DamageShare <= 1 && IsNonnegative(tier.Weight) && IsShare(tier.ChanceStep);
    });
    return isValid ? "" : "Tiers need shares and chances within [0, 1], and weights that aren't negative.";
}

} // namespace KV
