/*
 * Gives the battle's timing and water settings a lower limit of zero.
 */
#include "game/combat/level/GameplayFlowConfig.h"

namespace KV
{

void GameplayFlowConfig::Mark(Marks<GameplayFlowConfig>& marks)
{
    // One loop over member pointers gives all eight numbers the same mark; a new field gets it
    // only when it is added here.
    for (const auto member :
         {&GameplayFlowConfig::PlayerShotReviewDelay, &GameplayFlowConfig::NonLethalHitCooldown,
          &GameplayFlowConfig::ResultDelay, &GameplayFlowConfig::VehicleWaterDamageDepth,
          &GameplayFlowConfig::VehicleWaterDamagePercentPerSecond, &GameplayFlowConfig::ProjectileDeactivationFlowDelay,
          &GameplayFlowConfig::PassThroughDamageNumberHold, &GameplayFlowConfig::ExplosiveDetonationInterval})
        marks[member].AtLeast(0);
}

} // namespace KV
