/*
 * Declares the single entry point that registers the HUD's types.
 */
#pragma once

#include "engine/data/TypeRegistry.h"

namespace KV
{

void RegisterHudTypes(Engine::TypeRegistry& types);

} // namespace KV
