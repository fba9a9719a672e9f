/*
 * Keeps one projectile's card in step with the player's data, the offer, the inventory and the
 * upgrade rules. Enabling subscribes to them and then runs the refreshes by hand, so the card is
 * right whatever changed while it was disabled. Each change calls the Refresh methods whose values
 * depend on it, and these overwrite their values in full. An upgrade isn't written to the card
 * directly: the service does it, and the new values arrive through the subscriptions.
 */
#include "game/hangar/ammo/ProjectileCardViewModel.h"

#include "engine/async/Combine.h"
#include "game/hangar/ammo/AmmoPopup.h"
#include "game/meta/acquisition/PlayerLevelRestriction.h"
#include "game/meta/upgrades/ProjectileUpgradeService.h"

namespace KV
{

ProjectileCardViewModel::ProjectileCardViewModel(
    PlayerProjectileData& data, Scope& scope, const ContentAcquisitionViewModel::Factory& offers,
    ProjectileUpgradeService& upgrades, ProjectileUpgradeEligibility& eligibility, ProjectileAlertsSystem& alerts,
    InventoryStorage& inventory, PlayerProgressionDataManager& progression, ContentAcquisitionService& acquisition,
    const MetaProgressionConfigProvider& settings)
    : ContentOffer(offers.Create(ContentKey::Projectile(data.Id()))), Config(data.Config()), Id(data.Id()),
      Icon(Config->SharedConfig->Icon), DisplayName(Config->DisplayName), Description(Config->Description),
      Rarity(Config->Rarity), IsOwned(data.IsOwned()), IsMax(data.IsMax()), HasAlert(alerts.GetHasAlert(data.Id())),
      UpgradeStep(data.UpgradeStep()), data(data), scope(scope), upgrades(upgrades), eligibility(eligibility),
      inventory(inventory), progression(progression), acquisition(acquisition), settings(settings)
{}

void ProjectileCardViewModel::OnEnabled()
{
    FollowData();
    FollowOffer();
    WhileEnabled(Upgrade.Subscribe([this] { TryUpgrade(); }));
    // The popup gets this very card and no equipment, so opened from here it offers neither
    // equipping nor unequipping.
    WhileEnabled(OpenDetails.Subscribe([this] { Forget(OpenAmmoPopup(scope, Keep(*this)), this); }));
    WhileEnabled(HighlightPlayerLevel.Subscribe([this] {
        progression.NotifyLevelRequirementFailed();
        PlayerLevelRequirementFailed.Raise();
    }));
    // Stores the damage and cost on which the upgrade state is based, and then refreshes that
    // state itself.
    RefreshStepData();
    RefreshStep();
    RefreshPurchase();
    RefreshGate();
    Acquisition.Value()->Enable();
}

void ProjectileCardViewModel::FollowData()
{
    WhileEnabled(data.StepData().Subscribe([this] { RefreshStepData(); }));
    WhileEnabled(data.UpgradeStep().Subscribe([this] { RefreshStep(); }));
    WhileEnabled(data.IsOwned().Subscribe([this] { RefreshOwnership(); }));
    WhileEnabled(data.IsNew().Subscribe([this] { RefreshUpgradeState(); }));
    WhileEnabled(inventory.ItemQuantityChanged.Subscribe([this](const ItemQuantityChange& change) {
        // Only the item that pays for the next upgrade matters here; changes of others are passed
        // over.
        if (change.Type == UpgradeCost.Value().Item) RefreshUpgradeState();
    }));
    WhileEnabled(eligibility.Changed.Subscribe([this] { RefreshUpgradeState(); }));
}

void ProjectileCardViewModel::FollowOffer()
{
    const ContentAcquisitionViewModel& offer = *Acquisition.Value();
    WhileEnabled(offer.Action.Subscribe([this] { RefreshPurchase(); }));
    WhileEnabled(offer.Gate.Subscribe([this] { RefreshGate(); }));
    WhileEnabled(offer.IsGateLocked.Subscribe([this] {
        RefreshPurchase();
        RefreshGate();
    }));
    WhileEnabled(offer.Availability.Subscribe([this] { RefreshPurchase(); }));
    // RefreshGate() asks the service itself and not just the offer, so it has to follow the
    // service's changes too.
    WhileEnabled(acquisition.Changed.Subscribe([this] { RefreshGate(); }));
}

// The values lowered here are set again by RefreshStepData() on the next enabling.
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
    // The difference, not the new value: from 40 to 46 it is 6.
    NextDamageIncrease.Set(step.NextDamage - step.Damage);
    RefreshUpgradeState();
}

