#include "game/levels/LevelTypes.h"

#include "game/levels/LevelsConfig.h"
#include "game/levels/RemoteConfig.h"

namespace KV
{

void RegisterLevelTypes(Engine::TypeRegistry& types)
{
    types.Add<LevelConfig>();
    types.Add<LevelsConfig>();
    types.Add<OpponentPoolConfig>();
    types.Add<BotAimStyleConfig>();
    types.Add<BotDrivingStyleConfig>();
    types.Add<RemoteConfig>().Check(&RemoteConfig::GetValidationError);
}

} // namespace KV
