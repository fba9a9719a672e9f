/*
 * Decides which of two buttons a slot shows for one projectile, and passes presses on to the
 * loadout service. Refresh derives both flags afresh from the vehicle data and the item's
 * ownership, so it runs on enabling and whenever either reports a change. Applied follows each
 * successful change, Equipped only a successful equip.
 */
#include "game/hangar/ammo/ProjectileEquipmentViewModel.h"

#include "game/meta/upgrades/PlayerLoadoutService.h"

namespace KV
{

ProjectileEquipmentViewModel::ProjectileEquipmentViewModel(std::shared_ptr<ProjectileCardViewModel> item,
                                                           std::string vehicleId, int slot,
                                                           PlayerVehicleDataManager& vehicles,
                                                           PlayerLoadoutService& loadout)
    : Item(std::move(item)), vehicleId(std::move(vehicleId)), slot(slot), vehicles(vehicles), loadout(loadout)
{}

void ProjectileEquipmentViewModel::OnEnabled()
{
    WhileEnabled(vehicles.Changed.Subscribe([this] { Refresh(); }));
    WhileEnabled(Item->IsOwned.Subscribe([this] { Refresh(); }));
    WhileEnabled(Equip.Subscribe([this] {
        if (!loadout.Equip(vehicleId, slot, Item->Id.Value())) return;
        Applied.Raise();
        Equipped.Raise();
    }));
    WhileEnabled(Unequip.Subscribe([this] {
        // The slot may hold another projectile by now, and that one must not be taken out.
        if (IsInSlot() && loadout.Unequip(vehicleId, slot)) Applied.Raise();
    }));
    Refresh();
}

void ProjectileEquipmentViewModel::OnDisabled()
{
    ShowEquip.Set(false);
    ShowUnequip.Set(false);
}

void ProjectileEquipmentViewModel::Refresh()
{
    const bool isUsable =
        vehicles.IsOwned(vehicleId) && vehicles.IsSlotUnlocked(vehicleId, slot) && Item->IsOwned.Value();
    ShowEquip.Set(isUsable && !IsInSlot());
    // With two resolved slots the button can show, with one it can't.
    ShowUnequip.Set(isUsable && IsInSlot() && vehicles.GetResolvedSlots(vehicleId).Count() > 1);
}

bool ProjectileEquipmentViewModel::IsInSlot() const
{
    return vehicles.GetEquippedProjectileId(vehicleId, slot) == Item->Id.Value();
}

} // namespace KV
