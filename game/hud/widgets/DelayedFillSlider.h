#pragma once

#include "engine/ui/Slider.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// A bar that shows what was just lost: a second, paler fill stays where the value was for a moment, then follows it.
///
///     "DelayedFillSlider": { "Value": "{Health}", "Max": "{MaxHealth}", "Fill": "Track/Fill",
///                            "DelayedFillRect": "Track/Trail" }
class DelayedFillSlider : public Slider
{
public:
    Ref<RectTransform> delayedFillRect;
    float delay = 0.2f;   // seconds
    float damping = 0.2f; // seconds in which it about arrives; 0: it jumps

    /// No trail for what has happened so far.
    void SynchronizeDelayedFill();

    void OnEnabled() override;
    void LateUpdate() override;

private:
    void Follow(float value);

    float delayed = 0, previous = 0; // shares of the bar
    float remaining = 0;             // of the delay
    float velocity = 0;

    BOOST_DESCRIBE_CLASS(DelayedFillSlider, (Slider), (delayedFillRect, delay, damping, SynchronizeDelayedFill), (), ())
};

} // namespace KV
