#pragma once

#include "engine/data/TypeRegistry.h"
#include "engine/inject/Builder.h"
#include "game/common/UsingEngine.h"

namespace KV
{

void RegisterMetaTypes(TypeRegistry& types);

/// What the player owns and becomes.
void InstallMeta(Builder& builder);

/// What one sees of chests.
void InstallChestWindows(Builder& builder);

/// The player's panel over all windows.
void InstallPlayerInfoPanel(Builder& builder);

} // namespace KV
