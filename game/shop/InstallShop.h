#pragma once

#include "engine/data/TypeRegistry.h"
#include "engine/inject/Builder.h"
#include "game/common/UsingEngine.h"

namespace KV
{

void RegisterShopTypes(TypeRegistry& types);

/// What the player buys, for money and diamonds, and what he gets for coming back.
void InstallShop(Builder& builder);

/// How he does it.
void InstallShopScreens(Builder& builder);

} // namespace KV
