#pragma once

#include "game/combat/impacts/ImpactDamage.h"

#include <span>

namespace KV
{

/// A projectile's share of what its shot deals in all. It hands parts of it to what it brings forth, and spends the
/// rest once:
///
///     auto roots = ProjectileDamageAllocation::CreateRoots(actionDamage, 3);
///     auto bomblets = roots[0]->ReserveShares({{1, 1}});
///     ImpactDamage damage = roots[1]->Consume(1);
class ProjectileDamageAllocation
{
public:
    using Pointer = std::shared_ptr<ProjectileDamageAllocation>;

    ProjectileDamageAllocation(std::shared_ptr<ProjectileActionDamage> action, double damage)
        : action(std::move(action)), remainingDamage(damage)
    {}

    /// Equal shares that add up to exactly the action's damage.
    static std::vector<Pointer> CreateRoots(double actionDamage, int count);

    double RemainingDamage() const { return remainingDamage; }

    /// Takes this fraction away from what remains.
    Pointer Reserve(double remainingDamageFraction);

    /// Gives away all that remains, by weight.
    std::vector<Pointer> ReserveShares(std::span<const double> weights);

    /// What remains, times the multiplier. Only once.
    ImpactDamage Consume(double multiplier);

    int ResolveHealing(int targetId, double amount) { return action->ResolveHealing(targetId, amount); }

private:
    std::shared_ptr<ProjectileActionDamage> action;
    double remainingDamage;
    bool isConsumed = false;
};

} // namespace KV
