#pragma once

#include "engine/inject/Builder.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Those of ContactBehaviorConfigs.h.
void InstallContactBehaviors(Builder& level);

} // namespace KV
