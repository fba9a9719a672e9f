#pragma once

#include "game/hangar/ammo/ProjectileEquipmentViewModel.h"
#include "game/hangar/ammo/ProjectileListOrder.h"
#include "game/hud/widgets/SelectableButton.h"

namespace KV
{

/// A projectile that can be chosen for a slot.
class HangarEquipItemViewModel : public SelectableButtonViewModel<HangarEquipItemViewModel>
{
public:
    explicit HangarEquipItemViewModel(std::shared_ptr<ProjectileCardViewModel> card) : Item(std::move(card)) {}

    Observable<std::shared_ptr<ProjectileCardViewModel>> Item;

protected:
    void OnEnabled() override
    {
        SelectableButtonViewModel::OnEnabled();
        Item.Value()->Enable();
    }

    void OnDisabled() override { Item.Value()->Disable(); }

private:
    BOOST_DESCRIBE_CLASS(HangarEquipItemViewModel, (SelectableButtonViewModel<HangarEquipItemViewModel>), (Item), (),
                         ())
};

/// Chooses what stands in a slot of a vehicle. It lives for one opening, in which it may go from slot to slot. It can't
/// close itself: its owner does that when it asks.
class HangarEquipWidgetViewModel : public ViewModel
{
public:
    using Factory = Engine::Factory<HangarEquipWidgetViewModel>;

    HangarEquipWidgetViewModel(std::string vehicleId, Scope& scope, const ProjectileListOrder& order,
                               const std::shared_ptr<PlayerAmmoConfig>& ammo,
                               const ProjectileCardViewModel::Factory& cards,
                               const ProjectileEquipmentViewModel::Factory& equipments,
                               PlayerVehicleDataManager& vehicles, PlayerProjectileDataManager& projectiles);

    Observable<std::string> VehicleId;
    Observable<int> ActiveSlot{-1};
    ObservableCollection<ViewModel> Items; // projectiles, then empty places

    ReadOnly<std::shared_ptr<HangarEquipItemViewModel>> SelectedItem;
    Observable<std::shared_ptr<HangarEquipItemViewModel>> FocusedItem; // told with each selection, also of the same one

    Observable<std::shared_ptr<ProjectileEquipmentViewModel>> Equipment; // of the selected one, or null
    Command<> Details{Observable(false)};
    ReadOnly<bool> HasSelection = Details.CanExecute();
    Command<> Close;
    ObservableEvent<> CloseRequested;

    /// Selects what stands there, or else what would serve best. Nothing happens when the slot isn't open.
    void SelectSlot(int slot);

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    bool IsOpen(int slot) const { return vehicles.IsOwned(vehicleId) && vehicles.IsSlotUnlocked(vehicleId, slot); }

    const HangarEquipItemViewModel* FindInitialItem(int slot) const;
    void OnSelected();
    void SetEquipment(std::shared_ptr<ProjectileEquipmentViewModel> next);

    const std::string vehicleId;
    Scope& scope;
    const ProjectileEquipmentViewModel::Factory equipments;
    PlayerVehicleDataManager& vehicles;
    PlayerProjectileDataManager& projectiles;
    SelectableButtonsViewModelsGroup<HangarEquipItemViewModel> selection;
    Subscription equipped;

    BOOST_DESCRIBE_CLASS(HangarEquipWidgetViewModel, (ViewModel),
                         (VehicleId, ActiveSlot, Items, SelectedItem, FocusedItem, Equipment, Details, HasSelection,
                          Close, CloseRequested),
                         (), ())
};

} // namespace KV
