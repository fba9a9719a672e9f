#pragma once

#include "engine/scene/ScopeComponent.h"
#include "engine/ui/UIFrame.h"
#include "game/core/GameCamera.h"

namespace KV::Skarnhold
{

/// The container of the whole game, in its first scene: here all subjects come together.
class GameScope : public ScopeComponent
{
public:
    void Configure(Builder& builder) override;

private:
    Ref<UIFrame> uiFrame;
    Ref<GameCamera> gameCamera;

    BOOST_DESCRIBE_CLASS(GameScope, (ScopeComponent), (), (), (uiFrame, gameCamera))
};

} // namespace KV::Skarnhold
