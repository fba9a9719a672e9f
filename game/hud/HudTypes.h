#pragma once

#include "engine/data/TypeRegistry.h"

namespace KV::Skarnhold
{

void RegisterHudTypes(Engine::TypeRegistry& types);

} // namespace KV::Skarnhold
