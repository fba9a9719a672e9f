#include "game/battle/BattleTypes.h"

#include "game/battle/BotDifficultyConfig.h"

namespace KV::Skarnhold
{

void RegisterBattleTypes(TypeRegistry& types)
{
    types.Add<BotDifficultyConfig>();
}

} // namespace KV::Skarnhold
