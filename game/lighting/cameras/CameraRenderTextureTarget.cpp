/*
 * Prepares the texture a camera draws into when the component is enabled, and releases it when
 * disabled.
 */
#include "game/lighting/cameras/CameraRenderTextureTarget.h"

#include "engine/data/Marks.h"
#include "engine/render/RenderTexture.h"
#include "engine/render/camera/Camera.h"
#include "engine/scene/SceneObject.h"

namespace KV
{

void CameraRenderTextureTarget::Mark(Marks<CameraRenderTextureTarget>& marks)
{
    marks.Needs<Camera>();
}

void CameraRenderTextureTarget::OnEnabled()
{
    texture = Get<Camera>()->Target;
    if (!texture) return;
    const TextureFormat format = texture->Format();
    // All three uses are needed at once; the format is settled before the clear below.
    if (!Supports(format, TextureUse::Render) || !Supports(format, TextureUse::Blend) ||
        !Supports(format, TextureUse::Sample))
        texture->SetFormat(TextureFormat::Rgba8);
    texture->Clear({0, 0, 0, 0});
}

void CameraRenderTextureTarget::OnDisabled()
{
    // Releases the texture remembered on enabling, even if the camera has another target by now.
    if (const std::shared_ptr<RenderTexture> released = std::exchange(texture, nullptr)) released->Release();
}

} // namespace KV
