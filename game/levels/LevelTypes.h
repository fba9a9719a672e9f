#pragma once

#include "engine/data/TypeRegistry.h"

namespace KV::Skarnhold
{

void RegisterLevelTypes(Engine::TypeRegistry& types);

} // namespace KV::Skarnhold
