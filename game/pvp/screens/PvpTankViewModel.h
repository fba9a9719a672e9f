#pragma once

#include "game/hangar/vehicles/TankCardViewModel.h"
#include "game/pvp/PvpService.h"

namespace KV
{

/// A vehicle among those that the player can take into duels. After a defeat it is under repair for a while, or until
/// he pays. Its clock runs when its owner refreshes it.
class PvpTankViewModel : public TankCardViewModel
{
public:
    using Factory = Engine::Factory<PvpTankViewModel>;

    PvpTankViewModel(std::shared_ptr<PlayerVehicleConfig> config, PlayerVehicleDataManager& vehicles,
                     InventoryStorage& inventory, ContentAcquisitionService& acquisition, VehicleAlertsSystem& alerts,
                     PvpService& duels, PvpDataManager& data)
        : TankCardViewModel(std::move(config), vehicles, inventory, acquisition, alerts), duels(duels), data(data)
    {}

    Observable<bool> IsReady{true}, IsRepairing{false};
    Observable<std::string> RepairTimeText; // "00:08:12"
    Observable<int> RepairPrice;            // in diamonds
    Command<> Repair;
    ObservableEvent<> RepairCompleted; // the player has paid for it
    Event<PvpTankViewModel&> SelectionRequested;

    void RefreshRepair();

protected:
    void OnEnabled() override;
    void Refresh() override;

    bool IsEquippedVehicle() const override { return data.Data().SelectedVehicleId == VehicleId(); }

    void HandleSelect() override { SelectionRequested.Raise(*this); }

private:
    void PayRepair();

    PvpService& duels;
    PvpDataManager& data;

    BOOST_DESCRIBE_CLASS(PvpTankViewModel, (TankCardViewModel),
                         (IsReady, IsRepairing, RepairTimeText, RepairPrice, Repair, RepairCompleted), (), ())
};

} // namespace KV
