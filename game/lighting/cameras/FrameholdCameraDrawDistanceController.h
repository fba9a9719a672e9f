#pragma once

#include "engine/render/camera/VirtualCamera.h"
#include "game/common/UsingEngine.h"

namespace KV
{

class CameraCullingSystem;

/// Lets a virtual camera see as far as the game's camera.
class FrameholdCameraDrawDistanceController : public Component
{
public:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    CameraCullingSystem* culling = nullptr;
    Ref<VirtualCamera> virtualCamera; // none takes the one beside it

    BOOST_DESCRIBE_CLASS(FrameholdCameraDrawDistanceController, (Component), (), (), (virtualCamera))
};

} // namespace KV
