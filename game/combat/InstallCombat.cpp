#include "game/combat/InstallCombat.h"

#include "engine/data/Assets.h"
#include "game/combat/BattleEffectsSystem.h"
#include "game/combat/CombatActionTracker.h"
#include "game/combat/CombatDamageBatch.h"
#include "game/combat/GameplayFlowConfig.h"
#include "game/combat/ProjectileConfig.h"
#include "game/combat/RemoteShootingConfigLoader.h"
#include "game/combat/entities/GameEntityFactory.h"
#include "game/combat/wind/RemoteWindConfigLoader.h"

namespace KV::Skarnhold
{

void InstallCombatConfigs(Builder& root)
{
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
}

} // namespace KV::Skarnhold
