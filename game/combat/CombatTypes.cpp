#include "game/combat/CombatTypes.h"

#include "game/combat/GameplayFlowConfig.h"
#include "game/combat/QuasiBallisticAimingProfileConfig.h"
#include "game/combat/ShootingConfig.h"
#include "game/combat/entities/EntityDamageZone.h"
#include "game/combat/entities/EntityTarget.h"
#include "game/combat/entities/EntityViewModel.h"
#include "game/combat/entities/GameEntityConfig.h"
#include "game/combat/entities/VehiclePart.h"
#include "game/combat/level/LevelBounds.h"
#include "game/combat/level/LevelConfigurator.h"
#include "game/combat/wind/WindConfig.h"

namespace KV::Skarnhold
{

void RegisterCombatTypes(TypeRegistry& types)
{
    types.Add<GameplayFlowConfig>();
    types.Add<EntityDamageZoneConfig>();
    types.Add<PlayerAimDirectConfig>();
    types.Add<PlayerAimAdaptiveSoftAxisConfig>();
    types.Add<PlayerAimDirectionalRailsConfig>();
    types.Add<PlayerAimStrokeRailsConfig>();
    types.Add<PlayerAimOneEuroConfig>();
    types.Add<PlayerAimProcessingChainConfig>();
    types.Add<ShootingConfig>().Check(&ShootingConfig::GetFault);
    types.Add<QuasiBallisticAimingProfileConfig>();
    types.Add<WindEffectController>();
    types.Add<WindRuntimeChannel>();
    types.Add<WindConfig>().Check(&WindConfig::GetFault);
    types.Add<ProjectileConfig>();
    types.Add<ProjectilesConfig>();
    types.Add<SpawnPoint>();
    types.Add<LevelConfigurator>();
    types.Add<LevelBounds>();
    types.Add<GameEntityConfig>();
    types.Add<VehicleConfig>();
    types.Add<GameEntityScope>();
    types.Add<EntityTarget>();
    types.Add<EntityDamageZone>();
    types.Add<VehiclePart>();
    types.Add<EntityViewModel>();
}

} // namespace KV::Skarnhold
