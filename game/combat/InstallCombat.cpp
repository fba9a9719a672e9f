#include "game/combat/InstallCombat.h"

#include "engine/data/Assets.h"
#include "game/combat/BattleEffectsSystem.h"
#include "game/combat/CombatActionTracker.h"
#include "game/combat/CombatDamageBatch.h"
#include "game/combat/ShootingConfig.h"
#include "game/combat/entities/GameEntityFactory.h"
#include "game/combat/wind/WindConfig.h"

namespace KV::Skarnhold
{

void InstallCombatConfigs(Builder& root)
{
    root.Use(Assets::Current().Load<ShootingConfig>("Configs/Shooting"));
    root.Use(Assets::Current().Load<WindConfig>("Configs/Wind"));
}

void InstallCombat(Builder& level)
{
    level.Add<GameEntityFactory>();
    level.Add<CombatActionTracker>();
    level.Add<CombatDamageBatch>();
    level.Add<BattleEffectsSystem>();
}

} // namespace KV::Skarnhold
