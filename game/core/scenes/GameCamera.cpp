/*
 * Switches the camera and its brain on or off as a pair, and marks both components as needed.
 */
#include "game/core/scenes/GameCamera.h"

#include "engine/data/TypeOf.h"
#include "engine/render/camera/Camera.h"

namespace KV
{

void GameCamera::SetActive(bool value)
{
    Camera().SetEnabled(value);
    Brain().SetEnabled(value);
}

void GameCamera::Mark(Marks<GameCamera>& marks)
{
    marks.Needs<Engine::Camera>();
    marks.Needs<CameraBrain>();
}

} // namespace KV
