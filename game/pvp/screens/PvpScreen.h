#pragma once

#include "engine/ui/UIFrame.h"
#include "game/hangar/stage/IShowsHangar.h"
#include "game/hangar/vehicles/HangarVehicleShowcase.h"
#include "game/hud/UIConfig.h"
#include "game/pvp/leagues/PvpLeagueWidget.h"
#include "game/pvp/screens/PvpTankViewModel.h"

namespace KV
{

class BottomMenuVisibility;
class CommandsFactory;
class PvpAlertsSystem;

/// From here the player goes into duels: with one of his vehicles, which stands on the hangar's stage. The next one, or
/// one from the list, becomes the one for duels. In the open list he only looks at them, until he takes one.
class PvpScreenViewModel : public ViewModel
{
public:
    PvpScreenViewModel(UIFrame& uiFrame, HangarSceneViewModel& stage, const MetaProgressionConfigProvider& settings,
                       const PlayerVehicleDataManager& vehicles, PvpService& duels, PvpDataManager& data,
                       PvpAlertsSystem& alerts, const PvpTankViewModel::Factory& cards,
                       const HangarVehicleViewModel::Factory& panels, const Factory<HangarVehicleShowcase>& showcases,
                       const PvpLeagueWidgetViewModel::Factory& widgets, BottomMenuVisibility& menu,
                       std::shared_ptr<UIConfig> uiConfig, CommandsFactory& commands);

    Command<> Close, FindOpponent, OpenHangar;
    Observable<std::shared_ptr<PvpLeagueWidgetViewModel>> LeagueWidget;

    Observable<std::shared_ptr<PvpTankViewModel>> SelectedTank{nullptr}; // on the stage
    Observable<std::shared_ptr<HangarVehicleViewModel>> SelectedVehicle; // its panel
    Command<Quaternion> UpdatePreviewRotation;
    ObservableEvent<> ResetPreviewRotation;
    Command<> NextVehicle, PreviousVehicle; // round the ends
    Observable<bool> CanSwitchVehicle{false}, IsEmpty{true};
    Observable<bool> SuggestTankChange{false}; // this one is under repair, another one isn't

    ObservableCollection<TankCollectionItemViewModel> Tanks; // who has fought last comes first; the last row filled up
    Observable<bool> IsTankSelectionOpen{false};
    Command<> OpenTankSelection{Observable(false)}, CloseTankSelection;
    Command<> EquipTank{Observable(false)}; // takes the one on the stage, and closes the list

    Observable<std::shared_ptr<HangarEquipWidgetViewModel>> ProjectileSelection;
    Observable<bool> IsProjectileSelectionOpen;
    Command<> CloseProjectileSelection;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    using Tank = std::shared_ptr<PvpTankViewModel>;

    void ListenToCommands();
    void ListenToTankList();
    void MakeCards();

    void Refresh();
    void ArrangeTanks();
    void Preview(const Tank& tank);
    void SuggestChange();
    void FollowRepairs();

    void Find();
    void Browse(int step, HangarPreviewDirection from);
    void Equip();
    void GiveRoom();
    bool IsCurrent() const;

    UIFrame& uiFrame;
    HangarSceneViewModel& stage;
    const MetaProgressionConfigProvider& settings;
    const PlayerVehicleDataManager& vehicles;
    PvpService& duels;
    PvpDataManager& data;
    PvpAlertsSystem& alerts;
    const PvpTankViewModel::Factory cards;
    const HangarVehicleViewModel::Factory panels;
    BottomMenuVisibility& menu;
    std::shared_ptr<UIConfig> uiConfig;
    CommandsFactory& commands;
    std::shared_ptr<HangarVehicleShowcase> showcase;

    std::vector<Tank> tanks; // the player's, in the order of the list
    std::vector<Subscription> cardEvents;
    Subscription repairing;                                          // of the one on the stage
    HangarPreviewDirection direction = HangarPreviewDirection::None; // from where the next one comes

    BOOST_DESCRIBE_CLASS(PvpScreenViewModel, (ViewModel),
                         (Close, FindOpponent, OpenHangar, LeagueWidget, SelectedTank, SelectedVehicle,
                          UpdatePreviewRotation, ResetPreviewRotation, NextVehicle, PreviousVehicle, CanSwitchVehicle,
                          IsEmpty, SuggestTankChange, Tanks, IsTankSelectionOpen, OpenTankSelection, CloseTankSelection,
                          EquipTank, ProjectileSelection, IsProjectileSelectionOpen, CloseProjectileSelection),
                         (), ())
};

class PvpScreen : public Window<PvpScreenViewModel>, public IShowsHangar
{};

} // namespace KV
