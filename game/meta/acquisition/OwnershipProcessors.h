#pragma once

#include "game/meta/acquisition/OwnershipContents.h"
#include "game/meta/vehicles/PlayerVehicleDataManager.h"

namespace KV
{

/// What the player owns already is granted without any effect.
class VehicleOwnershipContentProcessor : public IGameContentProcessor
{
public:
    explicit VehicleOwnershipContentProcessor(PlayerVehicleDataManager& vehicles) : vehicles(vehicles) {}

    bool TryProcess(const IGameContent& content, IGameContentHandler& handler, std::string_view source) override;

private:
    PlayerVehicleDataManager& vehicles;
};

/// The same for projectiles. One that goes on board at once needs no sign that it is new.
class ProjectileOwnershipContentProcessor : public IGameContentProcessor
{
public:
    ProjectileOwnershipContentProcessor(PlayerProjectileDataManager& projectiles, PlayerVehicleDataManager& vehicles)
        : projectiles(projectiles), vehicles(vehicles)
    {}

    bool TryProcess(const IGameContent& content, IGameContentHandler& handler, std::string_view source) override;

private:
    PlayerProjectileDataManager& projectiles;
    PlayerVehicleDataManager& vehicles;
};

} // namespace KV
