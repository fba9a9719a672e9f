/*
 * Picks the camera to show from the application's list in one pass. As the newest comes last, >=
 * lets it win among equals.
 */
#include "engine/render/camera/VirtualCameras.h"

#include "engine/host/Application.h"
#include "engine/render/camera/VirtualCamera.h"

namespace Engine
{

VirtualCameras& VirtualCameras::Current()
{
    return Application::Current().Shared<VirtualCameras>();
}

VirtualCamera* VirtualCameras::First() const
{
    VirtualCamera* first = nullptr;
    for (VirtualCamera* camera : cameras)
        if (!first || camera->Priority >= first->Priority) first = camera;
    return first;
}

} // namespace Engine
