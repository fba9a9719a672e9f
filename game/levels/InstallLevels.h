#pragma once

#include "engine/inject/Builder.h"

namespace KV
{

/// Which level comes next, and how it gets on the screen.
void InstallLevels(Engine::Builder& builder);

} // namespace KV
