/*
 * Offers one call that enters the widget types in a registry.
 */
#pragma once

#include "engine/data/TypeRegistry.h"

namespace KV
{

void RegisterWidgetTypes(Engine::TypeRegistry& types);

} // namespace KV
