#pragma once

#include "engine/data/TypeRegistry.h"
#include "game/common/UsingEngine.h"

namespace KV
{

void RegisterHangarTypes(TypeRegistry& types);

} // namespace KV
