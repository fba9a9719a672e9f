/*
 * Sizes and places an element so that it fills its parent less a margin at each edge. Margins adds
 * up, in pixels, what the device reports and what each provider beside it asks for, and
 * ArrangeSelf drives one axis at a time with the result.
 */
#include "engine/ui/layout/SafeArea.h"

#include "engine/host/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"

namespace Engine
{

float SafeArea::ToPixels(float units) const
{
    Canvas* canvas = Object().GetInParents<Canvas>();
    return canvas ? units * canvas->ScaleFactor() : units;
}

Insets SafeArea::Margins()
{
    const Device::Margins& covered = Application::Current().Device().SafeMargins;
    Insets all{covered.Left, covered.Top, covered.Right, covered.Bottom};
    for (UiComponent* part : Element().Parts())
        if (IMarginsProvider* provider = part->As<IMarginsProvider>())
        {
            const Insets more = provider->MarginsFor(*this);
            all = {all.Left + more.Left, all.Top + more.Top, all.Right + more.Right, all.Bottom + more.Bottom};
        }
    // Pixels per canvas unit: 60 pixels at a scale of 2 become 30 units.
    const float scale = ToPixels(1);
    return {all.Left / scale, all.Top / scale, all.Right / scale, all.Bottom / scale};
}

void SafeArea::ArrangeSelf(LayoutAxis axis)
{
    const RectTransform* parent = Element().ParentRect();
    if (!parent) return;
    const Insets margins = Margins();
    Element().DriveSize(axis, parent->Size()[static_cast<int>(axis)] - margins.Along(axis));
    Element().DrivePlace(axis, axis == LayoutAxis::Width ? margins.Left : margins.Top);
}

} // namespace Engine
