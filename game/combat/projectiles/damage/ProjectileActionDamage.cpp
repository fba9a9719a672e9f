/*
 * Keeps a running sum for each target and returns by how much its whole part has grown since the
 * last call.
 */
#include "game/combat/projectiles/damage/ProjectileActionDamage.h"

#include "engine/core/Errors.h"
#include "engine/core/Math.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace KV
{

int ProjectileActionDamage::Resolve(std::vector<Sum>& sums, int targetId, double amount)
{
    constexpr double roundingTolerance = 1e-9;
    if (!std::isfinite(amount) || amount < 0) throw ArgumentOutOfRangeError("damage", std::to_string(amount));
    auto sum = std::ranges::find(sums, targetId, &Sum::TargetId);
    if (sum == sums.end()) sum = sums.insert(sums.end(), {targetId});
    if (sum->Reported == std::numeric_limits<int>::max()) return 0;

    // Compensated summation: the rounding error of one addition is taken off the next amount.
    const double addend = amount - sum->Compensation;
    const double total = sum->Total + addend;
    sum->Compensation = (total - sum->Total) - addend;
    sum->Total = total;

    // Three hits of 10/3 give 3, 3 and 4 points. The tolerance lets 9.9999999999 count as 10.
    const int reported = ToInt32(std::floor(total + roundingTolerance));
    return reported - std::exchange(sum->Reported, reported);
}

} // namespace KV
