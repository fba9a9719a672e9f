#pragma once

#include "engine/inject/Builder.h"

namespace KV
{

/// What the player sees of a battle, after InstallBattle and InstallEmoji.
void InstallBattleHud(Engine::Builder& battle);

} // namespace KV
