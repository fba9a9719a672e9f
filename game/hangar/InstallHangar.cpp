/*
 * Registers the hangar's types and adds its services and view models to the container. These are
 * separate steps: the registry learns of classes, view models of single cards and slots included,
 * while the container gets only what is shared or has to be found by others.
 */
#include "game/hangar/InstallHangar.h"

#include "engine/data/Assets.h"
#include "game/hangar/ammo/AmmoPopup.h"
#include "game/hangar/ammo/AmmoScreen.h"
#include "game/hangar/ammo/ProjectileRarityToColorOperator.h"
#include "game/hangar/levels/PlayerLevelUpScreen.h"
#include "game/hangar/stage/HangarScene.h"
#include "game/hangar/stage/HangarSceneController.h"
#include "game/hangar/stage/HangarVehiclePreviewer.h"
#include "game/hangar/studio/VehicleRenderBinder.h"
#include "game/hangar/studio/VehicleStudioRenderer.h"
#include "game/hangar/vehicles/HangarRotationInputBinder.h"
#include "game/hangar/vehicles/HangarScreen.h"

namespace KV
{

namespace
{

// Covers the studio, which renders vehicles, as well as the stage.
void RegisterStageTypes(TypeRegistry& types)
{
    types.Add<HangarSceneViewModel>();
    types.Add<HangarScene>();
    types.Add<HangarVehiclePreviewer>();
    types.Add<VehicleStudioConfig>();
    types.Add<VehicleStudioScene>();
    types.Add<VehicleRenderBinder>();
}

// Each kind of projectile slot is a class of its own, so a new kind needs its own line here.
void RegisterVehicleTypes(TypeRegistry& types)
{
    types.Add<TankPlaceholderViewModel>();
    types.Add<HangarTankCardViewModel>();
    types.Add<HangarVehicleViewModel>();
    types.Add<HangarTankStarViewModel>();
    types.Add<HangarRotationInputBinder>();
    types.Add<HangarEquipItemViewModel>();
    types.Add<HangarEquipWidgetViewModel>();
    types.Add<HangarScreenViewModel>();
    types.Add<HangarScreen>();
    types.Add<HangarPlaceholderProjectileSlotViewModel>();
    types.Add<HangarEntityLockedProjectileSlotViewModel>();
    types.Add<HangarTankStarsUnlockConditionViewModel>();
    types.Add<HangarLockedProjectileSlotViewModel>();
    types.Add<HangarEmptyProjectileSlotViewModel>();
    types.Add<HangarEquippedProjectileSlotViewModel>();
}

// Takes in the popup, the catalog and its tabs, and also an operator, which is no view model.
void RegisterAmmoTypes(TypeRegistry& types)
{
    types.Add<UpgradeStatViewModel>();
    types.Add<ProjectilePlaceholderViewModel>();
    types.Add<ProjectileRarityToColorOperator>();
    types.Add<ProjectileCardViewModel>();
    types.Add<ProjectileEquipmentViewModel>();
    types.Add<AmmoPopupViewModel>();
    types.Add<AmmoPopup>();
    types.Add<ProjectileCatalogTabViewModel>();
    types.Add<ProjectileCollectionViewModel>();
    types.Add<AmmoScreenViewModel>();
    types.Add<AmmoScreen>();
}

} // namespace

// The level-up window belongs to none of the three groups, so its types are added here directly.
void RegisterHangarTypes(TypeRegistry& types)
{
    RegisterStageTypes(types);
    RegisterVehicleTypes(types);
    RegisterAmmoTypes(types);
    types.Add<PlayerLevelUpViewModel>();
    types.Add<PlayerLevelUpScreen>();
}

// Assets::Current() has to be there before this is called, since the studio's config is loaded
// while the container is still being filled.
void InstallHangar(Builder& builder)
{
    builder.Add<HangarSceneViewModel>();
    builder.Add<HangarPreviewFactory>();
    // Offered under the interface too, so that whoever runs the loadables needn't know the class.
    builder.Add<HangarSceneController>().As<IGameEntryPointLoadable>();
    builder.Use(Assets::Current().Load<VehicleStudioConfig>("Configs/VehicleStudio"));
    builder.Add<VehicleStudioRenderer>();
    builder.Add<ProjectileListOrder>();
    // Only the view models of the two windows are added. The catalog, its cards and the popup are
    // made on demand, by a Factory or Scope::Create.
    builder.Add<HangarScreenViewModel>();
    builder.Add<AmmoScreenViewModel>();
}

} // namespace KV
