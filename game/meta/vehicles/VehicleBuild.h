#pragma once

#include "game/combat/shots/Armament.h"
#include "game/meta/vehicles/PlayerVehiclesConfig.h"

namespace KV
{

struct PlayerVehicleStats
{
    int Health = 0;
    int DamageBonus = 0; // on top of each projectile's own damage
    int Fuel = 0;        // points

    bool operator==(const PlayerVehicleStats&) const = default;
};

struct VehicleBuildProjectile
{
    int SlotIndex = 0;
    std::string ProjectileId;
    int UpgradeStep = 0;

    bool operator==(const VehicleBuildProjectile&) const = default;
};

/// A vehicle as it goes into battle, with one number by which all can be compared. It never changes: progress makes a
/// new one.
struct VehicleBuild
{
    std::string VehicleId;
    std::shared_ptr<KV::VehicleConfig> VehicleConfig;
    int Stars = 0, Step = 0;
    std::vector<VehicleBuildProjectile> Projectiles;
    PlayerVehicleStats Stats;
    float FuelSeconds = 0;
    ArmamentSetup Armament; // an entry for each of the projectiles
    double StrongestActionDamage = 0;
    int CombatPower = 0;
};

using VehicleBuildPointer = std::shared_ptr<const VehicleBuild>;

} // namespace KV
