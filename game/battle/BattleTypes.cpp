#include "game/battle/BattleTypes.h"

#include "game/battle/BotDifficultyConfig.h"
#include "game/battle/VehicleScope.h"
#include "game/battle/cameras/CameraRig.h"
#include "game/battle/cameras/FrameholdAspectRatioFitter.h"

namespace KV::Skarnhold
{

void RegisterBattleTypes(TypeRegistry& types)
{
    types.Add<BotDifficultyConfig>();
    types.Add<VehicleScope>();
    types.Add<CameraRig>();
    types.Add<CameraEffects>();
    types.Add<FrameholdAspectRatioFitter>();
}

} // namespace KV::Skarnhold
