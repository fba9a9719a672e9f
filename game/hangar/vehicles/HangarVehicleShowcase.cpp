/*
 * Keeps one vehicle panel enabled at a time, and one widget for its projectile slots while the
 * choice is open. Show begins with Release, and Release with CloseProjectileSelection, so what
 * hangs on the old vehicle is gone before the next one comes.
 */
#include "game/hangar/vehicles/HangarVehicleShowcase.h"

namespace KV
{

/// The vehicle doesn't know whose it is before it is enabled, so the stage hears of that in any case.
void HangarVehicleShowcase::Show(std::shared_ptr<HangarVehicleViewModel> vehicle, HangarPreviewDirection direction)
{
    Release();
    vehicleEvents.push_back(vehicle->OpenProjectileSlot.Subscribe([this](int slot) { OpenProjectileSlot(slot); }));
    vehicleEvents.push_back(vehicle->IsOwned.Subscribe([this](bool isOwned) { stage.IsLocked.Set(!isOwned); }));
    vehicle->Enable();
    // Set after Enable, so that listeners get a panel that has its data.
    SelectedVehicle.Set(vehicle);
    stage.SetPreview(vehicle->Vehicle.Value(), direction);
    ResetPreviewRotation.Raise();
}

void HangarVehicleShowcase::Release()
{
    // Has to come first, while SelectedVehicle is still there to lose its slot mark.
    CloseProjectileSelection();
    vehicleEvents.clear();
    const std::shared_ptr<HangarVehicleViewModel> vehicle = SelectedVehicle.Value();
    SelectedVehicle.Set(nullptr);
    if (vehicle) vehicle->Disable();
}

void HangarVehicleShowcase::OpenProjectileSlot(int slot)
{
    const std::shared_ptr<HangarVehicleViewModel> vehicle = SelectedVehicle.Value();
    if (!vehicle) return;
    const std::string& id = vehicle->VehicleId.Value();
    if (!vehicles.IsOwned(id) || !vehicles.IsSlotUnlocked(id, slot)) return;

    std::shared_ptr<HangarEquipWidgetViewModel> widget = ProjectileSelection.Value();
    const bool isNew = !widget;
    if (isNew)
    {
        widget = widgets.Create(id);
        closeRequested = widget->CloseRequested.Subscribe([this] { CloseProjectileSelection(); });
        widget->Enable();
    }
    widget->SelectSlot(slot);
    vehicle->SelectProjectileSlot(slot);
    // A choice that was open already only moves to the other slot; its widget and the open flag
    // stay.
    if (!isNew) return;
    ProjectileSelection.Set(widget);
    IsProjectileSelectionOpen.Set(true);
}

void HangarVehicleShowcase::CloseProjectileSelection()
{
    const std::shared_ptr<HangarEquipWidgetViewModel> widget = ProjectileSelection.Value();
    IsProjectileSelectionOpen.Set(false);
    // -1 is no slot's index, so the mark goes from whichever slot had it.
    if (SelectedVehicle.Value()) SelectedVehicle.Value()->SelectProjectileSlot(-1);
    ProjectileSelection.Set(nullptr);
    closeRequested.Reset();
    // Disabled last, when ProjectileSelection no longer hands it out.
    if (widget) widget->Disable();
}

} // namespace KV
