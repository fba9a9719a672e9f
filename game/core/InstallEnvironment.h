#pragma once

#include "engine/inject/Builder.h"

namespace KV
{

/// What stands between the game and the world around it: the device and its player, the publisher's documents, the
/// time, languages, sound and settings.
void InstallEnvironment(Engine::Builder& builder);

} // namespace KV
