#include "game/meta/InstallMeta.h"

#include "engine/data/Assets.h"
#include "game/meta/acquisition/OwnershipContents.h"
#include "game/meta/acquisition/PlayerLevelRestriction.h"
#include "game/meta/progress/PlayerProgressionDataManager.h"
#include "game/meta/vehicles/PlayerVehicleDataManager.h"

namespace KV
{

void RegisterMetaTypes(TypeRegistry& types)
{
    types.Add<PlayerLevelRestriction>("KV.Skarnhold.MetaProgression.Restrictions.PlayerLevelRestriction");
    types.Add<VehicleOwnershipContent>("KV.Skarnhold.MetaProgression.Rewards.VehicleOwnershipContent");
    types.Add<ProjectileOwnershipContent>("KV.Skarnhold.MetaProgression.Rewards.ProjectileOwnershipContent");
    types.Add<PlayerProjectileConfig>().Check(&PlayerProjectileConfig::GetFault);
    types.Add<PlayerAmmoConfig>();
    types.Add<VehicleFuelConfig>();
    types.Add<PlayerVehicleConfig>().Check(&PlayerVehicleConfig::GetFault);
    types.Add<PlayerVehiclesConfig>().Check(&PlayerVehiclesConfig::GetFault);
    types.Add<GameEntitiesConfig>();
    types.Add<CombatPowerConfig>();
    types.Add<PlayerProgressionConfig>().Check(&PlayerProgressionConfig::GetFault);
}

void InstallMeta(Builder& builder)
{
    Assets& assets = Assets::Current();
    const auto vehicles = assets.Load<PlayerVehiclesConfig>("Configs/PlayerVehicles");
    builder.Use(vehicles);
    builder.Use(vehicles->FuelConfig);
    builder.Use(assets.Load<PlayerAmmoConfig>("Configs/PlayerAmmo"));
    builder.Use(assets.Load<PlayerProgressionConfig>("Configs/PlayerProgression"));
    builder.Use(assets.Load<CombatPowerConfig>("Configs/CombatPower"));
    builder.Add<MetaProgressionConfigProvider>();
    builder.Add<CombatPowerCalculator>();
    builder.Add<VehicleBuildCalculator>();
    builder.Add<PlayerProgressionDataManager>().As<ISavable>();
    builder.Add<PlayerProjectileDataManager>().As<ISavable>();
    builder.Add<PlayerVehicleDataManager>().As<ISavable>();
}

} // namespace KV
