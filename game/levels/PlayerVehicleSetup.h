#pragma once

#include "game/combat/entities/GameEntityConfig.h"
#include "game/combat/shots/Armament.h"

namespace KV
{

/// The player's vehicle as it goes into a battle.
struct PlayerVehicleSetup
{
    std::string VehicleId;
    std::shared_ptr<KV::VehicleConfig> VehicleConfig;
    int Health = 0;
    float Fuel = 0; // seconds of driving
    ArmamentSetup Armament;
    int CombatPower = 0;

    /// What differs can be changed in place.
    bool HasSameVehicle(const PlayerVehicleSetup& other) const;

    /// Nothing differs but the combat power, which follows from the rest.
    bool Matches(const PlayerVehicleSetup& other) const;
};

} // namespace KV
