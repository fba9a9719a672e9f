#include "game/combat/InstallCombat.h"

#include "engine/data/Assets.h"
#include "engine/physics/Physics.h"
#include "game/combat/entities/GameEntityFactory.h"
#include "game/combat/hazards/BattleEffectsSystem.h"
#include "game/combat/ledger/CombatActionTracker.h"
#include "game/combat/ledger/CombatDamageBatch.h"
#include "game/combat/level/GameplayFlowConfig.h"
#include "game/combat/projectiles/ProjectileBehaviorFactory.h"
#include "game/combat/projectiles/ProjectileServices.h"
#include "game/combat/projectiles/ProjectileTerminalEffectDispatcher.h"
#include "game/combat/shots/RemoteShootingConfigLoader.h"
#include "game/combat/wind/RemoteWindConfigLoader.h"

namespace KV
{

void InstallCombatConfigs(Builder& root)
{
    Physics::Current().SetSettings(Assets::Current().Load<PhysicsSettings>("Configs/Physics"));
    root.Use(Assets::Current().Load<ShootingConfig>("Configs/Shooting"));
    root.Add<RemoteShootingConfigLoader>().As<IGameEntryPointLoadable>();
    root.Use(Assets::Current().Load<GameplayFlowConfig>("Configs/GameplayFlow"));
    root.Use(Assets::Current().Load<ProjectilesConfig>("Configs/Projectiles"));
    root.Use(Assets::Current().Load<WindConfig>("Configs/Wind"));
    root.Add<RemoteWindConfigLoader>().As<IGameEntryPointLoadable>();
}

void InstallCombat(Builder& level)
{
    level.Add<GameEntityFactory>();
    level.Add<CombatActionTracker>();
    level.Add<CombatDamageBatch>();
    level.Add<BattleEffectsSystem>();
    level.Add<ProjectileTerminalEffectDispatcher>();
    level.Add<ProjectileBehaviorFactory>();
    level.Add<ProjectileServices>();
}

} // namespace KV
