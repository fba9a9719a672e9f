#pragma once

#include "engine/data/TypeRegistry.h"

namespace KV
{

/// Everything that documents and authored files can name, of all subjects. The game, the tools and the tests call this.
void RegisterGameTypes(Engine::TypeRegistry& types);

} // namespace KV
