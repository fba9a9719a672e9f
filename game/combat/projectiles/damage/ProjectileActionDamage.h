#pragma once

#include "game/common/UsingEngine.h"

#include <vector>

namespace KV
{

/// Adds up what one shot does to each target, in fractions, and hands it out in whole points: what a target gets in
/// all is its total rounded down, over however many projectiles and hits the shot was split.
class ProjectileActionDamage
{
public:
    /// The points that are due now. Healing is counted apart.
    int Resolve(int targetId, double damage) { return Resolve(damageByTarget, targetId, damage); }

    int ResolveHealing(int targetId, double amount) { return Resolve(healingByTarget, targetId, amount); }

private:
    struct Sum
    {
        int TargetId;
        double Total = 0, Compensation = 0; // what additions have lost so far
        int Reported = 0;
    };

    static int Resolve(std::vector<Sum>& sums, int targetId, double amount);

    std::vector<Sum> damageByTarget, healingByTarget;
};

} // namespace KV
