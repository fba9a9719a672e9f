#pragma once

#include "engine/scene/Component.h"
#include "game/common/UsingEngine.h"

#include <memory>

namespace Engine
{
class RenderTexture;
}

namespace KV
{

/// Beside a camera that draws into a texture: the texture is clear from the first moment on, and takes memory on the
/// device only while this is enabled.
class CameraRenderTextureTarget : public Component
{
public:
    void OnEnabled() override;
    void OnDisabled() override;

    static void Mark(Marks<CameraRenderTextureTarget>& marks);

private:
    std::shared_ptr<RenderTexture> texture;

    BOOST_DESCRIBE_CLASS(CameraRenderTextureTarget, (Component), (), (), ())
};

} // namespace KV
