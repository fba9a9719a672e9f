#pragma once

#include "engine/data/TypeRegistry.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// What documents and authored files can name of the game's core.
void RegisterCoreTypes(TypeRegistry& types);

} // namespace KV
