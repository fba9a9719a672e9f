#pragma once

#include "game/hangar/ContentOffer.h"
#include "game/hangar/ammo/UpgradeStatViewModel.h"
#include "game/hangar/vehicles/HangarProjectileSlots.h"
#include "game/hangar/vehicles/HangarUpgradeProgressAnimation.h"
#include "game/meta/alerts/AlertsSystem.h"

namespace KV
{

class AnalyticsService;
class PlayerLoadoutService;
class VehicleUpgradeService;

/// One of the five stars of a vehicle.
class HangarTankStarViewModel : public ViewModel
{
public:
    Observable<bool> IsEarned;
    Observable<bool> CanEarn; // the next step brings it, and the player can pay that
    ObservableEvent<> Earned; // just now

    BOOST_DESCRIBE_CLASS(HangarTankStarViewModel, (ViewModel), (IsEarned, CanEarn, Earned), (), ())
};

/// The panel of the vehicle on show: its figures, stars and slots, and what the player can do with it: improve it, use
/// it, or get it. It follows everything that changes them while it is enabled.
class HangarVehicleViewModel : public ViewModel, public ContentOffer
{
public:
    using Factory = Engine::Factory<HangarVehicleViewModel>;

    static constexpr int ShownSlots = 5; // at least; placeholders fill the row

    HangarVehicleViewModel(std::shared_ptr<PlayerVehicleConfig> config,
                           const ContentAcquisitionViewModel::Factory& offers, MetaProgressionConfigProvider& settings,
                           PlayerVehicleDataManager& vehicles, PlayerProjectileDataManager& projectiles,
                           VehicleUpgradeService& upgrades, PlayerLoadoutService& loadout, VehicleAlertsSystem& alerts,
                           InventoryStorage& inventory, PlayerProgressionDataManager& progression,
                           AnalyticsService& analytics);

    Observable<std::string> VehicleId, Name;
    Observable<std::shared_ptr<VehicleConfig>> Vehicle;
    Observable<int> Rank, CombatPower;
    Observable<bool> IsOwned, IsNew;
    Observable<bool> IsSelected; // the one that the player uses
    ReadOnly<bool> HasAlert;

    Observable<int> Stars, Step, StepsToNextStar;
    Observable<bool> IsMax;
    ObservableCollection<HangarTankStarViewModel> StarItems;
    Observable<std::shared_ptr<UpgradeStatViewModel>> DamageStat, ArmorStat, FuelStat;
    Observable<float> CurrentUpgradeProgress, NextUpgradeProgress; // of the bar, from 0 to 1
    ObservableEvent<HangarUpgradeProgressAnimation::Request> PlayCurrentUpgradeProgress, PlayNextUpgradeProgress;
    Observable<bool> ShowUpgradePreview;
    Observable<ItemValue> UpgradeCost;
    Observable<int> UpgradePrice;
    Observable<ItemType> UpgradeCurrency; // None where no step is for sale

    ObservableCollection<HangarProjectileSlotViewModel> Slots;

    Command<> SelectVehicle{Observable(false)}, Upgrade{Observable(false)};
    ReadOnly<bool> CanSelectVehicle = SelectVehicle.CanExecute();
    Command<int> OpenProjectileSlot; // for whoever shows the vehicle
    Command<> HighlightPlayerLevel;

    ObservableEvent<> PlayerLevelRequirementFailed, PurchaseCompleted;
    ObservableEvent<> UpgradeCompleted;          // a step that brought no star
    ObservableEvent<> TankLevelUpgradeCompleted; // and one that did

    /// Of all slots only this one; -1: none.
    void SelectProjectileSlot(int index);

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void ListenToCommands();
    void FollowOffer();

    void Refresh();
    void RefreshProgress(const VehicleProgress& progress, const VehicleUpgradeStep* next);
    void RefreshStats(const VehicleUpgradeStep* next);
    void RefreshStars(const VehicleProgress& progress, const VehicleUpgradeStep* next);
    void RefreshOffer();

    void RefreshSlots();
    void RefreshSlot(int index);
    template <class Slot, class... Values>
    Slot& GetSlot(int index, Values&&... values);

    void TryUpgrade();
    void OnAcquired(RequirementResult result);

    const std::string id;
    MetaProgressionConfigProvider& settings;
    PlayerVehicleDataManager& vehicles;
    PlayerProjectileDataManager& projectiles;
    VehicleUpgradeService& upgrades;
    PlayerLoadoutService& loadout;
    InventoryStorage& inventory;
    PlayerProgressionDataManager& progression;
    AnalyticsService& analytics;

    std::shared_ptr<HangarUpgradeProgressAnimation> progressBar = std::make_shared<HangarUpgradeProgressAnimation>(
        CurrentUpgradeProgress, NextUpgradeProgress, PlayCurrentUpgradeProgress, PlayNextUpgradeProgress);
    int selectedSlot = -1;
    bool isUpgrading = false; // the bar waits until it is done

    BOOST_DESCRIBE_CLASS(HangarVehicleViewModel, (ViewModel, ContentOffer),
                         (VehicleId, Name, Vehicle, Rank, CombatPower, IsOwned, IsNew, IsSelected, HasAlert, Stars,
                          Step, StepsToNextStar, IsMax, StarItems, DamageStat, ArmorStat, FuelStat,
                          CurrentUpgradeProgress, NextUpgradeProgress, PlayCurrentUpgradeProgress,
                          PlayNextUpgradeProgress, ShowUpgradePreview, UpgradeCost, UpgradePrice, UpgradeCurrency,
                          Slots, SelectVehicle, Upgrade, CanSelectVehicle, OpenProjectileSlot, HighlightPlayerLevel,
                          PlayerLevelRequirementFailed, PurchaseCompleted, UpgradeCompleted, TankLevelUpgradeCompleted),
                         (), ())
};

} // namespace KV
