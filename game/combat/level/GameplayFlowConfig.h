#pragma once

#include "engine/data/Asset.h"
#include "engine/data/TypeOf.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// The pace of a battle. Times are seconds.
class GameplayFlowConfig : public Asset
{
public:
    using Asset::Asset;

    float PlayerShotReviewDelay = 1;   // after the player's shot
    float NonLethalHitCooldown = 2;    // after an opponent's shot that the player survived
    float ResultDelay = 2;             // before the end is shown
    float VehicleWaterDamageDepth = 1; // from here on water harms vehicles
    float VehicleWaterDamagePercentPerSecond = 30;
    float ProjectileDeactivationFlowDelay = 2; // of the battle, after a projectile that didn't go off
    float PassThroughDamageNumberHold = 0.3f;  // how long its number waits for the same projectile's next hit
    float ExplosiveDetonationInterval = 0.1f;  // explosives go off one after another

    static void Mark(Marks<GameplayFlowConfig>& marks);

private:
    BOOST_DESCRIBE_CLASS(GameplayFlowConfig, (Asset),
                         (PlayerShotReviewDelay, NonLethalHitCooldown, ResultDelay, VehicleWaterDamageDepth,
                          VehicleWaterDamagePercentPerSecond, ProjectileDeactivationFlowDelay,
                          PassThroughDamageNumberHold, ExplosiveDetonationInterval),
                         (), ())
};

} // namespace KV
