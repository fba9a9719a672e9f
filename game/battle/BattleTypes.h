#pragma once

#include "engine/data/TypeRegistry.h"
#include "game/common/UsingEngine.h"

namespace KV::Skarnhold
{

void RegisterBattleTypes(TypeRegistry& types);

} // namespace KV::Skarnhold
