#pragma once

#include "game/battle/OpponentEntitySetup.h"
#include "game/battle/VehicleSpawnPose.h"

namespace KV
{

class GameEntityFactory;

/// Puts opponents into a level.
class OpponentEntityFactory : public Living
{
public:
    explicit OpponentEntityFactory(GameEntityFactory& entities) : entities(entities) {}

    /// Indices begin at 1: 0 is the player.
    GameEntityScope& Create(int index, const VehicleSpawnPose& pose, const OpponentEntitySetup& setup);

private:
    GameEntityFactory& entities;
};

} // namespace KV
