#pragma once

#include "game/battle/VehicleScope.h"
#include "game/battle/VehicleSpawnPose.h"
#include "game/core/GameConfig.h"
#include "game/levels/PlayerVehicleSetup.h"

namespace KV
{

class EntityIdentityData;
class GameEntityFactory;
class MetaProgressionConfigProvider;
class PlayerVehicleDataManager;
struct VehicleBuild;

/// Puts the player's vehicle into a level, with all by which he controls it.
class PlayerVehicleFactory : public Living
{
public:
    PlayerVehicleFactory(GameEntityFactory& entities, const GameConfig& gameConfig,
                         const PlayerVehicleDataManager& vehicles, const MetaProgressionConfigProvider& settings)
        : entities(entities), gameConfig(gameConfig), vehicles(vehicles), settings(settings)
    {}

    /// The vehicle that the player uses, as it is now; the starter when that one can't be built.
    PlayerVehicleSetup CreateSetup() const;

    static PlayerVehicleSetup CreateSetup(const VehicleBuild& build);

    VehicleScope& Create(const PlayerVehicleSetup& setup, std::shared_ptr<EntityIdentityData> identity,
                         const VehicleSpawnPose& pose);

private:
    GameEntityFactory& entities;
    const GameConfig& gameConfig;
    const PlayerVehicleDataManager& vehicles;
    const MetaProgressionConfigProvider& settings;
};

} // namespace KV
