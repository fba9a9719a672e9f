/*
 * Gathers water damage in fractions over the physics steps and deals it in whole points.
 */
#include "game/battle/water/VehicleWaterDamageSystem.h"

#include "engine/core/Clock.h"

#include <cmath>

namespace KV
{

void VehicleWaterDamageSystem::FixedTick()
{
    const bool isTooDeep = entityHealth.IsAlive().Value() && waterBody.IsInWater() &&
                           waterBody.Depth() >= gameplayFlowConfig.VehicleWaterDamageDepth;
    if (!isTooDeep)
    {
        // Leaving deep water drops the fraction, so it doesn't count at the next dive.
        accumulatedDamage = 0;
        return;
    }
    // At 10 percent per second, 200 health and steps of 0.02 seconds, each adds 0.4. The third
    // reaches 1.2: 1 is dealt, 0.2 stays.
    accumulatedDamage += static_cast<float>(Clock::Current().FixedDelta()) *
                         gameplayFlowConfig.VehicleWaterDamagePercentPerSecond *
                         static_cast<float>(entityHealth.MaxHealth().Value()) / 100;
    const float damage = std::floor(accumulatedDamage);
    if (damage < 1) return;
    accumulatedDamage -= damage;
    entityDamageSystem.ApplyDamage(ToInt32(damage), {.Cause = DeathCause::Water});
}

} // namespace KV
