#pragma once

#include "engine/render/camera/CameraBrain.h"
#include "engine/scene/SceneObject.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// The camera through which the player sees the world, and the brain beside it that moves it.
class GameCamera : public Component
{
public:
    CameraBrain& Brain() const { return *Get<CameraBrain>(); }

    Engine::Camera& Camera() const { return Brain().Output(); }

    /// Both together.
    void SetActive(bool value);

    /// The present view is there at once, without a blend.
    void CutToActiveCamera() { Brain().Cut(); }

    static void Mark(Marks<GameCamera>& marks);

private:
    BOOST_DESCRIBE_CLASS(GameCamera, (Component), (), (), ())
};

} // namespace KV
