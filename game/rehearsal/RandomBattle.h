#pragma once

#include "engine/core/Random.h"
#include "game/rehearsal/BattleScript.h"

namespace KV
{

/// Draws a battle in which anything may happen at any moment. Whatever it is, the battle comes to an end.
BattleScript DrawBattle(Random& random);

} // namespace KV
