/*
 * Declares the one call that enters the level types in a registry.
 */
#pragma once

#include "engine/data/TypeRegistry.h"

namespace KV
{

void RegisterLevelTypes(Engine::TypeRegistry& types);

} // namespace KV
