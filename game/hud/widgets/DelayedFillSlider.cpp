/*
 * Compares the slider's value with that of the frame before and moves the second fill accordingly.
 * A drop starts a wait, after which the fill closes in on the value; a rise ends the trail at
 * once.
 */
#include "game/hud/widgets/DelayedFillSlider.h"

#include "engine/core/Clock.h"

namespace KV
{

void DelayedFillSlider::OnEnabled()
{
    Slider::OnEnabled();
    SynchronizeDelayedFill();
}

void DelayedFillSlider::SynchronizeDelayedFill()
{
    delayed = previous = NormalizedValue();
    remaining = velocity = 0;
    if (delayedFillRect) SetFill(*delayedFillRect, delayed);
}

void DelayedFillSlider::LateUpdate()
{
    Slider::LateUpdate();
    const float value = NormalizedValue();
    // Each further drop starts the wait anew, so a quick series of losses leaves one long trail.
    if (value < previous) remaining = delay;
    if (value > previous || value >= delayed) return SynchronizeDelayedFill();
    previous = value;
    Follow(value);
    if (delayedFillRect) SetFill(*delayedFillRect, delayed);
}

void DelayedFillSlider::Follow(float value)
{
    const float dt = static_cast<float>(Clock::Current().UnscaledDelta());
    remaining = std::max(remaining - dt, 0.f);
    if (remaining > 0) return;
    if (damping > 0) delayed = SmoothDamp(delayed, value, velocity, damping, dt);
    // Damping only comes near the value; once close enough, or without damping, the fill lands on
    // it exactly.
    if (damping > 0 && !Approximately(delayed, value)) return;
    delayed = value;
    velocity = 0;
}

} // namespace KV
