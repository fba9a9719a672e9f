/*
 * Turns an impact's damage into whole points for one target. The damage is a plain amount, a share
 * of the shot's total or a percentage of maximum health, and distance scales each of them.
 */
#include "game/combat/impacts/ImpactDamage.h"

#include "engine/core/Math.h"

namespace KV
{

ImpactDamage ImpactDamage::FromMaxHealthPercent(int percent)
{
    ImpactDamage damage(percent);
    damage.isMaxHealthPercent = true;
    return damage;
}

int ImpactDamage::Resolve(int targetId, int maxHealth, float zoneMultiplier, float distanceMultiplier,
                          int minimumPositiveDamage) const
{
    if (action && !isMaxHealthPercent)
    {
        // A share is handed on unrounded; making whole points of it is left to the action's
        // damage.
        const double share = amount * zoneMultiplier * distanceMultiplier;
        return action->Resolve(targetId, share > 0 ? std::max<double>(share, minimumPositiveDamage) : share);
    }

    float value =
        isMaxHealthPercent ? static_cast<float>(amount * maxHealth / 100) : static_cast<float>(amount) * zoneMultiplier;
    value *= distanceMultiplier;
    if (value > 0) value = std::max(value, static_cast<float>(minimumPositiveDamage));
    // Halves go to the even side: 25 percent of 50 health is 12.5 and gives 12.
    return ToInt32(RoundHalfEven(value));
}

float ImpactDamagePolicy::GetMultiplier(float distance, float radius) const
{
    if (!DistanceFalloff || DistanceFalloff->Keys.empty()) return 1;
    return std::max(0.f, DistanceFalloff->Evaluate(radius <= 0 ? 0 : Clamp01(distance / radius)));
}

} // namespace KV
