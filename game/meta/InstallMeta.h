#pragma once

#include "engine/data/TypeRegistry.h"
#include "engine/inject/Builder.h"
#include "game/common/UsingEngine.h"

namespace KV
{

void RegisterMetaTypes(TypeRegistry& types);

/// What the player owns and becomes.
void InstallMeta(Builder& builder);

} // namespace KV
