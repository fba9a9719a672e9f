/*
 * Enters the classes of combat into a type registry that the caller passes in, from configurations
 * for aiming, wind, projectiles and their endings to the parts of levels and entities. Nothing is
 * created or loaded here. An entry takes one of three forms: the bare type, the type with an
 * explicit name, or the type with a member function that checks it.
 */
#include "game/combat/CombatTypes.h"

#include "game/combat/entities/EntityDamageZone.h"
#include "game/combat/entities/EntityDestructionSystem.h"
#include "game/combat/entities/EntityTarget.h"
#include "game/combat/entities/EntityViewModel.h"
#include "game/combat/entities/GameEntityConfig.h"
#include "game/combat/entities/VehiclePart.h"
#include "game/combat/hazards/CollisionActivationTrigger.h"
#include "game/combat/hazards/ExplosiveObject.h"
#include "game/combat/hazards/FireAreaTerminalEffect.h"
#include "game/combat/hazards/FreezeTerminalEffect.h"
#include "game/combat/hazards/PersistentProjectileHazard.h"
#include "game/combat/hazards/ProjectileHazardConfigs.h"
#include "game/combat/hazards/ProjectileMineDeployment.h"
#include "game/combat/hazards/VehicleActivationTrigger.h"
#include "game/combat/level/GameplayFlowConfig.h"
#include "game/combat/level/LevelBounds.h"
#include "game/combat/level/LevelConfigurator.h"
#include "game/combat/projectiles/behaviors/ContactBehaviorConfigs.h"
#include "game/combat/projectiles/behaviors/PrimaryActions.h"
#include "game/combat/projectiles/endings/AirstrikeTerminalEffect.h"
#include "game/combat/projectiles/endings/CompoundTerminalEffects.h"
#include "game/combat/projectiles/endings/DamageExplosionTerminalEffectConfig.h"
#include "game/combat/projectiles/endings/SpawnProjectilesTerminalEffect.h"
#include "game/combat/projectiles/flight/FlightModifierConfigs.h"
#include "game/combat/projectiles/flight/ProjectileRotationNoise.h"
#include "game/combat/shots/QuasiBallisticAimingProfileConfig.h"
#include "game/combat/shots/ShootingConfig.h"
#include "game/combat/wind/WindConfig.h"
#include "game/combat/wind/WindRigidbodyForce.h"

namespace KV
{

// The compiler notices when a class listed here is removed, but not when a new one is left out, so
// a new combat type has to be added by hand.
void RegisterCombatTypes(TypeRegistry& types)
{
    types.Add<GameplayFlowConfig>();
    types.Add<EntityDamageZoneConfig>();
    // This entry and the five after it pass a name as text. Renaming the class doesn't alter that
    // text, and whatever refers to the type by it depends on the text staying the same.
    types.Add<PlayerAimDirectConfig>("KV.Skarnhold.PlayerAimDirectConfig");
    types.Add<PlayerAimAdaptiveSoftAxisConfig>("KV.Skarnhold.PlayerAimAdaptiveSoftAxisConfig");
    types.Add<PlayerAimDirectionalRailsConfig>("KV.Skarnhold.PlayerAimDirectionalRailsConfig");
    types.Add<PlayerAimStrokeRailsConfig>("KV.Skarnhold.PlayerAimStrokeRailsConfig");
    types.Add<PlayerAimOneEuroConfig>("KV.Skarnhold.PlayerAimOneEuroConfig");
    types.Add<PlayerAimProcessingChainConfig>("KV.Skarnhold.PlayerAimProcessingChainConfig");
    // The check is handed over as a pointer, not called here: at this point there is no
    // configuration to look at yet.
    types.Add<ShootingConfig>().Check(&ShootingConfig::GetFault);
    types.Add<QuasiBallisticAimingProfileConfig>();
    types.Add<WindEffectController>();
    types.Add<WindRigidbodyForce>();
    types.Add<WindRuntimeChannel>();
    types.Add<WindConfig>().Check(&WindConfig::GetFault);
    types.Add<ProjectileController>();
    types.Add<ProjectileRotationNoise>();
    // An ending has two halves: its configuration, listed here, and its processor, which
    // InstallCombat adds to the level. That holds for the eight terminal effect configurations in
    // this function, so a new ending needs a line in both places.
    types.Add<DamageExplosionTerminalEffectConfig>();
    types.Add<CompositeTerminalEffectConfig>();
    types.Add<TandemTerminalEffectConfig>();
    types.Add<StickyProjectileTerminalEffectConfig>();
    types.Add<TimedPhysicsContactBehaviorConfig>();
    types.Add<DualFusePhysicsContactBehaviorConfig>();
    types.Add<HomingObstacleContactBehaviorConfig>();
    types.Add<RicochetProjectileContactConfig>();
    // Its factory, too, is added by a line of its own in InstallCombat, apart from the other
    // contact behaviors.
    types.Add<MineProjectileContactConfig>();
    types.Add<DetonateProjectilePrimaryActionConfig>();
    types.Add<ActivateHomingProjectilePrimaryActionConfig>();
    types.Add<TurboProjectilePrimaryActionConfig>();
    types.Add<PersistentProjectileHazard>();
    types.Add<ProjectileMineDeployment>();
    types.Add<SpawnProjectilesTerminalEffectConfig>();
    types.Add<AirstrikeTerminalEffectConfig>();
    types.Add<FireAreaTerminalEffectConfig>();
    // Not a configuration, though it stands among them: the registry takes both kinds in the same
    // way.
    types.Add<FireAreaVisual>();
    types.Add<FreezeTerminalEffectConfig>();
    types.Add<HomingFlightModifierConfig>();
    types.Add<ManualSteeringFlightModifierConfig>();
    types.Add<SpinFlightModifierConfig>();
    types.Add<SpiralFlightModifierConfig>();
    // Checked like the shooting and wind configurations, but through a function with another name.
    types.Add<ProjectileConfig>().Check(&ProjectileConfig::GetValidationMessage);
    // One letter away from the type above. This is the one that InstallCombatConfigs loads, from
    // "Configs/Projectiles".
    types.Add<ProjectilesConfig>();
    types.Add<VehicleActivationTrigger>();
    types.Add<CollisionActivationTrigger>();
    types.Add<ExplosiveObject>();
    types.Add<SpawnPoint>();
    types.Add<LevelConfigurator>();
    types.Add<LevelBounds>();
    types.Add<GameEntityConfig>();
    types.Add<VehicleConfig>();
    types.Add<GameEntityScope>();
    types.Add<EntityTarget>();
    types.Add<EntityDamageZone>();
    types.Add<EntityDestructionSystem>();
    types.Add<VehiclePart>();
    types.Add<EntityViewModel>();
}

} // namespace KV
