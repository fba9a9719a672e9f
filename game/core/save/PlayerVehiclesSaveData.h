#pragma once

#include "engine/core/OrderedMap.h"
#include "engine/data/TypeOf.h"
#include "game/common/UsingEngine.h"

#include <string>

namespace KV
{

struct VehicleProgressSaveData
{
    bool Owned = false, IsNew = false;
    int Stars = 0;
    int Step = 0;                         // towards the next star
    OrderedMap<int, std::string> Loadout; // projectiles by slot
};
BOOST_DESCRIBE_STRUCT(VehicleProgressSaveData, (), (Owned, IsNew, Stars, Step, Loadout))

struct PlayerVehiclesSaveData
{
    bool Initialized = false; // a new player has none of it
    std::string SelectedVehicleId;
    OrderedMap<std::string, VehicleProgressSaveData> Vehicles;
};
BOOST_DESCRIBE_STRUCT(PlayerVehiclesSaveData, (), (Initialized, SelectedVehicleId, Vehicles))

} // namespace KV
