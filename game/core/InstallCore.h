#pragma once

#include "engine/inject/Builder.h"

namespace KV
{

/// The services through which every screen pays, earns, unlocks and grants.
void InstallEconomy(Engine::Builder& builder);

/// These, the player's progress, and what all other subjects stand on.
void InstallCore(Engine::Builder& builder);

} // namespace KV
