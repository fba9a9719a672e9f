#pragma once

#include "game/combat/shots/ArmamentEntry.h"

namespace KV
{

class GameEntityScope;

struct ProjectileActionDamageCalculator
{
    /// What a whole shot deals. The shooter pays for it with health, where the projectile asks for that.
    static double CalculateAndPay(const GameEntityScope& owner, const ArmamentEntry& weapon);
};

} // namespace KV
