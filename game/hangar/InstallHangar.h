#pragma once

#include "engine/data/TypeRegistry.h"
#include "engine/inject/Builder.h"
#include "game/common/UsingEngine.h"

namespace KV
{

void RegisterHangarTypes(TypeRegistry& types);

/// Where the player looks at his vehicles and projectiles and improves them.
void InstallHangar(Builder& builder);

} // namespace KV
