#pragma once

#include "engine/inject/Builder.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// What the player sees and hears of one battle, and what people say to each other in it: all that a GameplayScreen
/// needs.
void InstallBattleHud(Builder& battle);

} // namespace KV
