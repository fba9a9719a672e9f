/*
 * Keeps the data of one vehicle's panel up to date and carries out what the player does there.
 * Changes of vehicles, projectiles or inventory lead to Refresh, which reads the state anew and
 * sets the observables; changes of the offer need just RefreshOffer. Within Refresh,
 * RefreshProgress goes before the steps that read IsOwned and ShowUpgradePreview. TryUpgrade notes
 * the old values, lets the service work and then plays the difference. OnDisabled switches the
 * commands off and ends the bar's playback.
 */
#include "game/hangar/vehicles/HangarVehicleViewModel.h"

#include "game/core/analytics/AnalyticsService.h"
#include "game/meta/upgrades/PlayerLoadoutService.h"
#include "game/meta/upgrades/VehicleUpgradeService.h"

namespace KV
{

namespace
{

/// The report that a vehicle is on offer.
struct TankOffer
{
    std::string VehicleId;
};
// Makes the field known by name to code that goes through described members; a field added to the
// struct has to be listed here as well.
BOOST_DESCRIBE_STRUCT(TankOffer, (), (VehicleId))

std::vector<std::shared_ptr<HangarTankStarViewModel>> MakeStars()
{
    std::vector<std::shared_ptr<HangarTankStarViewModel>> stars(VehicleProgressionSettings::MaxStars);
    for (auto& star : stars)
        star = std::make_shared<HangarTankStarViewModel>();
    return stars;
}

} // namespace

// Makes the star and stat models once, and later refreshes only change their contents. Ownership
// and progress aren't known until OnEnabled.
HangarVehicleViewModel::HangarVehicleViewModel(std::shared_ptr<PlayerVehicleConfig> config,
                                               const ContentAcquisitionViewModel::Factory& offers,
                                               MetaProgressionConfigProvider& settings,
                                               PlayerVehicleDataManager& vehicles,
                                               PlayerProjectileDataManager& projectiles,
                                               VehicleUpgradeService& upgrades, PlayerLoadoutService& loadout,
                                               VehicleAlertsSystem& alerts, InventoryStorage& inventory,
                                               PlayerProgressionDataManager& progression, AnalyticsService& analytics)
    : ContentOffer(offers.Create(ContentKey::Vehicle(config->Id()))), VehicleId(config->Id()),
      Name(config->DisplayName), Vehicle(config->SharedConfig), HasAlert(alerts.GetHasAlert(config->Id())),
      StarItems(MakeStars()), DamageStat(std::make_shared<UpgradeStatViewModel>()),
      ArmorStat(std::make_shared<UpgradeStatViewModel>()), FuelStat(std::make_shared<UpgradeStatViewModel>()),
      id(config->Id()), settings(settings), vehicles(vehicles), projectiles(projectiles), upgrades(upgrades),
      loadout(loadout), inventory(inventory), progression(progression), analytics(analytics)
{}

void HangarVehicleViewModel::OnEnabled()
{
    WhileEnabled(vehicles.Changed.Subscribe([this] { Refresh(); }));
    WhileEnabled(projectiles.Changed.Subscribe([this] { Refresh(); }));
    WhileEnabled(inventory.ItemQuantityChanged.Subscribe([this](const ItemQuantityChange&) { Refresh(); }));
    ListenToCommands();
    FollowOffer();
    Refresh();
    // Enabled after Refresh, so that an offer which reports a change at once finds IsOwned already
    // set.
    Acquisition.Value()->Enable();
    // Asked last, when the offer is enabled; a vehicle with neither a purchase currency nor an IAP
    // purchase to show isn't reported.
    if (PurchaseCurrency.Value() != ItemType::None || ShowIapPurchase.Value())
        analytics.TrackEvent("tank_offer", TankOffer{id});
}

void HangarVehicleViewModel::ListenToCommands()
{
    WhileEnabled(SelectVehicle.Subscribe([this] { loadout.SelectVehicle(id); }));
    WhileEnabled(Upgrade.Subscribe([this] { TryUpgrade(); }));
    WhileEnabled(HighlightPlayerLevel.Subscribe([this] {
        progression.NotifyLevelRequirementFailed();
        PlayerLevelRequirementFailed.Raise();
    }));
}

void HangarVehicleViewModel::FollowOffer()
{
    const ContentAcquisitionViewModel& offer = *Acquisition.Value();
    WhileEnabled(offer.Completed.Subscribe([this](RequirementResult result) { OnAcquired(result); }));
    WhileEnabled(offer.Action.Subscribe([this] { RefreshOffer(); }));
    WhileEnabled(offer.Gate.Subscribe([this] { RefreshOffer(); }));
    WhileEnabled(offer.IsGateLocked.Subscribe([this] { RefreshOffer(); }));
}

void HangarVehicleViewModel::OnDisabled()
{
    Acquisition.Value()->Disable();
    SelectVehicle.CanExecute().Set(false);
    Upgrade.CanExecute().Set(false);
    // Ends an upgrade that is still being played and leaves the bar at the real progress.
    progressBar->Show(vehicles.GetVehicleProgress(id), vehicles.IsOwned(id));
}

void HangarVehicleViewModel::Refresh()
{
    const VehicleProgress progress = vehicles.GetVehicleProgress(id);
    // Null when there is no further step; cost and increases then fall back to empty values, and
    // Upgrade can't be executed.
    const VehicleUpgradeStep* next = vehicles.GetNextUpgrade(id);
    IsNew.Set(vehicles.IsNew(id));
    RefreshProgress(progress, next);
    RefreshStats(next);
    // During an upgrade the new progress must not reach the bar yet: it would jump there, and Play
    // would have nothing left to fill.
    if (!isUpgrading) progressBar->Refresh(progress, IsOwned.Value());
    RefreshStars(progress, next);
    UpgradeCost.Set(next ? next->Cost : ItemValue());
    UpgradePrice.Set(UpgradeCost.Value().Value);
    UpgradeCurrency.Set(IsOwned.Value() ? UpgradeCost.Value().Item : ItemType::None);
    RefreshOffer();
    Upgrade.CanExecute().Set(next && IsOwned.Value());
    SelectVehicle.CanExecute().Set(IsOwned.Value() && !IsSelected.Value());
    RefreshSlots();
    const VehicleBuildPointer build = vehicles.GetBuild(id);
    CombatPower.Set(build ? build->CombatPower : 0);
}

void HangarVehicleViewModel::RefreshProgress(const VehicleProgress& progress, const VehicleUpgradeStep* next)
{
    Rank.Set(settings.GetVehicle(id)->Rank);
    Stars.Set(progress.Stars);
    Step.Set(progress.Step);
    StepsToNextStar.Set(progress.StepsToNextStar);
    IsMax.Set(progress.IsMax());
    IsOwned.Set(vehicles.IsOwned(id));
    IsSelected.Set(vehicles.Current().Value().Id == id);
    ShowUpgradePreview.Set(IsOwned.Value() && next);
}

void HangarVehicleViewModel::RefreshStats(const VehicleUpgradeStep* next)
{
    const PlayerVehicleStats stats = vehicles.GetStats(id);
    const auto show = [&](const auto& stat, int value, int increase) {
        stat.Value()->Refresh(static_cast<float>(value), static_cast<float>(increase), ShowUpgradePreview.Value());
    };
    show(DamageStat, stats.DamageBonus, next ? next->Damage : 0);
    show(ArmorStat, stats.Health, next ? next->Health : 0);
    show(FuelStat, stats.Fuel, next ? next->Fuel : 0);
}

void HangarVehicleViewModel::RefreshStars(const VehicleProgress& progress, const VehicleUpgradeStep* next)
{
    // The next step completes a star and can be paid. At step 4 of 5 with 2 stars, places 0 and 1
    // are earned, and place 2 can be.
    const bool canEarn =
        IsOwned.Value() && next && progress.Step + 1 == progress.StepsToNextStar && inventory.Has(next->Cost);
    for (int i = 0; const auto& star : StarItems)
    {
        star->IsEarned.Set(i < progress.Stars);
        star->CanEarn.Set(canEarn && i == progress.Stars);
        i++;
    }
}

void HangarVehicleViewModel::RefreshOffer()
{
    // A locked gate hides the price, which is why FollowOffer watches IsGateLocked too.
    ShowPrice(!IsOwned.Value() && !Acquisition.Value()->IsGateLocked.Value());
    ShowGate(IsOwned.Value());
}

// ---- Slots

void HangarVehicleViewModel::RefreshSlots()
{
    // Goes up from place 0, since GetSlot inserts at the place itself and the ones before it have
    // to be there. With 2 configured and 3 shown, place 2 gets a placeholder.
    const int configured = static_cast<int>(settings.GetVehicle(id)->ProjectileSlots.size());
    for (int i = 0; i < configured; i++)
        RefreshSlot(i);
    for (int i = configured; i < ShownSlots; i++)
        GetSlot<HangarPlaceholderProjectileSlotViewModel>(i);
}

void HangarVehicleViewModel::RefreshSlot(int index)
{
    // Counts only for a slot that is made here; SelectProjectileSlot marks those already there.
    // Ownership is asked before the star lock, and that before what is equipped, so the first
    // obstacle decides the kind.
    const bool isSelected = index == selectedSlot;
    if (!IsOwned.Value())
        GetSlot<HangarEntityLockedProjectileSlotViewModel>(index);
    else if (!vehicles.IsSlotUnlocked(id, index))
        GetSlot<HangarLockedProjectileSlotViewModel>(
            index, index, settings.GetVehicle(id)->ProjectileSlots[static_cast<std::size_t>(index)].RequiredStars);
    else if (const std::string equipped = vehicles.GetEquippedProjectileId(id, index); equipped.empty())
        GetSlot<HangarEmptyProjectileSlotViewModel>(index, index, OpenProjectileSlot, isSelected);
    else
        GetSlot<HangarEquippedProjectileSlotViewModel>(index, index, OpenProjectileSlot, isSelected)
            .Show(projectiles.Get(equipped));
}

/// The one that is there, if it is of that kind.
template <class Slot, class... Values>
Slot& HangarVehicleViewModel::GetSlot(int index, Values&&... values)
{
    const auto place = static_cast<std::size_t>(index);
    const std::shared_ptr<HangarProjectileSlotViewModel> present = place < Slots.Count() ? Slots[place] : nullptr;
    // The values are dropped here, as they only serve to build a new slot. What can change later
    // is set through the returned reference, as with Show for an equipped projectile.
    if (auto* known = dynamic_cast<Slot*>(present.get())) return *known;
    const auto slot = std::make_shared<Slot>(std::forward<Values>(values)...);
    // The old one goes first, so that the new one takes its place and later slots keep theirs.
    if (present) Slots.Remove(present);
    Slots.Insert(place, slot);
    return *slot;
}

void HangarVehicleViewModel::SelectProjectileSlot(int index)
{
    // Remembered for a slot that changes its kind later and is made anew.
    selectedSlot = index;
    for (const auto& slot : Slots)
        if (auto* open = dynamic_cast<HangarSelectableProjectileSlotViewModel*>(slot.get()))
            open->IsSelected.Set(open->Index.Value() == index);
}

// ---- What the player does

void HangarVehicleViewModel::TryUpgrade()
{
    const int starsBefore = Stars.Value();
    // Noted before the upgrade, because a Refresh during it overwrites the values.
    const std::pair<UpgradeStatViewModel&, float> statsBefore[] = {
        {*DamageStat.Value(), DamageStat.Value()->Value.Value()},
        {*ArmorStat.Value(), ArmorStat.Value()->Value.Value()},
        {*FuelStat.Value(), FuelStat.Value()->Value.Value()}};
    isUpgrading = true;
    MetaOperationResult result;
    {
        // Puts the flag back when the block ends, also by an exception; otherwise Refresh would go
        // on leaving out the bar.
        const Subscription end([this] { isUpgrading = false; });
        result = upgrades.Upgrade(id);
    }
    const VehicleProgress progress = vehicles.GetVehicleProgress(id);
    // Without success the bar catches up with what Refresh left out meanwhile, and no event is
    // raised.
    if (result != MetaOperationResult::Succeeded) return progressBar->Refresh(progress, IsOwned.Value());

    progressBar->Play(progress);
    for (const auto& [stat, before] : statsBefore)
        stat.NotifyUpgrade(before);
    if (Stars.Value() == starsBefore) return UpgradeCompleted.Raise();
    // Stars has its new count from a Refresh during the upgrade. From 1 star to 2, only
    // StarItems[1] reports, and the level event takes the place of UpgradeCompleted.
    for (int i = starsBefore; i < Stars.Value(); i++)
        StarItems[static_cast<std::size_t>(i)]->Earned.Raise();
    TankLevelUpgradeCompleted.Raise();
}

/// A new vehicle is the one that the player wants to use.
void HangarVehicleViewModel::OnAcquired(RequirementResult result)
{
    // Selected before Refresh, so that the panel can show it as in use; PurchaseCompleted comes
    // last, when the data are up to date.
    if (result == RequirementResult::Succeeded) loadout.SelectVehicle(id);
    Refresh();
    if (result == RequirementResult::Succeeded) PurchaseCompleted.Raise();
}

} // namespace KV
