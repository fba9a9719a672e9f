#include "game/hangar/vehicles/TankCardViewModel.h"

namespace KV
{

TankCollection FillUp(TankCollection tanks, int places)
{
    while (static_cast<int>(tanks.size()) < places)
        tanks.push_back(std::make_shared<TankPlaceholderViewModel>());
    return tanks;
}

TankCardViewModel::TankCardViewModel(std::shared_ptr<PlayerVehicleConfig> config, PlayerVehicleDataManager& vehicles,
                                     InventoryStorage& inventory, ContentAcquisitionService& acquisition,
                                     VehicleAlertsSystem& alerts)
    : Config(std::move(config)), Name(Config->DisplayName), Icon(Config->Icon),
      HasAlert(alerts.GetHasAlert(Config->Id())), vehicles(vehicles), inventory(inventory), acquisition(acquisition)
{}

void TankCardViewModel::OnEnabled()
{
    WhileEnabled(acquisition.Changed.Subscribe([this] { Refresh(); }));
    WhileEnabled(Select.Subscribe([this] { HandleSelect(); }));
    WhileEnabled(IsSelected.Subscribe([this] { RefreshNew(); }));
    Refresh();
}

void TankCardViewModel::Refresh()
{
    IsOwned.Set(vehicles.IsOwned(VehicleId()));
    const VehicleBuildPointer build = vehicles.GetBuild(VehicleId());
    CombatPower.Set(build ? build->CombatPower : 0);
    const VehicleUpgradeStep* next = vehicles.GetNextUpgrade(VehicleId());
    ShowUpgrade.Set(IsOwned.Value() && next && inventory.Has(next->Cost));
    RefreshNew();

    const ContentAcquisitionState offer = acquisition.Evaluate(ContentKey::Vehicle(VehicleId()));
    ShowLock.Set(offer.IsLocked());
    const ItemType currency = offer.ItemPrice().Item;
    ShowPurchase.Set(!offer.IsOwned() && !offer.IsLocked() && currency != ItemType::None);
    IsPurchaseAffordable.Set(offer.CanBuyWithItems());
    if (ShowPurchase.Value()) PurchaseIcon.Set(inventory.GetItemData(currency).Config.DefaultIcon.Load());
    IsEquipped.Set(IsEquippedVehicle());
}

void TankCardViewModel::RefreshNew()
{
    ShowNew.Set(vehicles.IsNew(VehicleId()) && !IsSelected.Value());
}

void HangarTankCardViewModel::OnEnabled()
{
    TankCardViewModel::OnEnabled();
    WhileEnabled(vehicles.Current().Subscribe([this] { Refresh(); }));
}

} // namespace KV
