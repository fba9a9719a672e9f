/*
 * Tells the engine which types and services the game's progression consists of. It has two sides:
 * RegisterMetaTypes fills the type registry with configs, view models, screens and scene parts,
 * while the Install functions load configs and fill a Builder with services. InstallMeta is the
 * main entry and calls the helpers for the single features. InstallChestWindows and
 * InstallPlayerInfoPanel stand apart, and whoever sets up those windows must call them as well.
 */
#include "game/meta/InstallMeta.h"

#include "engine/data/Assets.h"
#include "game/meta/MetaProgressionStartup.h"
#include "game/meta/acquisition/ContentAcquisitionViewModel.h"
#include "game/meta/acquisition/OwnershipProcessors.h"
#include "game/meta/alerts/AlertsSystem.h"
#include "game/meta/alerts/MetaContentRevealSystem.h"
#include "game/meta/cards/ProjectileCardsDebugOptions.h"
#include "game/meta/cards/RemoteProjectileCardsConfigLoader.h"
#include "game/meta/chests/DailyChestCommands.h"
#include "game/meta/chests/DailyChestsDebugOptions.h"
#include "game/meta/chests/DailyChestsService.h"
#include "game/meta/chests/RemoteChestsConfigLoaders.h"
#include "game/meta/profile/PlayerAvatarSelectionPopup.h"
#include "game/meta/profile/PlayerIdProvider.h"
#include "game/meta/profile/PlayerInfoPanel.h"
#include "game/meta/profile/PlayerInfoViewModel.h"
#include "game/meta/profile/PlayerNameChangePopup.h"
#include "game/meta/profile/PlayerProfileScreen.h"
#include "game/meta/profile/PlayerProfileStatistics.h"
#include "game/meta/progress/PlayerLevelRestrictionProcessor.h"
#include "game/meta/progress/PlayerLevelUpService.h"
#include "game/meta/remote/RemoteMetaConfigLoaders.h"
#include "game/meta/rewards/BattleRewardsService.h"
#include "game/meta/upgrades/PlayerLoadoutService.h"
#include "game/meta/upgrades/ProjectileUpgradeService.h"
#include "game/meta/upgrades/VehicleUpgradeService.h"