void ProjectileCardViewModel::RefreshStep()
{
    // Steps count from 0 and levels from 1: step 2 is shown as level 3, with 4 as the next. At the
    // last step the next level lies past the end.
    UpgradeLevel.Set(data.UpgradeStep().Value() + 1);
    NextUpgradeLevel.Set(data.UpgradeStep().Value() + 2);
}

void ProjectileCardViewModel::RefreshUpgradeState()
{
    // What isn't owned has no next step here, whatever its data say, so neither a level nor an
    // upgrade currency is shown for it.
    const bool isOwned = IsOwned.Value(), hasNext = isOwned && !IsMax.Value();
    const ProjectileUpgradeStatus status = eligibility.Evaluate(data);
    ShowNew.Set(data.IsNew().Value());
    ShowUpgrade.Set(status.CanUpgrade());
    ShowUpgradePreview.Set(hasNext);
    ShowUpgradeLevel.Set(hasNext);
    ShowMaxLevel.Set(isOwned && IsMax.Value());
    // Uses Damage and NextDamageIncrease as last stored, which is why RefreshStepData() sets them
    // before it calls this method.
    DamageStat.Value()->Refresh(static_cast<float>(Damage.Value()), static_cast<float>(NextDamageIncrease.Value()),
                                hasNext);
    UpgradePrice.Set(UpgradeCost.Value().Value);
    UpgradeCurrency.Set(hasNext ? UpgradeCost.Value().Item : ItemType::None);
    CardsOwned.Set(status.CardsOwned);
    CardsRequired.Set(status.CardsRequired);
    CardsProgress.Set(status.CardsProgress());
    ShowCardsCounter.Set(status.CardsRequired > 0 && hasNext);
    ShowNotFound.Set(!isOwned);
    // Looser than CanUpgrade: the button also works when cards are missing, so that TryUpgrade()
    // can tell the player what is lacking.
    Upgrade.CanExecute().Set(hasNext);
    CanUpgrade.Set(status.CanUpgrade());
}

// Price and gate are shown only for what isn't owned, so they change along with the upgrade state.
void ProjectileCardViewModel::RefreshOwnership()
{
    RefreshUpgradeState();
    RefreshPurchase();
    RefreshGate();
}

void ProjectileCardViewModel::RefreshPurchase()
{
    const ContentAcquisitionViewModel& offer = *Acquisition.Value();
    ShowPrice(!IsOwned.Value() && !offer.IsGateLocked.Value() &&
              offer.Availability.Value() != RequirementResult::Unavailable);
}

/// What isn't for sale is in chests, as soon as the player has its level.
void ProjectileCardViewModel::RefreshGate()
{
    // Has to come first: it writes RequiredPlayerLevel and ShowPlayerLevelRequirement, which the
    // branch below may override.
    ShowGate(IsOwned.Value());
    const ContentAcquisitionState state = acquisition.Evaluate(Acquisition.Value()->Key);
    const bool isInChests = state.Result == RequirementResult::Unavailable;
    const int level = PlayerLevelRestriction::GetRequiredLevel(settings.GetProjectile(data.Id())->Acquisition.Gates);
    // If it is unavailable and its gates ask for level 8, a player of level 7 sees the lock and
    // the required level; at level 8 the hint at chests takes their place.
    const bool isTooEarly = isInChests && level > progression.Level();
    if (isTooEarly)
    {
        RequiredPlayerLevel.Set(level);
        ShowPlayerLevelRequirement.Set(true);
    }
    ShowInChests.Set(isInChests && !isTooEarly);
    // For anything not in chests, the service's own verdict decides about the lock.
    ShowLock.Set(isInChests ? isTooEarly : state.IsLocked());
}

void ProjectileCardViewModel::TryUpgrade()
{
    // Read before the upgrade, since a successful one may already refresh the stat through the
    // subscriptions before Upgrade() returns.
    const float before = DamageStat.Value()->Value.Value();
    const MetaOperationResult result = upgrades.Upgrade(data.Id());
    if (result == MetaOperationResult::MissingCards) CardsMissing.Raise();
    if (result == MetaOperationResult::Succeeded)
    {
        DamageStat.Value()->NotifyUpgrade(before);
        Upgraded.Raise();
    }
    // Raised for each result, failures included, and after the more special events above.
    UpgradeCompleted.Raise(result);
}

} // namespace KV
