#pragma once

#include "engine/input/InputActions.h"
#include "engine/scene/ScopeComponent.h"
#include "engine/ui/UIFrame.h"
#include "game/core/scenes/GameCamera.h"

namespace KV
{

/// The container of the whole game, in its first scene: here all subjects come together.
class GameScope : public ScopeComponent
{
public:
    void Configure(Builder& builder) override;

    static void Mark(Marks<GameScope>& marks);

private:
    Ref<UIFrame> uiFrame;
    Ref<GameCamera> gameCamera;
    std::shared_ptr<InputActions> inputActions; // what fingers and keys do in battles

    BOOST_DESCRIBE_CLASS(GameScope, (ScopeComponent), (), (), (uiFrame, gameCamera, inputActions))
};

} // namespace KV
