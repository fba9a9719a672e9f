/*
 * Shows the value's share on the fill element in every LateUpdate, and once on enabling so that it
 * doesn't wait for the first.
 */
#include "engine/ui/Slider.h"

#include "engine/scene/SceneObject.h"

namespace Engine
{

void Slider::OnEnabled()
{
    UiComponent::OnEnabled();
    LateUpdate();
}

void Slider::LateUpdate()
{
    if (Fill) SetFill(*Fill, NormalizedValue());
}

void Slider::SetFill(RectTransform& element, float share) const
{
    Image* image = element.Get<Image>();
    if (image && image->Sprite)
    {
        image->FillFrom = Direction;
        image->Fill = share;
        // The image does the cutting, so anchors narrowed earlier must not cut it again.
        element.SetAnchors({0, 0}, {1, 1});
        return;
    }
    const Rect part = FilledPart({{0, 0}, {1, 1}}, Direction, share);
    element.SetAnchors(part.Min, part.Max);
}

} // namespace Engine