namespace KV
{

namespace
{

// Kept apart for length alone: RegisterMetaTypes calls it at its end, so the profile types need no
// call of their own.
void RegisterProfileTypes(TypeRegistry& types)
{
    types.Add<PlayerInfoPanelVisibility>();
    types.Add<PlayerInfoPanelViewModel>();
    types.Add<PlayerInfoPanel>();
    types.Add<PlayerProfileScreenViewModel>();
    types.Add<PlayerProfileScreen>();
    types.Add<PlayerNameChangePopupViewModel>();
    types.Add<PlayerNameChangePopup>();
    types.Add<PlayerAvatarItemViewModel>();
    types.Add<PlayerAvatarSelectionPopupViewModel>();
    types.Add<PlayerAvatarSelectionPopup>();
}

} // namespace

void RegisterMetaTypes(TypeRegistry& types)
{
    // These three are added under a name written out in full, which doesn't follow their C++
    // namespace. Renaming or moving the class leaves that name as it is, and whatever looks a type
    // up by it depends on the exact spelling.
    types.Add<PlayerLevelRestriction>("KV.Skarnhold.MetaProgression.Restrictions.PlayerLevelRestriction");
    types.Add<VehicleOwnershipContent>("KV.Skarnhold.MetaProgression.Rewards.VehicleOwnershipContent");
    types.Add<ProjectileOwnershipContent>("KV.Skarnhold.MetaProgression.Rewards.ProjectileOwnershipContent");
    // Check gives the registry a function of the type itself that looks for faults. It is named
    // GetFault in some configs and GetError in others. A config added without this call, such as
    // PlayerAmmoConfig, gets no check here.
    types.Add<PlayerProjectileConfig>().Check(&PlayerProjectileConfig::GetFault);
    types.Add<PlayerAmmoConfig>();
    types.Add<VehicleFuelConfig>();
    types.Add<PlayerVehicleConfig>().Check(&PlayerVehicleConfig::GetFault);
    types.Add<PlayerVehiclesConfig>().Check(&PlayerVehiclesConfig::GetFault);
    types.Add<GameEntitiesConfig>();
    types.Add<CombatPowerConfig>();
    types.Add<PlayerProgressionConfig>().Check(&PlayerProgressionConfig::GetFault);
    types.Add<BattleRewardsConfig>().Check(&BattleRewardsConfig::GetFault);
    types.Add<PlayerProfileConfig>();
    types.Add<ProjectileCardsConfig>().Check(&ProjectileCardsConfig::GetError);
    types.Add<ChestActor>();
    types.Add<ChestStageScene>();
    types.Add<ProjectileCardsRewardViewModel>();
    types.Add<DailyChestCardViewModel>();
    types.Add<DailyChestSoftCurrencyViewModel>();
    types.Add<DailyChestScreenViewModel>();
    types.Add<DailyChestScreen>();
    types.Add<DailyChestCardOrigin>();
    types.Add<DailyChestCardDropBinder>();
    types.Add<DailyChestSlotViewModel>();
    // This view model appears twice in the setup: as a type here and as a service in
    // InstallChestWindows.
    types.Add<DailyChestsBubbleViewModel>();
    types.Add<DailyChestAdPopupViewModel>();
    types.Add<DailyChestAdPopup>();
    types.Add<ChestConfig>().Check(&ChestConfig::GetError);
    types.Add<ChestsConfig>();
    types.Add<DailyChestsConfig>().Check(&DailyChestsConfig::GetError);
    types.Add<PlayerInfoViewModel>();
    types.Add<ContentAcquisitionActionViewModel>();
    types.Add<CurrencyAcquisitionActionViewModel>();
    types.Add<RewardedAcquisitionActionViewModel>();
    types.Add<IapAcquisitionActionViewModel>();
    types.Add<ContentAcquisitionGateViewModel>();
    types.Add<PlayerLevelAcquisitionGateViewModel>();
    types.Add<ContentAcquisitionViewModel>();
    RegisterProfileTypes(types);
}

namespace
{

// Several classes stand behind one interface here: two content processors, four acquisition
// presenters and two gate presenters. A new way to acquire something is added as one more line
// under its interface. If it brings a view model of its own, that goes into RegisterMetaTypes, as
// with the present ones.
void InstallAcquisition(Builder& builder)
{
    builder.Add<PlayerLevelRestrictionProcessor>().As<IRestrictionProcessor>();
    builder.Add<VehicleOwnershipContentProcessor>().As<IGameContentProcessor>();
    builder.Add<ProjectileOwnershipContentProcessor>().As<IGameContentProcessor>();
    builder.Add<ContentAcquisitionService>();
    builder.Add<ContentAcquisitionPresentationFactory>();
    builder.Add<AutomaticAcquisitionPresenter>().As<IContentAcquisitionPresenter>();
    builder.Add<InventoryAcquisitionPresenter>().As<IContentAcquisitionPresenter>();
    builder.Add<RewardedAcquisitionPresenter>().As<IContentAcquisitionPresenter>();
    builder.Add<IapAcquisitionPresenter>().As<IContentAcquisitionPresenter>();
    builder.Add<PlayerLevelAcquisitionGatePresenter>().As<IContentAcquisitionGatePresenter>();
    builder.Add<BoolAcquisitionGatePresenter>().As<IContentAcquisitionGatePresenter>();
    // As an IGameEntryPointLoadable a class takes part in the start-up. It names its stage itself
    // through Stage, and may override Priority, so look there and not at the order of these lines
    // to learn when it is meant to run.
    builder.Add<MetaProgressionStartup>().As<IGameEntryPointLoadable>();
    builder.Add<MetaContentRevealSystem>().As<IGameEntryPointLoadable>();
}

void InstallCards(Builder& builder)
{
    // Use takes an object that exists already, while Add names a type. The config is therefore
    // loaded during the installation, and Assets::Current() must be ready by then.
    builder.Use(Assets::Current().Load<ProjectileCardsConfig>("Configs/ProjectileCards"));
    builder.Add<ProjectileCardsRules>();
    builder.Add<ProjectileCardsDataManager>().As<ISavable>();
    builder.Add<ProjectileCardsRoller>();
    builder.Add<ProjectileCardsService>().As<IGameEntryPointLoadable>();
    builder.Add<ProjectileCardsDebugOptions>();
    // Sits with its feature, as the two loaders for chests do; the loaders for levels, vehicles
    // and projectiles are gathered in InstallRemoteMeta.
    builder.Add<RemoteProjectileCardsConfigLoader>().As<IGameEntryPointLoadable>();
}

void InstallChests(Builder& builder)
{
    // Two separate assets: ChestsConfig and DailyChestsConfig each have their own path and,
    // further down, their own remote loader.
    builder.Use(Assets::Current().Load<ChestsConfig>("Configs/Chests"));
    builder.Use(Assets::Current().Load<DailyChestsConfig>("Configs/DailyChests"));
    builder.Add<ChestsService>();
    // The data managers are added as ISavable throughout this setup, seven in all with the three
    // in InstallMeta. A new one that lacks the interface would not be found among the savables.
    builder.Add<DailyChestsDataManager>().As<ISavable>();
    builder.Add<DailyChestsService>().As<IGameEntryPointLoadable>();
    builder.Add<RemoteChestsConfigLoader>().As<IGameEntryPointLoadable>();
    builder.Add<RemoteDailyChestsConfigLoader>().As<IGameEntryPointLoadable>();
}

// The services carry no interface and are added as their own types. The two alert systems are
// added as IGameEntryPointLoadable, because they have a part in the start-up.
void InstallUpgrades(Builder& builder)
{
    builder.Add<VehicleUpgradeService>();
    builder.Add<ProjectileUpgradeEligibility>();
    builder.Add<ProjectileUpgradeService>();
    builder.Add<PlayerLoadoutService>();
    builder.Add<PlayerLevelUpService>();
    builder.Add<VehicleAlertsSystem>().As<IGameEntryPointLoadable>();
    builder.Add<ProjectileAlertsSystem>().As<IGameEntryPointLoadable>();
}

void InstallBattleRewards(Builder& builder)
{
    builder.Use(Assets::Current().Load<BattleRewardsConfig>("Configs/BattleRewards"));
    builder.Add<BattleRewardsConfigProvider>();
    builder.Add<BattleRewardsDataManager>().As<ISavable>();
    builder.Add<BattleRewardsService>();
}

// Covers the data side of the profile alone: saved data, statistics and the player's id. The
// screens and popups are known to the type registry through RegisterProfileTypes, and the panel
// has an installer of its own.
void InstallProfile(Builder& builder)
{
    builder.Use(Assets::Current().Load<PlayerProfileConfig>("Configs/PlayerProfile"));
    builder.Use(Assets::Current().Load<AvatarsConfig>("Configs/Avatars"));
    builder.Add<PlayerProfileDataManager>().As<ISavable>();
    builder.Add<PlayerProfileStatistics>();
    builder.Add<PlayerIdProvider>();
}

// One loader each for progression, player, vehicles and projectiles, all run by the start-up
// through the same interface. The configs that InstallMeta loads from assets are in the builder
// before these are added.
void InstallRemoteMeta(Builder& builder)
{
    builder.Add<RemotePlayerProgressionConfigLoader>().As<IGameEntryPointLoadable>();
    builder.Add<RemotePlayerMetaConfigLoader>().As<IGameEntryPointLoadable>();
    builder.Add<RemoteVehicleMetaConfigLoader>().As<IGameEntryPointLoadable>();
    builder.Add<RemoteProjectileMetaConfigLoader>().As<IGameEntryPointLoadable>();
}

} // namespace

// InstallMeta doesn't call this, so the chest services can be installed without the stage and the
// bubble. The debug options of the daily chests come with the windows, whereas those of the cards
// come with InstallCards.
void InstallChestWindows(Builder& builder)
{
    builder.Add<ChestStageController>();
    builder.Add<DailyChestsBubbleViewModel>();
    builder.Add<DailyChestsDebugOptions>();
}

void InstallMeta(Builder& builder)
{
    Assets& assets = Assets::Current();
    // Kept in a variable because it is used twice: the fuel config has no path of its own and is
    // taken out of this asset. The vehicles must therefore be loaded before the next two lines.
    const auto vehicles = assets.Load<PlayerVehiclesConfig>("Configs/PlayerVehicles");
    builder.Use(vehicles);
    builder.Use(vehicles->FuelConfig);
    builder.Use(assets.Load<GameEntitiesConfig>("Configs/GameEntities"));
    builder.Use(assets.Load<PlayerAmmoConfig>("Configs/PlayerAmmo"));
    builder.Use(assets.Load<PlayerProgressionConfig>("Configs/PlayerProgression"));
    builder.Use(assets.Load<CombatPowerConfig>("Configs/CombatPower"));
    builder.Add<MetaProgressionConfigProvider>();
    builder.Add<CombatPowerCalculator>();
    builder.Add<VehicleBuildCalculator>();
    builder.Add<PlayerProgressionDataManager>().As<ISavable>();
    builder.Add<PlayerProjectileDataManager>().As<ISavable>();
    builder.Add<PlayerVehicleDataManager>().As<ISavable>();
    // The helpers share nothing but the builder and return nothing, so a feature is left out by
    // dropping its line, provided that no other service asks for its types.
    InstallAcquisition(builder);
    InstallCards(builder);
    InstallUpgrades(builder);
    InstallChests(builder);
    InstallBattleRewards(builder);
    InstallProfile(builder);
    InstallRemoteMeta(builder);
}

// Adds the view model and the class that takes part in the start-up. The panel itself is not added
// here; it is known through RegisterProfileTypes, which must have run for the registry to know it.
void InstallPlayerInfoPanel(Builder& builder)
{
    builder.Add<PlayerInfoPanelViewModel>();
    builder.Add<PlayerInfoPanelStartup>().As<IGameEntryPointLoadable>();
}

} // namespace KV
