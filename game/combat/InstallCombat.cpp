#include "game/combat/InstallCombat.h"

#include "game/combat/BattleEffectsSystem.h"
#include "game/combat/CombatActionTracker.h"
#include "game/combat/CombatDamageBatch.h"
#include "game/combat/entities/GameEntityFactory.h"

namespace KV::Skarnhold
{

void InstallCombat(Builder& level)
{
    level.Add<GameEntityFactory>();
    level.Add<CombatActionTracker>();
    level.Add<CombatDamageBatch>();
    level.Add<BattleEffectsSystem>();
}

} // namespace KV::Skarnhold
