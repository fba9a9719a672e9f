/*
 * Declares the one function that fills a caller's registry with combat types.
 */
#pragma once

#include "engine/data/TypeRegistry.h"
#include "game/common/UsingEngine.h"

namespace KV
{

void RegisterCombatTypes(TypeRegistry& types);

} // namespace KV
