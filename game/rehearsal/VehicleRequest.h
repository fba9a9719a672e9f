#pragma once

#include "game/combat/entities/GameEntityScope.h"

#include <string>

namespace KV
{

/// A vehicle without a garage, from a template in the folder Vehicles. Index 0 is the player.
GameEntitySpawnRequest RequestVehicle(const std::string& name, int index, int health, EntitySpawnPose pose = {});

} // namespace KV
