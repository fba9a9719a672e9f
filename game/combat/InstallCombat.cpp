/*
 * Wires combat into the builders in two steps with different reach. InstallCombatConfigs loads the
 * shared configurations and gives them to the root, along with the loaders of their remote values.
 * InstallCombat adds the services that act in a battle to the builder of a level. Several services
 * are added under a shared interface, so that their users can take them without naming the
 * classes.
 */
#include "game/combat/InstallCombat.h"

#include "engine/data/Assets.h"
#include "engine/physics/Physics.h"
#include "game/combat/entities/GameEntityFactory.h"
#include "game/combat/hazards/BattleEffectsSystem.h"
#include "game/combat/hazards/ExplosiveDetonationQueue.h"
#include "game/combat/hazards/FireAreaSystem.h"
#include "game/combat/hazards/FreezeTerminalEffect.h"
#include "game/combat/hazards/ProjectileHazardConfigs.h"
#include "game/combat/hazards/ProjectileHazardSystem.h"
#include "game/combat/impacts/CombatVoxelDamageExecutor.h"
#include "game/combat/impacts/ImpactEffectExecutor.h"
#include "game/combat/ledger/CombatActionTracker.h"
#include "game/combat/ledger/CombatDamageBatch.h"
#include "game/combat/level/GameplayFlowConfig.h"
#include "game/combat/projectiles/ProjectileServices.h"
#include "game/combat/projectiles/behaviors/ContactBehaviors.h"
#include "game/combat/projectiles/behaviors/PrimaryActions.h"
#include "game/combat/projectiles/behaviors/ProjectileBehaviorFactory.h"
#include "game/combat/projectiles/endings/AirstrikeTerminalEffect.h"
#include "game/combat/projectiles/endings/CompoundTerminalEffects.h"
#include "game/combat/projectiles/endings/DamageExplosionTerminalEffectProcessor.h"
#include "game/combat/projectiles/endings/SpawnProjectilesTerminalEffect.h"
#include "game/combat/shots/RemoteShootingConfigLoader.h"
#include "game/combat/shots/WeaponShotScheduler.h"
#include "game/combat/wind/RemoteWindConfigLoader.h"

namespace KV
{

void InstallCombatConfigs(Builder& root)
{
    // Physics settings go straight to the current physics object and not into the builder, so they
    // can't be had from it through this line.
    Physics::Current().SetSettings(Assets::Current().Load<PhysicsSettings>("Configs/Physics"));
    // Use takes an object that is already loaded, while Add names a type for the builder to make.
    // The asset paths are plain text: a moved asset isn't noticed by the compiler.
    root.Use(Assets::Current().Load<ShootingConfig>("Configs/Shooting"));
    // Known by its interface as one of the things to load at the game's entry; the wind loader
    // below joins in the same way.
    root.Add<RemoteShootingConfigLoader>().As<IGameEntryPointLoadable>();
    root.Use(Assets::Current().Load<GameplayFlowConfig>("Configs/GameplayFlow"));
    root.Use(Assets::Current().Load<ProjectilesConfig>("Configs/Projectiles"));
    root.Use(Assets::Current().Load<WindConfig>("Configs/Wind"));
    root.Add<RemoteWindConfigLoader>().As<IGameEntryPointLoadable>();
}

void InstallCombat(Builder& level)
{
    level.Add<GameEntityFactory>();
    InstallContactBehaviors(level);
    // Added singly, beside the contact behaviors that the call above installs, and under the
    // interface for such factories.
    level.Add<MineProjectileContactBehaviorFactory>().As<IProjectileContactBehaviorFactory>();
    InstallPrimaryActions(level);
    level.Add<ProjectileBehaviorFactory>();
    level.Add<CombatVoxelDamageExecutor>();
    // The eight processors from here on share one interface. Each has its configuration in
    // RegisterCombatTypes; an ending with only one of the two is incomplete.
    level.Add<DamageExplosionTerminalEffectProcessor>().As<IProjectileTerminalEffectProcessor>();
    level.Add<CompositeTerminalEffectProcessor>().As<IProjectileTerminalEffectProcessor>();
    level.Add<SpawnProjectilesTerminalEffectProcessor>().As<IProjectileTerminalEffectProcessor>();
    level.Add<AirstrikeTerminalEffectProcessor>().As<IProjectileTerminalEffectProcessor>();
    level.Add<TandemTerminalEffectProcessor>().As<IProjectileTerminalEffectProcessor>();
    level.Add<FireAreaTerminalEffectProcessor>().As<IProjectileTerminalEffectProcessor>();
    level.Add<FreezeTerminalEffectProcessor>().As<IProjectileTerminalEffectProcessor>();
    level.Add<StickyProjectileTerminalEffectProcessor>().As<IProjectileTerminalEffectProcessor>();
    level.Add<ProjectileTerminalEffectDispatcher>();
    level.Add<ProjectileServices>();
    level.Add<ProjectileFactory>();
    level.Add<WeaponShotScheduler>();
    level.Add<CombatActionTracker>();
    level.Add<CombatDamageBatch>();
    level.Add<ImpactEffectExecutor>();
    // Fire areas and projectile hazards share this interface, so both can be treated as lasting
    // effects without a special case for either.
    level.Add<FireAreaSystem>().As<ILastingEffects>();
    level.Add<ProjectileHazardSystem>().As<ILastingEffects>();
    level.Add<BattleEffectsSystem>();
    level.Add<ExplosiveDetonationQueue>();
}

} // namespace KV
