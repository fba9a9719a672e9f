#pragma once

#include "engine/data/LocalizedString.h"
#include "game/hangar/ContentOffer.h"
#include "game/hangar/ammo/ProjectileCollectionItemViewModel.h"
#include "game/hangar/ammo/UpgradeStatViewModel.h"
#include "game/meta/alerts/AlertsSystem.h"
#include "game/meta/upgrades/MetaOperationResult.h"

namespace KV
{

class ProjectileUpgradeService;

/// A projectile wherever one is shown: what it is, what its next step brings and costs, or what it takes to get it.
/// Whoever shows it enables it.
class ProjectileCardViewModel : public ProjectileCollectionItemViewModel, public ContentOffer
{
public:
    using Factory = Engine::Factory<ProjectileCardViewModel>;

    ProjectileCardViewModel(PlayerProjectileData& data, Scope& scope,
                            const ContentAcquisitionViewModel::Factory& offers, ProjectileUpgradeService& upgrades,
                            ProjectileUpgradeEligibility& eligibility, ProjectileAlertsSystem& alerts,
                            InventoryStorage& inventory, PlayerProgressionDataManager& progression,
                            ContentAcquisitionService& acquisition, const MetaProgressionConfigProvider& settings);

    const std::shared_ptr<PlayerProjectileConfig> Config;

    Observable<std::string> Id;
    Observable<std::shared_ptr<Sprite>> Icon;
    Observable<LocalizedString> DisplayName, Description;
    Observable<ProjectileRarity> Rarity;

    ReadOnly<bool> IsOwned, IsMax, HasAlert;
    Observable<bool> ShowNew{false};

    Observable<int> Damage, NextDamageIncrease, MaxSteps;
    Observable<std::shared_ptr<UpgradeStatViewModel>> DamageStat{std::make_shared<UpgradeStatViewModel>()};
    ReadOnly<int> UpgradeStep;
    Observable<int> UpgradeLevel, NextUpgradeLevel; // from 1

    // The next step:
    Observable<bool> ShowUpgrade{false}, CanUpgrade{false}; // the player can pay it now
    Observable<bool> ShowUpgradePreview, ShowUpgradeLevel;  // there is one
    Observable<bool> ShowMaxLevel;
    Observable<ItemValue> UpgradeCost;
    Observable<int> UpgradePrice;
    Observable<ItemType> UpgradeCurrency; // None where it isn't for sale
    Observable<int> CardsOwned, CardsRequired;
    Observable<float> CardsProgress; // from 0 to 1
    Observable<bool> ShowCardsCounter;

    Observable<bool> ShowNotFound; // he doesn't have it
    Observable<bool> ShowLock;     // and can't get it yet
    Observable<bool> ShowInChests; // its first cards will open it

    Command<> Upgrade{Observable(false)};
    Command<> OpenDetails;
    Command<> HighlightPlayerLevel; // the player is told that he lacks a level

    ObservableEvent<> Upgraded, CardsMissing, PlayerLevelRequirementFailed;
    ObservableEvent<MetaOperationResult> UpgradeCompleted; // after each attempt

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void FollowData();
    void FollowOffer();

    void RefreshStepData();
    void RefreshStep();
    void RefreshUpgradeState();
    void RefreshOwnership();
    void RefreshPurchase();
    void RefreshGate();

    void TryUpgrade();

    PlayerProjectileData& data;
    Scope& scope;
    ProjectileUpgradeService& upgrades;
    ProjectileUpgradeEligibility& eligibility;
    InventoryStorage& inventory;
    PlayerProgressionDataManager& progression;
    ContentAcquisitionService& acquisition;
    const MetaProgressionConfigProvider& settings;

    BOOST_DESCRIBE_CLASS(ProjectileCardViewModel, (ProjectileCollectionItemViewModel, ContentOffer),
                         (Id, Icon, DisplayName, Description, Rarity, IsOwned, IsMax, HasAlert, ShowNew, Damage,
                          NextDamageIncrease, MaxSteps, DamageStat, UpgradeStep, UpgradeLevel, NextUpgradeLevel,
                          ShowUpgrade, CanUpgrade, ShowUpgradePreview, ShowUpgradeLevel, ShowMaxLevel, UpgradeCost,
                          UpgradePrice, UpgradeCurrency, CardsOwned, CardsRequired, CardsProgress, ShowCardsCounter,
                          ShowNotFound, ShowLock, ShowInChests, Upgrade, OpenDetails, HighlightPlayerLevel, Upgraded,
                          CardsMissing, PlayerLevelRequirementFailed, UpgradeCompleted),
                         (), ())
};

} // namespace KV
