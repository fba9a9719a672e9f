/*
 * Shows the picture it is given, and hides the image and asks for a new picture whenever there is
 * none.
 */
#include "game/hangar/studio/VehicleRenderBinder.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"

namespace KV
{

void VehicleRenderBinder::Mark(Marks<VehicleRenderBinder>& marks)
{
    marks.Needs<RawImage>();
}

/// The command is connected first, so that it can be asked for the first picture.
void VehicleRenderBinder::DeclareBindings()
{
    On(RequestRender);
    On(Render, [this](const std::shared_ptr<RenderTexture>& picture) { Show(picture); }, [this] { Show(nullptr); });
}

void VehicleRenderBinder::Show(const std::shared_ptr<RenderTexture>& picture)
{
    auto& image = *Get<RawImage>();
    image.Texture = picture;
    // Switched off without a texture, so that no blank area shows while the picture is being made.
    image.SetEnabled(picture != nullptr);
    if (!picture) RequestRender.Execute({Yaw, Size()});
}

int VehicleRenderBinder::Size() const
{
    if (Resolution > 0) return Resolution;
    const auto& image = *Get<RawImage>();
    const Vec2 size = image.Element().Size();
    auto* const canvas = Object().GetInParents<Canvas>(Inactive::Include);
    // The longer side in screen pixels, rounded up: 200 by 120 at a scale of 1.5 gives 300.
    // Without a canvas the scale is 1.
    return ToInt32(std::ceil(std::max(size.x, size.y) * (canvas ? canvas->Root().ScaleFactor() : 1)));
}

} // namespace KV
