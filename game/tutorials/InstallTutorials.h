#pragma once

#include "engine/data/TypeRegistry.h"
#include "engine/inject/Builder.h"
#include "game/common/UsingEngine.h"

namespace KV
{

void RegisterTutorialTypes(TypeRegistry& types);

void InstallTutorials(Builder& root);

/// For campaign levels and their battles. Nobody else teaches.
void InstallMenuTutorials(Builder& level);
void InstallBattleTutorials(Builder& battle);

} // namespace KV
