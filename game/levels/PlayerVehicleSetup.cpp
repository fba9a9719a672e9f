/*
 * Compares setups in two steps: Matches builds on HasSameVehicle, which compares configs by
 * pointer, so an equal copy counts as another vehicle.
 */
#include "game/levels/PlayerVehicleSetup.h"

namespace KV
{

bool PlayerVehicleSetup::HasSameVehicle(const PlayerVehicleSetup& other) const
{
    return VehicleId == other.VehicleId && VehicleConfig == other.VehicleConfig;
}

bool PlayerVehicleSetup::Matches(const PlayerVehicleSetup& other) const
{
    return HasSameVehicle(other) && Health == other.Health && Fuel == other.Fuel && Armament == other.Armament;
}

} // namespace KV
