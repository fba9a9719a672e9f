#pragma once

#include "engine/data/TypeRegistry.h"

namespace Engine
{
class Assets;
}

namespace KV
{

/// Everything that documents and authored files can name, of all subjects. The game, its tools and its tests have one.
class GameTypes : public Engine::TypeRegistry
{
public:
    GameTypes();
};

/// What reads files that aren't JSON, pictures, shaders and the like, and the rules that the asset check applies.
void AddGameDecoders(Engine::Assets& assets);

} // namespace KV
