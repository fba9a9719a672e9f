#include "game/hangar/ammo/ProjectileCardViewModel.h"

#include "engine/async/Combine.h"
#include "game/hangar/ammo/AmmoPopup.h"
#include "game/meta/upgrades/ProjectileUpgradeService.h"

namespace KV
{

ProjectileCardViewModel::ProjectileCardViewModel(
    PlayerProjectileData& data, Scope& scope, const ContentAcquisitionViewModel::Factory& offers,
    ProjectileUpgradeService& upgrades, ProjectileUpgradeEligibility& eligibility, ProjectileAlertsSystem& alerts,
    InventoryStorage& inventory, PlayerProgressionDataManager& progression, ContentAcquisitionService& acquisition)
    : ContentOffer(offers.Create(ContentKey::Projectile(data.Id()))), Config(data.Config()), Id(data.Id()),
      Icon(Config->SharedConfig->Icon), DisplayName(Config->DisplayName), Description(Config->Description),
      Rarity(Config->Rarity), IsOwned(data.IsOwned()), IsMax(data.IsMax()), HasAlert(alerts.GetHasAlert(data.Id())),
      UpgradeStep(data.UpgradeStep()), data(data), scope(scope), upgrades(upgrades), eligibility(eligibility),
      inventory(inventory), progression(progression), acquisition(acquisition)
{}

void ProjectileCardViewModel::OnEnabled()
{
    FollowData();
    FollowOffer();
    WhileEnabled(Upgrade.Subscribe([this] { TryUpgrade(); }));
    WhileEnabled(OpenDetails.Subscribe([this] { Forget(OpenAmmoPopup(scope, Keep(*this)), this); }));
    WhileEnabled(HighlightPlayerLevel.Subscribe([this] {
        progression.NotifyLevelRequirementFailed();
        PlayerLevelRequirementFailed.Raise();
    }));
    RefreshStepData();
    RefreshStep();
    RefreshPurchase();
    ShowGate(IsOwned.Value());
    RefreshLock();
    Acquisition.Value()->Enable();
}

void ProjectileCardViewModel::FollowData()
{
    WhileEnabled(data.StepData().Subscribe([this] { RefreshStepData(); }));
    WhileEnabled(data.UpgradeStep().Subscribe([this] { RefreshStep(); }));
    WhileEnabled(data.IsOwned().Subscribe([this] { RefreshOwnership(); }));
    WhileEnabled(data.IsNew().Subscribe([this] { RefreshUpgradeState(); }));
    WhileEnabled(inventory.ItemQuantityChanged.Subscribe([this](const ItemQuantityChange& change) {
        if (change.Type == UpgradeCost.Value().Item) RefreshUpgradeState();
    }));
    WhileEnabled(eligibility.Changed.Subscribe([this] { RefreshUpgradeState(); }));
}

void ProjectileCardViewModel::FollowOffer()
{
    const ContentAcquisitionViewModel& offer = *Acquisition.Value();
    WhileEnabled(offer.Action.Subscribe([this] { RefreshPurchase(); }));
    WhileEnabled(offer.Gate.Subscribe([this] { ShowGate(IsOwned.Value()); }));
    WhileEnabled(offer.IsGateLocked.Subscribe([this] {
        RefreshPurchase();
        ShowGate(IsOwned.Value());
    }));
    WhileEnabled(offer.Availability.Subscribe([this] { RefreshPurchase(); }));
    WhileEnabled(acquisition.Changed.Subscribe([this] { RefreshLock(); }));
}

void ProjectileCardViewModel::OnDisabled()
{
    Acquisition.Value()->Disable();
    Upgrade.CanExecute().Set(false);
    CanUpgrade.Set(false);
    ShowNew.Set(false);
    ShowUpgrade.Set(false);
}

void ProjectileCardViewModel::RefreshStepData()
{
    const ProjectileUpgradeStepData& step = *data.StepData().Value();
    MaxSteps.Set(data.MaxSteps());
    Damage.Set(step.Damage);
    UpgradeCost.Set(step.UpgradeCost);
    NextDamageIncrease.Set(step.NextDamage - step.Damage);
    RefreshUpgradeState();
}

void ProjectileCardViewModel::RefreshStep()
{
    UpgradeLevel.Set(data.UpgradeStep().Value() + 1);
    NextUpgradeLevel.Set(data.UpgradeStep().Value() + 2);
}

void ProjectileCardViewModel::RefreshUpgradeState()
{
    const bool isOwned = IsOwned.Value(), hasNext = isOwned && !IsMax.Value();
    const ProjectileUpgradeStatus status = eligibility.Evaluate(data);
    ShowNew.Set(data.IsNew().Value());
    ShowUpgrade.Set(status.CanUpgrade());
    ShowUpgradePreview.Set(hasNext);
    ShowUpgradeLevel.Set(hasNext);
    ShowMaxLevel.Set(isOwned && IsMax.Value());
    DamageStat.Value()->Refresh(static_cast<float>(Damage.Value()), static_cast<float>(NextDamageIncrease.Value()),
                                hasNext);
    UpgradePrice.Set(UpgradeCost.Value().Value);
    UpgradeCurrency.Set(hasNext ? UpgradeCost.Value().Item : ItemType::None);
    CardsOwned.Set(status.CardsOwned);
    CardsRequired.Set(status.CardsRequired);
    CardsProgress.Set(status.CardsProgress());
    ShowCardsCounter.Set(status.CardsRequired > 0 && hasNext);
    ShowNotFound.Set(!isOwned);
    Upgrade.CanExecute().Set(hasNext);
    CanUpgrade.Set(status.CanUpgrade());
}

void ProjectileCardViewModel::RefreshOwnership()
{
    RefreshUpgradeState();
    RefreshPurchase();
    ShowGate(IsOwned.Value());
}

void ProjectileCardViewModel::RefreshPurchase()
{
    const ContentAcquisitionViewModel& offer = *Acquisition.Value();
    ShowPrice(!IsOwned.Value() && !offer.IsGateLocked.Value() &&
              offer.Availability.Value() != RequirementResult::Unavailable);
}

void ProjectileCardViewModel::RefreshLock()
{
    ShowLock.Set(acquisition.Evaluate(Acquisition.Value()->Key).IsLocked());
}

void ProjectileCardViewModel::TryUpgrade()
{
    const float before = DamageStat.Value()->Value.Value();
    const MetaOperationResult result = upgrades.Upgrade(data.Id());
    if (result == MetaOperationResult::MissingCards) CardsMissing.Raise();
    if (result == MetaOperationResult::Succeeded)
    {
        DamageStat.Value()->NotifyUpgrade(before);
        Upgraded.Raise();
    }
    UpgradeCompleted.Raise(result);
}

} // namespace KV
