#pragma once

#include "engine/data/TypeRegistry.h"
#include "engine/inject/Builder.h"

namespace KV
{

void RegisterItemTypes(Engine::TypeRegistry& types);

/// Rewards as tiles, the panel with the player's currencies, and the coins that fly there.
void InstallItems(Engine::Builder& builder);

} // namespace KV
