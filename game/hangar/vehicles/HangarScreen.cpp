/*
 * Runs the hangar window: it walks through the configured vehicles by index, with a card for each
 * in the list and one panel on show. OnEnabled listens to the commands, makes the cards and calls
 * Browse, which later serves the arrows and the cards too. Browse lets the old panel go, makes a
 * new one and hands it to the showcase. A place in tanks is also the place in settings.Vehicles(),
 * so both need the same order. OpenHangarCommand leaves its wishes in PrepareOpening before it
 * shows the window or goes back to it.
 */
#include "game/hangar/vehicles/HangarScreen.h"

#include "game/hud/UIFrameExtensions.h"

namespace KV
{

HangarScreenViewModel::HangarScreenViewModel(UIFrame& uiFrame, HangarSceneViewModel& stage,
                                             MetaProgressionConfigProvider& settings,
                                             PlayerVehicleDataManager& vehicles,
                                             const HangarVehicleViewModel::Factory& panels,
                                             const HangarTankCardViewModel::Factory& cards,
                                             const Factory<HangarVehicleShowcase>& showcases,
                                             VehicleAlertsSystem& alerts, std::shared_ptr<UIConfig> uiConfig)
    : TankAlertsCount(alerts.AlertsCount()), uiFrame(uiFrame), stage(stage), settings(settings), vehicles(vehicles),
      panels(panels), cards(cards), uiConfig(std::move(uiConfig)), showcase(showcases.Create())
{
    // The showcase sets these four; the screen itself only reads them or listens to them.
    SelectedVehicle = showcase->SelectedVehicle;
    ResetPreviewRotation = showcase->ResetPreviewRotation;
    ProjectileSelection = showcase->ProjectileSelection;
    IsProjectileSelectionOpen = showcase->IsProjectileSelectionOpen;
}

void HangarScreenViewModel::PrepareOpening(std::string vehicleId, bool isEquipAvailable)
{
    requestedVehicleId = std::move(vehicleId);
    IsEquipAvailable.Set(isEquipAvailable);
}

void HangarScreenViewModel::OnEnabled()
{
    ListenToCommands();
    ListenToTankList();
    const PlayerVehiclesConfig::List& all = settings.Vehicles();
    CanSwitchVehicle.Set(all.size() > 1);
    NextVehicle.CanExecute().Set(all.size() > 1);
    PreviousVehicle.CanExecute().Set(all.size() > 1);
    MakeCards();

    // Taken out, so that the id counts for one opening only.
    const std::string requested = std::exchange(requestedVehicleId, {});
    const std::string& first = requested.empty() ? vehicles.Current().Value().Id : requested;
    const auto found = std::ranges::find(all, first, [](const auto& vehicle) { return vehicle->Id(); });
    // An id that isn't in the list leads to the first vehicle.
    Browse(found == all.end() ? 0 : static_cast<int>(found - all.begin()), HangarPreviewDirection::None);
}

void HangarScreenViewModel::ListenToCommands()
{
    WhileEnabled(HideOnce<HangarScreen>(uiFrame, Close));
    WhileEnabled(UpdatePreviewRotation.Subscribe([this](const Quaternion& value) { showcase->Rotate(value); }));
    WhileEnabled(NextVehicle.Subscribe([this] { Browse(selectedIndex + 1, HangarPreviewDirection::Next); }));
    WhileEnabled(PreviousVehicle.Subscribe([this] { Browse(selectedIndex - 1, HangarPreviewDirection::Previous); }));
    WhileEnabled(OpenProjectileSlot.Subscribe([this](int slot) { showcase->OpenProjectileSlot(slot); }));
    WhileEnabled(CloseProjectileSelection.Subscribe([this] {
        if (IsCurrent()) showcase->CloseProjectileSelection();
    }));
}

/// List and projectile selection take the same place.
void HangarScreenViewModel::ListenToTankList()
{
    WhileEnabled(OpenTankSelection.Subscribe([this] {
        if (!IsCurrent()) return;
        showcase->CloseProjectileSelection();
        IsTankSelectionOpen.Set(true);
    }));
    WhileEnabled(CloseTankSelection.Subscribe([this] { IsTankSelectionOpen.Set(false); }));
    WhileEnabled(EquipTank.Subscribe([this] { EquipVehicle(); }));
    // The choice can also open from a slot of the vehicle's own panel, so the list closes on the
    // flag and not on a command.
    WhileEnabled(IsProjectileSelectionOpen.Subscribe([this](bool isOpen) {
        if (isOpen) IsTankSelectionOpen.Set(false);
    }));
}

void HangarScreenViewModel::MakeCards()
{
    for (const auto& vehicle : settings.Vehicles())
    {
        const auto& card = tanks.emplace_back(cards.Create(vehicle));
        cardEvents.push_back(card->SelectionRequested.Subscribe([this](HangarTankCardViewModel& selected) {
            const int index = static_cast<int>(
                std::ranges::find(tanks, &selected, &std::shared_ptr<HangarTankCardViewModel>::get) - tanks.begin());
            // A tap on the card on show would otherwise build its panel anew and close an open
            // projectile choice.
            if (index != selectedIndex) Browse(index, HangarPreviewDirection::None);
        }));
        card->Enable();
    }
    // Only Tanks gets the filling; tanks keeps the real cards, so that its indices stay those of
    // the vehicles.
    Tanks.Replace(FillUp({tanks.begin(), tanks.end()}, uiConfig->GetTankListSize(static_cast<int>(tanks.size()))));
}

void HangarScreenViewModel::OnDisabled()
{
    IsTankSelectionOpen.Set(false);
    ReleaseVehicle();
    OpenProjectileSlot.CanExecute().Set(false);
    SelectedTank.Clear();
    // Cleared before the cards are disabled, so that none of them can call Browse on the way out.
    cardEvents.clear();
    for (const auto& card : std::exchange(tanks, {}))
        card->Disable();
    Tanks.Clear();
}

void HangarScreenViewModel::Browse(int index, HangarPreviewDirection direction)
{
    ReleaseVehicle();
    const int count = static_cast<int>(tanks.size());
    // Adding count first keeps the remainder from going negative: of 5 vehicles, -1 gives 4, and 5
    // gives 0.
    selectedIndex = (index + count) % count;
    const auto place = static_cast<std::size_t>(selectedIndex);
    const auto vehicle = panels.Create(settings.Vehicles()[place]);
    // Subscribed before Show, because that enables the vehicle, whose first refresh sets IsOwned.
    vehicleEvents.push_back(
        vehicle->IsOwned.Subscribe([this](bool isOwned) { OpenProjectileSlot.CanExecute().Set(isOwned); }));
    vehicleEvents.push_back(vehicle->CanSelectVehicle.Subscribe([this] { RefreshEquip(); }));
    vehicleEvents.push_back(vehicle->UpgradeCompleted.Subscribe([this] { stage.PlayUpgradeAnimation.Raise(); }));
    vehicleEvents.push_back(
        vehicle->TankLevelUpgradeCompleted.Subscribe([this] { stage.PlayTankLevelUpgradeAnimation.Raise(); }));
    vehicleEvents.push_back(vehicle->PurchaseCompleted.Subscribe([this] {
        IsTankSelectionOpen.Set(false);
        stage.PlayPurchaseAnimation.Raise();
    }));
    showcase->Show(vehicle, direction);
    // While Show enables the vehicle, SelectedVehicle is still null, and a RefreshEquip called
    // from there sets CanEquip to false; so it is worked out again here.
    RefreshEquip();
    for (const auto& card : tanks)
        card->IsSelected.Set(card == tanks[place]);
    SelectedTank.Set(tanks[place]);
}

/// Who has looked at a new vehicle has seen it.
void HangarScreenViewModel::ReleaseVehicle()
{
    // Kept here, because Release sets SelectedVehicle to null. With nothing on show, no vehicle is
    // marked as seen.
    const std::shared_ptr<HangarVehicleViewModel> vehicle = SelectedVehicle.Value();
    vehicleEvents.clear();
    showcase->Release();
    if (vehicle) vehicles.MarkSeen(vehicle->VehicleId.Value());
}

void HangarScreenViewModel::RefreshEquip()
{
    const std::shared_ptr<HangarVehicleViewModel> vehicle = SelectedVehicle.Value();
    CanEquip.Set(IsEquipAvailable.Value() && vehicle && vehicle->CanSelectVehicle.Value());
}

// A closed list or a vehicle that isn't owned makes this do nothing. Where equipping isn't
// available, it just closes the list.
void HangarScreenViewModel::EquipVehicle()
{
    const std::shared_ptr<HangarVehicleViewModel> vehicle = SelectedVehicle.Value();
    if (!IsTankSelectionOpen.Value() || !vehicle || !vehicle->IsOwned.Value()) return;
    if (IsEquipAvailable.Value()) vehicle->SelectVehicle.Execute();
    IsTankSelectionOpen.Set(false);
}

bool HangarScreenViewModel::IsCurrent() const
{
    return dynamic_cast<HangarScreen*>(uiFrame.Current()) != nullptr;
}

Task<> OpenHangarCommand::ExecuteAsync()
{
    viewModel.PrepareOpening(vehicleId, isEquipAvailable);
    co_await UnlessCancelled(CanReturn() ? uiFrame.Close(TypeOf<HangarScreen>())
                                         : uiFrame.Show<HangarScreen>(viewModel, {.BackTo = backDestination}));
}

bool OpenHangarCommand::CanReturn() const
{
    // Without a back destination, a hangar anywhere in the path will do. For a path of A, hangar,
    // B, the destination A gives true, as the hangar comes after it; B gives false, and the window
    // is shown anew.
    bool isAbove = !backDestination;
    for (const UIFrame::Entry& entry : uiFrame.Path())
    {
        isAbove |= backDestination.Includes(*entry.View);
        if (isAbove && dynamic_cast<HangarScreen*>(entry.View.Get())) return true;
    }
    return false;
}

} // namespace KV
