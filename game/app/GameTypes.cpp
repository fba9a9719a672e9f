#include "game/app/GameTypes.h"

#include "engine/data/DataTypes.h"
#include "engine/input/InputActions.h"
#include "engine/scene/SceneTypes.h"
#include "engine/ui/UiTypes.h"

namespace KV
{

void RegisterGameTypes(Engine::TypeRegistry& types)
{
    Engine::RegisterDataTypes(types);
    Engine::RegisterSceneTypes(types);
    Engine::RegisterInputTypes(types);
    Engine::RegisterUiTypes(types);
}

} // namespace KV
