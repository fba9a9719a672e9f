#pragma once

#include "engine/inject/Builder.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// What the player buys for money.
void InstallShop(Builder& builder);

} // namespace KV
