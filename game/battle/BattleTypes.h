/*
 * Offers the call through which GameTypes learns the battle's types.
 */
#pragma once

#include "engine/data/TypeRegistry.h"
#include "game/common/UsingEngine.h"

namespace KV
{

void RegisterBattleTypes(TypeRegistry& types);

} // namespace KV
