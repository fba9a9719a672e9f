/*
 * Passes loadout changes on to the vehicle manager and ties saving to their outcome.
 * SelectVehicle, Equip and Unequip hand their call to Change, which opens a SavedChange, runs the
 * call and returns its answer. A refused call, such as equipping into a locked slot, leaves
 * nothing to save.
 */
#pragma once

#include "game/core/save/SavedChange.h"
#include "game/meta/vehicles/PlayerVehicleDataManager.h"

namespace KV
{

/// Chooses the vehicle and what it carries. Each answers whether something has changed, which is saved by then.
class PlayerLoadoutService
{
public:
    PlayerLoadoutService(PlayerVehicleDataManager& vehicles, PlayerProjectileDataManager& projectiles,
                         PersistenceManager& persistence)
        : vehicles(vehicles), projectiles(projectiles), persistence(persistence)
    {}

    bool SelectVehicle(std::string_view vehicleId)
    {
        return Change([&] { return vehicles.Select(vehicleId); });
    }

    bool Equip(std::string_view vehicleId, int slot, std::string_view projectileId)
    {
        return Change([&] { return vehicles.Equip(vehicleId, slot, projectileId); });
    }

    bool Unequip(std::string_view vehicleId, int slot)
    {
        return Change([&] { return vehicles.Unequip(vehicleId, slot); });
    }

private:
    template <class Call>
    bool Change(Call call)
    {
        // Opened before the call so that it spans the whole change. The projectiles belong to it
        // as well, because Equip also marks the projectile as seen.
        SavedChange change(persistence, "A vehicle was set up, but saving failed: {0}", vehicles, projectiles);
        const bool hasChanged = call();
        if (!hasChanged) change.LeaveUnsaved();
        return hasChanged;
    }

    PlayerVehicleDataManager& vehicles;
    PlayerProjectileDataManager& projectiles;
    PersistenceManager& persistence;
};

} // namespace KV
