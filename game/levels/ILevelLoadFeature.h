#pragma once

#include "engine/async/Task.h"
#include "engine/scene/Scene.h"
#include "game/core/startup/EntryPointLoadRunner.h"

namespace KV
{

/// Prepares something for every level, behind the load screen, when its scene stands. Registered in the root scope.
class ILevelLoadFeature
{
public:
    virtual ~ILevelLoadFeature() = default;
    virtual Task<> LoadAsync(Scene levelScene, Progress progress) = 0;
};

} // namespace KV
