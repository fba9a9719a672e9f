/*
 * Each time the camera brain reports an update, moves the sign onto the line from the eye to a
 * point above its place, at a fixed distance, and turns it like the eye.
 */
#include "game/hud/battle/OverheadSign.h"

#include "engine/render/camera/Camera.h"
#include "engine/render/camera/CameraBrain.h"

namespace KV
{

namespace
{

constexpr float Nearness = 4; // metres from the eye

} // namespace

void OverheadSign::OnEnabled()
{
    cameraMoved = CameraBrain::Updated.Subscribe([this](CameraBrain& brain) { Hang(brain.Output().GetTransform()); });
}

void OverheadSign::Hang(const Transform& eye)
{
    if (!over) return;
    const Vec3 way = over->Position() + Axis::Up * height - eye.Position();
    GetTransform().SetPose(eye.Position() + NormalizeOrZero(way) * Nearness, eye.Rotation());
}

} // namespace KV
