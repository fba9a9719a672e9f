#pragma once

#include "engine/inject/Builder.h"
#include "game/common/UsingEngine.h"

namespace KV::Skarnhold
{

/// What a level needs so that entities can harm each other.
void InstallCombat(Builder& level);

} // namespace KV::Skarnhold
