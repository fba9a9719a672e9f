#include "game/levels/LevelTypes.h"

#include "game/levels/LevelsConfig.h"

namespace KV::Skarnhold
{

void RegisterLevelTypes(Engine::TypeRegistry& types)
{
    types.Add<LevelConfig>();
    types.Add<LevelsConfig>();
}

} // namespace KV::Skarnhold
