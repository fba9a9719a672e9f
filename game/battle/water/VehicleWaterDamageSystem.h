#pragma once

#include "engine/inject/Roles.h"
#include "game/battle/water/WaterBody.h"
#include "game/combat/entities/EntityDamageSystem.h"
#include "game/combat/level/GameplayFlowConfig.h"

namespace KV
{

/// Drowns a vehicle that is too deep in water, bit by bit.
class VehicleWaterDamageSystem : public Living, public IFixedTickable
{
public:
    VehicleWaterDamageSystem(const WaterBody& waterBody, const EntityHealth& entityHealth,
                             EntityDamageSystem& entityDamageSystem, const GameplayFlowConfig& gameplayFlowConfig)
        : waterBody(waterBody), entityHealth(entityHealth), entityDamageSystem(entityDamageSystem),
          gameplayFlowConfig(gameplayFlowConfig)
    {}

    void FixedTick() override;

private:
    const WaterBody& waterBody;
    const EntityHealth& entityHealth;
    EntityDamageSystem& entityDamageSystem;
    const GameplayFlowConfig& gameplayFlowConfig;
    float accumulatedDamage = 0; // less than a point
};

} // namespace KV
