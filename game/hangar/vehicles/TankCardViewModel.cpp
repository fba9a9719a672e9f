/*
 * Works out what a vehicle's card shows from the player's vehicles, inventory and offers. One
 * pass, Refresh, sets the flags, and it runs when the card is enabled and whenever the acquisition
 * service reports a change. The derived hangar card adds the vehicle in use as another reason to
 * run it. A change of selection only renews the "new" sign, as nothing else depends on it.
 */
#include "game/hangar/vehicles/TankCardViewModel.h"

#include "game/core/adverts/RewardedRequirement.h"
#include "game/core/purchases/IapRequirement.h"

namespace KV
{

TankCollection FillUp(TankCollection tanks, int places)
{
    // The cast keeps the comparison signed: a negative number of places adds nothing instead of
    // turning into a huge unsigned one. Four tanks and six places give two placeholders, while a
    // longer list stays as it is.
    while (static_cast<int>(tanks.size()) < places)
        tanks.push_back(std::make_shared<TankPlaceholderViewModel>());
    return tanks;
}

// Config is declared first and takes over the pointer, so the other initialisers must read Config:
// the parameter is empty by then.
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
    // ShowUpgrade reads IsOwned back below, so this has to be set first.
    IsOwned.Set(vehicles.IsOwned(VehicleId()));
    const VehicleBuildPointer build = vehicles.GetBuild(VehicleId());
    CombatPower.Set(build ? build->CombatPower : 0);
    const VehicleUpgradeStep* next = vehicles.GetNextUpgrade(VehicleId());
    ShowUpgrade.Set(IsOwned.Value() && next && inventory.Has(next->Cost));
    RefreshNew();

    RefreshOffer(acquisition.Evaluate(ContentKey::Vehicle(VehicleId())));
    IsEquipped.Set(IsEquippedVehicle());
}

/// No lock for want of an advert or of the store: they come and go, and nobody tells.
void TankCardViewModel::RefreshOffer(const ContentAcquisitionState& offer)
{
    // A restricted offer shows neither advert nor store purchase, whatever its method is.
    const bool isOpen = !offer.IsOwned() && offer.Result != RequirementResult::Restricted;
    ShowAdvert.Set(isOpen && dynamic_cast<const RewardedRequirement*>(offer.Method.get()));
    ShowIapPurchase.Set(isOpen && dynamic_cast<const IapRequirement*>(offer.Method.get()));
    // Reads the two flags set just above, so it must come after them: a locked offer that an
    // advert or the store could open gets their sign instead of the lock.
    ShowLock.Set(offer.IsLocked() && !ShowAdvert.Value() && !ShowIapPurchase.Value());

    const ItemType currency = offer.ItemPrice().Item;
    ShowPurchase.Set(!offer.IsOwned() && !offer.IsLocked() && currency != ItemType::None);
    IsPurchaseAffordable.Set(offer.CanBuyWithItems());
    // The icon is looked up only while a price is shown, so never for ItemType::None. Otherwise
    // the previous icon stays, hidden by ShowPurchase.
    if (ShowPurchase.Value()) PurchaseIcon.Set(inventory.GetItemData(currency).Config.DefaultIcon.Load());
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
