#pragma once

#include "game/hangar/stage/HangarSceneViewModel.h"
#include "game/hangar/vehicles/HangarEquipWidgetViewModel.h"
#include "game/hangar/vehicles/HangarVehicleViewModel.h"

namespace KV
{

/// Holds the vehicle that a window has on show, with the choice for one of its slots while that is open, and lets the
/// stage show it. Each window has one of its own.
class HangarVehicleShowcase : public Living
{
public:
    HangarVehicleShowcase(HangarSceneViewModel& stage, PlayerVehicleDataManager& vehicles,
                          const HangarEquipWidgetViewModel::Factory& widgets)
        : stage(stage), vehicles(vehicles), widgets(widgets)
    {}

    Observable<std::shared_ptr<HangarVehicleViewModel>> SelectedVehicle{nullptr};
    Observable<std::shared_ptr<HangarEquipWidgetViewModel>> ProjectileSelection{nullptr};
    Observable<bool> IsProjectileSelectionOpen{false};
    ObservableEvent<> ResetPreviewRotation; // another vehicle shows its front

    void Show(std::shared_ptr<HangarVehicleViewModel> vehicle, HangarPreviewDirection direction);
    void Release();

    void Rotate(const Quaternion& rotation) { stage.PreviewRotation.Set(rotation); }

    /// Opens the choice, or takes the open one there. Nothing happens when the slot isn't open to the player.
    void OpenProjectileSlot(int slot);
    void CloseProjectileSelection();

private:
    HangarSceneViewModel& stage;
    PlayerVehicleDataManager& vehicles;
    const HangarEquipWidgetViewModel::Factory widgets;
    std::vector<Subscription> vehicleEvents;
    Subscription closeRequested;
};

} // namespace KV
