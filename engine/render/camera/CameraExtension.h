#pragma once

#include "engine/render/camera/CameraState.h"
#include "engine/scene/Component.h"

namespace Engine
{

class VirtualCamera;

/// Beside a VirtualCamera: has a say in each frame in which that one is shown.
class CameraExtension : public Component
{
public:
    /// Called after each stage. The next frame begins without these changes. `seconds` is 0 when the camera was just
    /// put in its place.
    virtual void Adjust(VirtualCamera& camera, CameraState& state, CameraStage stage, float seconds) = 0;

private:
    BOOST_DESCRIBE_CLASS(CameraExtension, (Component), (), (), ())
};

} // namespace Engine
