/*
 * Moves an opacity towards IsShown over time, multiplies it into the canvas walk and switches
 * Content off once it reaches zero.
 */
#include "game/hud/widgets/FadingContent.h"

#include "engine/core/Clock.h"

namespace KV
{

void FadingContent::OnEnabled()
{
    UiComponent::OnEnabled();
    // Starts at the end state, so enabling never plays a fade.
    alpha = IsShown ? 1.f : 0.f;
    LateUpdate();
}

void FadingContent::LateUpdate()
{
    const float passed = static_cast<float>(Clock::Current().UnscaledDelta());
    alpha = Clamp01(IsShown ? alpha + passed / FadeIn : alpha - passed / FadeOut);
    if (Content) Content->SetActive(IsShown || alpha > 0);
}

void FadingContent::Visit(CanvasWalk& walk)
{
    walk.Now.Alpha *= alpha;
    // Closes as soon as IsShown falls, while the fade is still to be seen.
    walk.Now.IsOpen &= IsShown;
}

} // namespace KV
