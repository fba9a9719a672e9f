#pragma once

#include "engine/data/TypeRegistry.h"
#include "engine/inject/Builder.h"
#include "game/common/UsingEngine.h"

namespace KV
{

void RegisterPvpTypes(TypeRegistry& types);

/// Duels against other players' vehicles, and the leagues to which they lead.
void InstallPvp(Builder& builder);

/// The part of them that needs no scene and no screen.
void InstallPvpProgress(Builder& builder);

} // namespace KV
