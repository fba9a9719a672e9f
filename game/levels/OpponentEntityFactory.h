/*
 * Declares the factory that turns an opponent's setup and pose into a level entity, with the
 * armament conversion open to other callers.
 */
#pragma once

#include "game/battle/OpponentEntitySetup.h"
#include "game/battle/VehicleSpawnPose.h"
#include "game/combat/shots/Armament.h"

namespace KV
{

class GameEntityFactory;
class VehicleFuelConfig;

/// Puts opponents into a level.
class OpponentEntityFactory : public Living
{
public:
    OpponentEntityFactory(GameEntityFactory& entities, const VehicleFuelConfig& fuel) : entities(entities), fuel(fuel)
    {}

    /// Indices begin at 1: 0 is the player.
    GameEntityScope& Create(int index, const VehicleSpawnPose& pose, const OpponentEntitySetup& setup);

    // Needs no factory: it reads nothing but the setup.
    static ArmamentSetup ArmamentOf(const OpponentEntitySetup& setup);

private:
    void ConfigureVehicle(Builder& builder, const VehicleConfig& vehicle, const OpponentEntitySetup& setup,
                          const VehicleSpawnPose& pose) const;

    // Both are held by reference and must outlive the factory.
    GameEntityFactory& entities;
    const VehicleFuelConfig& fuel;
};

} // namespace KV
