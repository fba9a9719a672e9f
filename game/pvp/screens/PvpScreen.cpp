/*
 * Runs the window in which the player picks a vehicle and starts a duel. Two vehicles are kept
 * apart: the one chosen for duels, which PvpService knows, and SelectedTank, the one on the stage.
 * While the list is closed, Refresh makes the second follow the first; while it is open they may
 * differ until Equip. Changes of the save data come in through Refresh, and a timer follows the
 * repairs. The cards in tanks live from OnEnabled to OnDisabled.
 */
#include "game/pvp/screens/PvpScreen.h"

#include "engine/async/EverySecond.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/hangar/vehicles/HangarScreen.h"
#include "game/hud/BottomMenuVisibility.h"
#include "game/hud/UIFrameExtensions.h"
#include "game/pvp/screens/FindPvpMatchCommand.h"
#include "game/pvp/screens/PvpAlertsSystem.h"

namespace KV
{

PvpScreenViewModel::PvpScreenViewModel(
    UIFrame& uiFrame, HangarSceneViewModel& stage, const MetaProgressionConfigProvider& settings,
    const PlayerVehicleDataManager& vehicles, PvpService& duels, PvpDataManager& data, PvpAlertsSystem& alerts,
    const PvpTankViewModel::Factory& cards, const HangarVehicleViewModel::Factory& panels,
    const Factory<HangarVehicleShowcase>& showcases, const PvpLeagueWidgetViewModel::Factory& widgets,
    BottomMenuVisibility& menu, std::shared_ptr<UIConfig> uiConfig, CommandsFactory& commands)
    : LeagueWidget(widgets.Create()), uiFrame(uiFrame), stage(stage), settings(settings), vehicles(vehicles),
      duels(duels), data(data), alerts(alerts), cards(cards), panels(panels), menu(menu), uiConfig(std::move(uiConfig)),
      commands(commands), showcase(showcases.Create())
{
    SelectedVehicle = showcase->SelectedVehicle;
    ResetPreviewRotation = showcase->ResetPreviewRotation;
    ProjectileSelection = showcase->ProjectileSelection;
    IsProjectileSelectionOpen = showcase->IsProjectileSelectionOpen;
}

void PvpScreenViewModel::OnEnabled()
{
    // Done again on leaving, so that a repair which ends while the window is open doesn't light
    // the badge afterwards.
    alerts.MarkRepairsSeen();
    duels.TrySelectVehicle(duels.SelectedVehicleId()); // the one that he had chosen may be gone
    LeagueWidget.Value()->Enable();
    ListenToCommands();
    ListenToTankList();
    // The cards have to exist before the first Refresh, which sorts them and searches them for the
    // chosen vehicle.
    MakeCards();
    WhileEnabled(data.Changed.Subscribe([this] { Refresh(); }));
    Refresh();
    FollowRepairs();
    WhileEnabled(EverySecond([this] { FollowRepairs(); }));
}

void PvpScreenViewModel::OnDisabled()
{
    alerts.MarkRepairsSeen();
    LeagueWidget.Value()->Disable();
    IsTankSelectionOpen.Set(false);
    // Takes the selection mark off the cards and releases the showcase, so it has to run before
    // tanks is emptied.
    Preview(nullptr);
    menu.Unhide(*this);
    Tanks.Clear();
    cardEvents.clear();
    // The member is emptied before the cards are disabled, so whatever that sets off finds no
    // cards here.
    for (const Tank& tank : std::exchange(tanks, {}))
        tank->Disable();
}

// ---- What the player can do

void PvpScreenViewModel::ListenToCommands()
{
    WhileEnabled(HideOnce<PvpScreen>(uiFrame, Close));
    WhileEnabled(FindOpponent.Subscribe([this] { Find(); }));
    WhileEnabled(OpenHangar.Subscribe([this] {
        if (const Tank tank = SelectedTank.Value())
            commands.Create<OpenHangarCommand>()
                ->WithVehicle(tank->VehicleId())
                .WithoutEquip()
                .WithBackDestination(TypeOf<PvpScreen>())
                .Execute();
    }));
    WhileEnabled(UpdatePreviewRotation.Subscribe([this](const Quaternion& value) { showcase->Rotate(value); }));
    WhileEnabled(NextVehicle.Subscribe([this] { Browse(1, HangarPreviewDirection::Next); }));
    WhileEnabled(PreviousVehicle.Subscribe([this] { Browse(-1, HangarPreviewDirection::Previous); }));
}

/// List and projectile selection take the same place.
void PvpScreenViewModel::ListenToTankList()
{
    WhileEnabled(OpenTankSelection.Subscribe([this] {
        if (!IsCurrent()) return;
        showcase->CloseProjectileSelection();
        IsTankSelectionOpen.Set(true);
    }));
    WhileEnabled(CloseTankSelection.Subscribe([this] { IsTankSelectionOpen.Set(false); }));
    WhileEnabled(EquipTank.Subscribe([this] { Equip(); }));
    WhileEnabled(CloseProjectileSelection.Subscribe([this] {
        if (IsCurrent()) showcase->CloseProjectileSelection();
    }));
    // Closing the list without equipping also passes through Refresh, which puts the vehicle
    // chosen for duels back on the stage.
    WhileEnabled(IsTankSelectionOpen.Subscribe([this] {
        Refresh();
        GiveRoom();
    }));
    WhileEnabled(IsProjectileSelectionOpen.Subscribe([this](bool isOpen) {
        if (isOpen) IsTankSelectionOpen.Set(false);
        GiveRoom();
    }));
}

void PvpScreenViewModel::Find()
{
    const Tank tank = SelectedTank.Value();
    // With the list open, the vehicle on the stage may not be the one chosen for duels, so no
    // search starts from there.
    if (!tank || IsTankSelectionOpen.Value()) return;
    if (data.IsReady(tank->VehicleId()))
        commands.Create<FindPvpMatchCommand>()->Execute();
    else
        tank->RefreshRepair();
}

/// Selecting shows the vehicle, within that call.
void PvpScreenViewModel::Browse(int step, HangarPreviewDirection from)
{
    if (tanks.empty()) return;
    const auto present = std::ranges::find(tanks, SelectedTank.Value());
    const int count = static_cast<int>(tanks.size());
    // Adding count keeps the remainder from going negative. With three vehicles, a step of -1 from
    // index 0 gives (0 - 1 + 3) % 3 = 2, and a step of 1 from index 2 gives 0. If the stage is
    // empty, it starts with the first.
    const int next = present == tanks.end() ? 0 : (static_cast<int>(present - tanks.begin()) + step + count) % count;
    direction = from;
    duels.TrySelectVehicle(tanks[static_cast<std::size_t>(next)]->VehicleId());
    // Preview uses the direction up when it shows a vehicle. If the selection fails or nothing
    // changes, it would stay set and give a later, unrelated preview a direction.
    direction = HangarPreviewDirection::None;
}

void PvpScreenViewModel::Equip()
{
    const Tank tank = SelectedTank.Value();
    // The list stays open if the selection is refused. With the list closed this does nothing, so
    // a repair that completes then only plays its animation.
    if (IsTankSelectionOpen.Value() && tank && duels.TrySelectVehicle(tank->VehicleId()))
        IsTankSelectionOpen.Set(false);
}

void PvpScreenViewModel::GiveRoom()
{
    if (IsTankSelectionOpen.Value() || IsProjectileSelectionOpen.Value())
        menu.Hide(*this);
    else
        menu.Unhide(*this);
}

bool PvpScreenViewModel::IsCurrent() const
{
    return dynamic_cast<PvpScreen*>(uiFrame.Current()) != nullptr;
}

// ---- What he sees

void PvpScreenViewModel::MakeCards()
{
    for (const auto& vehicle : settings.Vehicles())
    {
        if (!vehicles.IsOwned(vehicle->Id())) continue;
        // This reference holds only until the vector grows again, so the callbacks below capture
        // just this.
        const Tank& tank = tanks.emplace_back(cards.Create(vehicle));
        cardEvents.push_back(tank->RepairCompleted.Subscribe([this] {
            stage.PlayRepairAnimation.Raise();
            Equip();
        }));
        // In the open list a click only previews; outside it, the click chooses the vehicle for
        // duels.
        cardEvents.push_back(tank->SelectionRequested.Subscribe([this](PvpTankViewModel& selected) {
            if (IsTankSelectionOpen.Value())
                Preview(Keep(selected));
            else
                duels.TrySelectVehicle(selected.VehicleId());
        }));
        tank->Enable();
    }
}

void PvpScreenViewModel::Refresh()
{
    ArrangeTanks();
    // A preview in the open list is the player's own and survives changes of the data. Otherwise
    // the stage follows the chosen vehicle, or is cleared if no card belongs to it.
    if (!IsTankSelectionOpen.Value() || !SelectedTank.Value())
    {
        const auto chosen =
            std::ranges::find(tanks, duels.SelectedVehicleId(), [](const Tank& tank) { return tank->VehicleId(); });
        Preview(chosen == tanks.end() ? nullptr : *chosen);
    }
    // During an active match the list can't be opened and no other vehicle taken.
    const bool isFree = !data.Data().ActiveMatch;
    OpenTankSelection.CanExecute().Set(isFree && !tanks.empty());
    EquipTank.CanExecute().Set(isFree && SelectedTank.Value());
    SuggestChange();
}

void PvpScreenViewModel::ArrangeTanks()
{
    IsEmpty.Set(tanks.empty());
    CanSwitchVehicle.Set(tanks.size() > 1);
    // The rank is the position among the recent ids, and a vehicle that isn't there ranks behind
    // them all. With recent ids B, A the cards A, B, C rank 1, 0, 2 and become B, A, C. The stable
    // sort leaves vehicles of equal rank in their present order.
    const auto recency = [&recent = data.Data().RecentVehicleIds](const Tank& tank) {
        return std::ranges::find(recent, tank->VehicleId()) - recent.begin();
    };
    // An unchanged order leaves the shown collection alone. The test for emptiness lets the first
    // filling through even if the cards are sorted already.
    if (!Tanks.IsEmpty() && std::ranges::is_sorted(tanks, {}, recency)) return;
    std::ranges::stable_sort(tanks, {}, recency);
    const int places = uiConfig->GetTankListSize(static_cast<int>(settings.Vehicles().size()));
    Tanks.Replace(FillUp({tanks.begin(), tanks.end()}, places));
}

void PvpScreenViewModel::Preview(const Tank& tank)
{
    for (const Tank& each : tanks)
        each->IsSelected.Set(each == tank);
    // Refresh comes here on every change of the data; without this the showcase would be given a
    // new panel each time.
    if (SelectedTank.Value() == tank) return;
    SelectedTank.Set(tank);
    // Replaces the subscription to the previous vehicle, so its repair no longer affects the
    // stage. The present state is set separately below, which also covers having no vehicle.
    repairing = tank ? tank->IsRepairing.Subscribe([this](bool is) { stage.IsRepairing.Set(is); }) : Subscription();
    stage.IsRepairing.Set(tank && tank->IsRepairing.Value());
    if (tank)
        showcase->Show(panels.Create(tank->Config), std::exchange(direction, HangarPreviewDirection::None));
    else
        showcase->Release();
}

void PvpScreenViewModel::SuggestChange()
{
    const auto isReady = [this](const Tank& tank) { return data.IsReady(tank->VehicleId()); };
    // Suggested only if the chosen vehicle can't fight and another one can; with all of them under
    // repair a change wouldn't help.
    SuggestTankChange.Set(!data.IsReady(duels.SelectedVehicleId()) && std::ranges::any_of(tanks, isReady));
}

void PvpScreenViewModel::FollowRepairs()
{
    for (const Tank& tank : tanks)
        tank->RefreshRepair();
    // Readiness can change by time alone, without an event from the data, so the suggestion is
    // worked out again here.
    SuggestChange();
}

} // namespace KV
