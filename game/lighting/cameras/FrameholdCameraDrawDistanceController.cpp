/*
 * Registers a virtual camera with the culling system while enabled, so that its far distance
 * follows the game camera's.
 */
#include "game/lighting/cameras/FrameholdCameraDrawDistanceController.h"

#include "engine/scene/SceneObject.h"
#include "game/common/WireboxProvider.h"
#include "game/lighting/cameras/CameraCullingSystem.h"

namespace KV
{

void FrameholdCameraDrawDistanceController::OnCreated()
{
    culling = WireboxProvider::Resolve<CameraCullingSystem>();
    // Chosen on creation, so that enabling and disabling refer to the same camera.
    if (!virtualCamera) virtualCamera = Get<VirtualCamera>();
}

void FrameholdCameraDrawDistanceController::OnEnabled()
{
    if (culling && virtualCamera) culling->RegisterVirtualCamera(*virtualCamera);
}

void FrameholdCameraDrawDistanceController::OnDisabled()
{
    if (culling && virtualCamera) culling->UnregisterVirtualCamera(*virtualCamera);
}

} // namespace KV
