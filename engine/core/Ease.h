#pragma once

namespace Engine
{

class AnimationCurve;

/// How a motion divides its way over its time. Authored by name or number: both are fixed.
enum class Ease
{
    Linear,
    InSine,
    OutSine,
    InOutSine,
    InQuad,
    OutQuad,
    InOutQuad,
    InCubic,
    OutCubic,
    InOutCubic,
    InQuart,
    OutQuart,
    InOutQuart,
    InQuint,
    OutQuint,
    InOutQuint,
    InExpo,
    OutExpo,
    InOutExpo,
    InCirc,
    OutCirc,
    InOutCirc,
    InElastic,
    OutElastic,
    InOutElastic,
    InBack,
    OutBack,
    InOutBack,
    InBounce,
    OutBounce,
    InOutBounce,
    Custom
};

/// The share of the way at the share `t` of the time, 0 and 1 at its ends. Elastic and Back swing below 0 and above 1.
/// Custom follows the given curve, and a straight line without one.
float Evaluate(Ease ease, float t, const AnimationCurve* custom = nullptr);

} // namespace Engine
