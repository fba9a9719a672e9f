#pragma once

#include "game/meta/upgrades/MetaOperationResult.h"
#include "game/meta/vehicles/PlayerVehicleDataManager.h"

namespace KV
{

class InventoryStorage;
class PersistenceManager;

/// Buys the next step of a vehicle.
class VehicleUpgradeService
{
public:
    VehicleUpgradeService(PlayerVehicleDataManager& vehicles, PlayerProjectileDataManager& projectiles,
                          InventoryStorage& inventory, PersistenceManager& persistence)
        : vehicles(vehicles), projectiles(projectiles), inventory(inventory), persistence(persistence)
    {}

    /// Whoever hears of it and wants the next one at once is told that it is busy.
    MetaOperationResult Upgrade(std::string_view vehicleId);

private:
    PlayerVehicleDataManager& vehicles;
    PlayerProjectileDataManager& projectiles;
    InventoryStorage& inventory;
    PersistenceManager& persistence;
    bool isBusy = false;
};

} // namespace KV
