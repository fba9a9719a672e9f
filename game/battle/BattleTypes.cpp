#include "game/battle/BattleTypes.h"

#include "game/battle/BotDifficultyConfig.h"
#include "game/battle/VehicleScope.h"

namespace KV::Skarnhold
{

void RegisterBattleTypes(TypeRegistry& types)
{
    types.Add<BotDifficultyConfig>();
    types.Add<VehicleScope>();
}

} // namespace KV::Skarnhold
