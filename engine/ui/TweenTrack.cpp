/*
 * Reads and writes opacity and colour for their tracks; without a target or the needed component,
 * reading gives full opacity or white.
 */
#include "engine/ui/TweenTrack.h"

#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Graphic.h"

namespace Engine
{

float AlphaTrack::GetValue() const
{
    const CanvasGroup* group = Target ? Target->Get<CanvasGroup>() : nullptr;
    return group ? group->Alpha : 1;
}

void AlphaTrack::SetValue(const float& value)
{
    // Writing adds a missing group, which reading doesn't.
    if (Target) Target->Object().GetOrAdd<CanvasGroup>().Alpha = value;
}

Color ColorTrack::GetValue() const
{
    const Graphic* graphic = Target ? Target->Get<Graphic>() : nullptr;
    return graphic ? graphic->Color : Color{1, 1, 1, 1};
}

void ColorTrack::SetValue(const Color& value)
{
    if (Graphic* graphic = Target ? Target->Get<Graphic>() : nullptr) graphic->Color = value;
}

} // namespace Engine
