#pragma once

#include "game/common/RangeValue.h"
#include "game/meta/vehicles/VehicleBuild.h"

#include <limits>

namespace KV
{

/// Duels are measured in hits: those that a side needs to destroy the other.
namespace PvpBattleHits
{

/// Infinite for a shot that does no damage.
inline double Calculate(double health, double shot)
{
    return shot > 0 ? std::ceil(health / shot) : std::numeric_limits<double>::infinity();
}

inline bool IsWithin(const RangeValue& playable, double hits)
{
    return playable.ContainsInclusive(static_cast<float>(hits));
}

/// Whether both sides need as many as they should.
inline bool ArePlayable(const RangeValue& playable, const VehicleBuild& player, double playerShot,
                        const VehicleBuild& opponent)
{
    return IsWithin(playable, Calculate(opponent.Stats.Health, playerShot)) &&
           IsWithin(playable, Calculate(player.Stats.Health, opponent.StrongestActionDamage));
}

} // namespace PvpBattleHits

} // namespace KV
