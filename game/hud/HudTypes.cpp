#include "game/hud/HudTypes.h"

#include "game/hud/LoadScreens.h"
#include "game/hud/UIConfig.h"

namespace KV::Skarnhold
{

void RegisterHudTypes(Engine::TypeRegistry& types)
{
    types.Add<UIConfig>();
    types.Add<LoadScreenViewModel>();
    types.Add<GameLoadScreenViewModel>();
    types.Add<GameLoadScreen>();
    types.Add<LevelLoadScreen>();
}

} // namespace KV::Skarnhold
