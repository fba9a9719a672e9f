#pragma once

#include "engine/inject/Builder.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// The configurations that all levels share.
void InstallCombatConfigs(Builder& root);

/// What a level needs so that entities can harm each other.
void InstallCombat(Builder& level);

} // namespace KV
