#pragma once

#include "engine/ui/UIFrame.h"
#include "game/core/commands/ICommand.h"
#include "game/hangar/stage/IShowsHangar.h"
#include "game/hangar/vehicles/HangarVehicleShowcase.h"
#include "game/hangar/vehicles/TankCardViewModel.h"
#include "game/hud/UIConfig.h"

namespace KV
{

/// The player walks through all vehicles, one at a time, and does with them what their panel offers.
class HangarScreenViewModel : public ViewModel
{
public:
    HangarScreenViewModel(UIFrame& uiFrame, HangarSceneViewModel& stage, MetaProgressionConfigProvider& settings,
                          PlayerVehicleDataManager& vehicles, const HangarVehicleViewModel::Factory& panels,
                          const HangarTankCardViewModel::Factory& cards,
                          const Factory<HangarVehicleShowcase>& showcases, VehicleAlertsSystem& alerts,
                          std::shared_ptr<UIConfig> uiConfig);

    /// For the next opening: the vehicle on which it begins, or the one in use for an empty id; and whether another one
    /// can be taken into use.
    void PrepareOpening(std::string vehicleId, bool isEquipAvailable);

    Command<> Close;

    Observable<std::shared_ptr<HangarVehicleViewModel>> SelectedVehicle;
    Command<Quaternion> UpdatePreviewRotation;
    ObservableEvent<> ResetPreviewRotation;
    Command<> NextVehicle, PreviousVehicle; // round the ends
    Observable<bool> CanSwitchVehicle{false};

    Observable<std::shared_ptr<HangarEquipWidgetViewModel>> ProjectileSelection;
    Observable<bool> IsProjectileSelectionOpen;
    Command<int> OpenProjectileSlot{Observable(false)};
    Command<> CloseProjectileSelection;

    ObservableCollection<TankCollectionItemViewModel> Tanks; // the list of all, its last row filled up
    Observable<std::shared_ptr<HangarTankCardViewModel>> SelectedTank;
    Observable<bool> IsTankSelectionOpen{false};
    Observable<bool> IsEquipAvailable{true};
    Observable<bool> CanEquip{false}; // the vehicle on show is the player's, and not the one in use
    Command<> OpenTankSelection, CloseTankSelection;
    Command<> EquipTank; // takes the vehicle on show into use, and closes the list
    ReadOnly<int> TankAlertsCount;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void ListenToCommands();
    void ListenToTankList();
    void MakeCards();

    void Browse(int index, HangarPreviewDirection direction);
    void ReleaseVehicle();
    void RefreshEquip();
    void EquipVehicle();
    bool IsCurrent() const;

    UIFrame& uiFrame;
    HangarSceneViewModel& stage;
    MetaProgressionConfigProvider& settings;
    PlayerVehicleDataManager& vehicles;
    const HangarVehicleViewModel::Factory panels;
    const HangarTankCardViewModel::Factory cards;
    std::shared_ptr<UIConfig> uiConfig;
    std::shared_ptr<HangarVehicleShowcase> showcase;

    std::vector<std::shared_ptr<HangarTankCardViewModel>> tanks; // as the catalogue has them
    int selectedIndex = 0;
    std::string requestedVehicleId;
    std::vector<Subscription> cardEvents, vehicleEvents;

    BOOST_DESCRIBE_CLASS(HangarScreenViewModel, (ViewModel),
                         (Close, SelectedVehicle, UpdatePreviewRotation, ResetPreviewRotation, NextVehicle,
                          PreviousVehicle, CanSwitchVehicle, ProjectileSelection, IsProjectileSelectionOpen,
                          OpenProjectileSlot, CloseProjectileSelection, Tanks, SelectedTank, IsTankSelectionOpen,
                          IsEquipAvailable, CanEquip, OpenTankSelection, CloseTankSelection, EquipTank,
                          TankAlertsCount),
                         (), ())
};

class HangarScreen : public Window<HangarScreenViewModel>, public IShowsHangar
{};

/// Opens the hangar, or goes back to it where it lies open above the window that it shall lead back to.
class OpenHangarCommand : public IAsyncCommand
{
public:
    OpenHangarCommand(UIFrame& uiFrame, HangarScreenViewModel& viewModel) : uiFrame(uiFrame), viewModel(viewModel) {}

    OpenHangarCommand& WithVehicle(std::string id)
    {
        vehicleId = std::move(id);
        return *this;
    }

    /// The player only looks: he can't take another vehicle into use.
    OpenHangarCommand& WithoutEquip()
    {
        isEquipAvailable = false;
        return *this;
    }

    OpenHangarCommand& WithBackDestination(ViewClass window)
    {
        backDestination = window;
        return *this;
    }

    Task<> ExecuteAsync() override;

private:
    bool CanReturn() const;

    UIFrame& uiFrame;
    HangarScreenViewModel& viewModel;
    std::string vehicleId;
    bool isEquipAvailable = true;
    ViewClass backDestination;
};

} // namespace KV
