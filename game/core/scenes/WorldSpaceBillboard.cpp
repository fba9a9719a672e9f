/*
 * Finds the game's camera once, on creation, and then turns and scales the object towards it in
 * each LateUpdate(). If no camera was found then, the object stays as it is.
 */
#include "game/core/scenes/WorldSpaceBillboard.h"

#include "engine/render/camera/Camera.h"
#include "engine/scene/Transform.h"
#include "game/common/WireboxProvider.h"
#include "game/core/scenes/GameCamera.h"

namespace KV
{

void WorldSpaceBillboard::OnCreated()
{
    initialLocalScale = GetTransform().LocalScale();
    if (const GameCamera* camera = WireboxProvider::Resolve<GameCamera>())
        cameraTransform = camera->Camera().GetTransform();
}

void WorldSpaceBillboard::LateUpdate()
{
    if (!cameraTransform) return;
    const Vec3 toCamera = cameraTransform->Position() - GetTransform().Position();
    const float distance = Length(toCamera);
    // At the camera's own position there is no direction to look in.
    if (distance == 0) return;
    GetTransform().SetRotation(LookRotation(ReverseForwardAxis ? -toCamera : toCamera));
    // Scaled from the initial size, so nothing adds up over the frames: at distance 25 with a
    // reference of 10 it is 2.5 times as large.
    if (KeepConstantScreenSize) GetTransform().SetLocalScale(initialLocalScale * (distance / ReferenceDistance));
}

} // namespace KV
