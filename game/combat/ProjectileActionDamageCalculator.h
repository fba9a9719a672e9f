#pragma once

#include "game/combat/records/ArmamentEntry.h"

namespace KV::Skarnhold
{

class GameEntityScope;

struct ProjectileActionDamageCalculator
{
    /// What a whole shot deals. The shooter pays for it with health, where the projectile asks for that.
    static double CalculateAndPay(const GameEntityScope& owner, const ArmamentEntry& weapon);
};

} // namespace KV::Skarnhold
