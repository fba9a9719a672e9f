#include "game/app/GameTypes.h"

#include "engine/data/DataTypes.h"
#include "engine/input/InputActions.h"

namespace KV
{

void RegisterGameTypes(Engine::TypeRegistry& types)
{
    Engine::RegisterDataTypes(types);
    Engine::RegisterInputTypes(types);
}

} // namespace KV
