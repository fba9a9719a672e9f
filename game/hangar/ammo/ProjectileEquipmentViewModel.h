#pragma once

#include "game/hangar/ammo/ProjectileCardViewModel.h"
#include "game/meta/vehicles/PlayerVehicleDataManager.h"

namespace KV
{

class PlayerLoadoutService;

/// Puts one projectile into one slot of a vehicle, or takes it out again.
class ProjectileEquipmentViewModel : public ViewModel
{
public:
    using Factory = Engine::Factory<ProjectileEquipmentViewModel>;

    ProjectileEquipmentViewModel(std::shared_ptr<ProjectileCardViewModel> item, std::string vehicleId, int slot,
                                 PlayerVehicleDataManager& vehicles, PlayerLoadoutService& loadout);

    const std::shared_ptr<ProjectileCardViewModel> Item;

    Observable<bool> ShowEquip{false};
    Observable<bool> ShowUnequip{false}; // the last projectile of a vehicle stays
    Command<> Equip, Unequip;

    ObservableEvent<> Applied; // something has changed
    ObservableEvent<> Equipped;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void Refresh();
    bool IsInSlot() const;

    std::string vehicleId;
    int slot;
    PlayerVehicleDataManager& vehicles;
    PlayerLoadoutService& loadout;

    BOOST_DESCRIBE_CLASS(ProjectileEquipmentViewModel, (ViewModel),
                         (ShowEquip, ShowUnequip, Equip, Unequip, Applied, Equipped), (), ())
};

} // namespace KV
