#pragma once

#include "engine/inject/Factory.h"
#include "engine/ui/binding/ViewModel.h"
#include "game/meta/acquisition/ContentAcquisitionService.h"
#include "game/meta/alerts/AlertsSystem.h"

namespace KV
{

/// A place in a list of vehicles.
class TankCollectionItemViewModel : public ViewModel
{
public:
    BOOST_DESCRIBE_CLASS(TankCollectionItemViewModel, (ViewModel), (), (), ())
};

/// An empty one, which fills the last row.
class TankPlaceholderViewModel : public TankCollectionItemViewModel
{
public:
    BOOST_DESCRIBE_CLASS(TankPlaceholderViewModel, (TankCollectionItemViewModel), (), (), ())
};

using TankCollection = std::vector<std::shared_ptr<TankCollectionItemViewModel>>;

/// Placeholders follow until there are that many places.
TankCollection FillUp(TankCollection tanks, int places);

/// A vehicle in a list, with a sign of what it is to the player, and one that says why it deserves a look. Derived
/// classes decide what a tap does, and which vehicle counts as the one in use.
class TankCardViewModel : public TankCollectionItemViewModel
{
public:
    TankCardViewModel(std::shared_ptr<PlayerVehicleConfig> config, PlayerVehicleDataManager& vehicles,
                      InventoryStorage& inventory, ContentAcquisitionService& acquisition, VehicleAlertsSystem& alerts);

    const std::string& VehicleId() const { return Config->Id(); }

    const std::shared_ptr<PlayerVehicleConfig> Config;

    Observable<std::string> Name;
    Observable<std::shared_ptr<Sprite>> Icon;
    Observable<int> CombatPower;
    Observable<bool> IsOwned;
    ReadOnly<bool> HasAlert;
    Observable<bool> ShowNew;
    Observable<bool> ShowUpgrade; // the player can pay the next step
    Observable<bool> ShowLock{false};
    Observable<bool> ShowPurchase{false}, IsPurchaseAffordable{false};
    Observable<std::shared_ptr<Sprite>> PurchaseIcon;           // of the currency
    Observable<bool> ShowAdvert{false}, ShowIapPurchase{false}; // what else would bring it
    Observable<bool> IsSelected{false};                         // in its list, by the owner of that
    Observable<bool> IsEquipped;
    Command<> Select;

protected:
    void OnEnabled() override;

    virtual void Refresh();
    virtual bool IsEquippedVehicle() const = 0;
    virtual void HandleSelect() = 0;

    PlayerVehicleDataManager& vehicles;

private:
    void RefreshNew();
    void RefreshOffer(const ContentAcquisitionState& offer);

    InventoryStorage& inventory;
    ContentAcquisitionService& acquisition;

    BOOST_DESCRIBE_CLASS(TankCardViewModel, (TankCollectionItemViewModel),
                         (Name, Icon, CombatPower, IsOwned, HasAlert, ShowNew, ShowUpgrade, ShowLock, ShowPurchase,
                          IsPurchaseAffordable, PurchaseIcon, ShowAdvert, ShowIapPurchase, IsSelected, IsEquipped,
                          Select),
                         (), ())
};

/// One of the hangar's list: a tap asks its owner to show the vehicle.
class HangarTankCardViewModel : public TankCardViewModel
{
public:
    using Factory = Engine::Factory<HangarTankCardViewModel>;
    using TankCardViewModel::TankCardViewModel;

    Event<HangarTankCardViewModel&> SelectionRequested;

protected:
    void OnEnabled() override;

    bool IsEquippedVehicle() const override { return vehicles.Current().Value().Id == VehicleId(); }

    void HandleSelect() override { SelectionRequested.Raise(*this); }

private:
    BOOST_DESCRIBE_CLASS(HangarTankCardViewModel, (TankCardViewModel), (), (), ())
};

} // namespace KV
