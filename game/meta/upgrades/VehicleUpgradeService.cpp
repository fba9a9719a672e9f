/*
 * Buys the next vehicle step through the inventory, with ownership and a remaining step checked
 * before anything is opened. The projectiles are in the change too, because ApplyUpgrade marks
 * those on board as seen.
 */
#include "game/meta/upgrades/VehicleUpgradeService.h"

#include "game/core/inventory/InventoryStorage.h"
#include "game/core/save/SavedChange.h"

namespace KV
{

MetaOperationResult VehicleUpgradeService::Upgrade(std::string_view vehicleId)
{
    if (isBusy) return MetaOperationResult::Busy;
    if (!vehicles.IsOwned(vehicleId)) return MetaOperationResult::NotOwned;
    const VehicleUpgradeStep* next = vehicles.GetNextUpgrade(vehicleId);
    if (!next) return MetaOperationResult::Maxed;

    isBusy = true;
    const Subscription ending([this] { isBusy = false; });
    SavedChange change(persistence, "A vehicle was improved, but saving failed: {0}", inventory, vehicles, projectiles);
    // The step is known by its address in the settings. Another address afterwards, or null past
    // the last step, shows that the upgrade was applied.
    const bool isPaid = inventory.TryBuy(
        next->Cost, "vehicle_upgrade", [&] { vehicles.ApplyUpgrade(vehicleId); },
        [&] { return vehicles.GetNextUpgrade(vehicleId) != next; });
    if (isPaid) return MetaOperationResult::Succeeded;
    change.LeaveUnsaved();
    return MetaOperationResult::InsufficientResources;
}

} // namespace KV
