/*
 * Splits the damage of one shot among its projectiles and their descendants without creating or
 * losing any. The roots share one ProjectileActionDamage and pass it on to what they reserve, so
 * that a target's fractions add up across them. Reserving moves damage out of an allocation, hence
 * it has to come before Consume, which closes it.
 */
#include "game/combat/projectiles/damage/ProjectileDamageAllocation.h"

#include "engine/core/Errors.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace KV
{

namespace
{

void RequireAmount(double value, const char* parameter)
{
    if (!std::isfinite(value) || value < 0) throw ArgumentOutOfRangeError(parameter, std::to_string(value));
}

} // namespace

std::vector<ProjectileDamageAllocation::Pointer> ProjectileDamageAllocation::CreateRoots(double actionDamage, int count)
{
    RequireAmount(actionDamage, "actionDamage");
    if (count < 1) throw ArgumentOutOfRangeError("count", std::to_string(count));
    const auto action = std::make_shared<ProjectileActionDamage>();
    std::vector<Pointer> roots;
    for (double rest = actionDamage; count > 0; count--)
    {
        // Dividing what is left, not the whole, gives the last root the exact rest, with no
        // rounding error lost.
        const double share = rest / count;
        roots.push_back(std::make_shared<ProjectileDamageAllocation>(action, share));
        rest -= share;
    }
    return roots;
}

ProjectileDamageAllocation::Pointer ProjectileDamageAllocation::Reserve(double remainingDamageFraction)
{
    if (isConsumed) throw InvalidOperationError("A resolved projectile cannot allocate damage to descendants.");
    // Written as a negation so that NaN is refused too.
    if (!(remainingDamageFraction >= 0 && remainingDamageFraction <= 1))
        throw ArgumentOutOfRangeError("remainingDamageFraction", std::to_string(remainingDamageFraction));
    const double share = remainingDamage * remainingDamageFraction;
    remainingDamage -= share;
    return std::make_shared<ProjectileDamageAllocation>(action, share);
}

std::vector<ProjectileDamageAllocation::Pointer>
ProjectileDamageAllocation::ReserveShares(std::span<const double> weights)
{
    double sum = 0;
    // The weights are checked before the first share is taken, so a bad one leaves the damage
    // untouched.
    for (const double weight : weights)
    {
        RequireAmount(weight, "weights");
        sum += weight;
    }
    if (!(sum > 0) || std::isinf(sum))
        throw ArgumentError("Damage shares require at least one positive finite weight.", "weights");

    std::vector<Pointer> shares;
    for (const double weight : weights)
    {
        // Each fraction is of what is still left. With 8 damage and weights 1 and 3, the first
        // takes 1/4, which is 2, and the second 3/3 of the remaining 6. The clamp catches
        // rounding, and zero weights at the end get 0.
        shares.push_back(Reserve(sum > 0 ? std::clamp(weight / sum, 0.0, 1.0) : 0));
        sum -= weight;
    }
    return shares;
}

ImpactDamage ProjectileDamageAllocation::Consume(double multiplier)
{
    if (isConsumed) throw InvalidOperationError("A projectile damage allocation can only resolve once.");
    RequireAmount(multiplier, "multiplier");
    // Set after the multiplier has been checked: a refused one does not use up the allocation.
    isConsumed = true;
    return ImpactDamage(action, std::exchange(remainingDamage, 0) * multiplier);
}

} // namespace KV
