#pragma once

#include "engine/render/RenderFeature.h"
#include "game/battle/IGameplaySubSystem.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// What a turn has changed in the level shows in the shadows that are drawn only once.
class GameplayShadowCacheSystem : public IGameplaySubSystem
{
public:
    void OnGameplayTurnCompleted() override { CachedSunShadow::RenderAgain(); }
};

} // namespace KV
