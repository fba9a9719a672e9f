#pragma once

#include "engine/inject/Builder.h"
#include "game/battle/GameplayRoster.h"

namespace KV
{

/// What the player sees and hears of one battle, and what people say to each other in it: all that a GameplayScreen
/// needs, and the arrows over the opponents.
void InstallBattleHud(Builder& battle, const GameplayRoster& roster);

} // namespace KV
