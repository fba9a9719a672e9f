/*
 * Builds keyed curves and reads them by cubic Hermite interpolation between the two keys around a
 * time.
 */
#include "engine/core/AnimationCurve.h"

#include <algorithm>

namespace Engine
{

AnimationCurve AnimationCurve::Constant(float value)
{
    return AnimationCurve({{0, value}});
}

AnimationCurve AnimationCurve::Straight(const std::vector<Vec2>& points)
{
    AnimationCurve curve;
    for (const Vec2 point : points)
    {
        CurveKey key{point.x, point.y};
        if (!curve.Keys.empty())
        {
            CurveKey& last = curve.Keys.back();
            const float time = key.Time - last.Time;
            // Equal slopes at both ends make the cubic a straight line: from (0, 0) to (2, 4) both
            // are 2. Points that share a time get 0 instead of a division by zero.
            last.OutTangent = key.InTangent = time > 0 ? (key.Value - last.Value) / time : 0;
        }
        curve.Keys.push_back(key);
    }
    return curve;
}

float AnimationCurve::Evaluate(float time) const
{
    if (Keys.empty()) return 0;
    // Finds the first key after the time. Of keys with equal times the last becomes left, so span
    // is never zero.
    const auto next = std::ranges::upper_bound(Keys, time, {}, &CurveKey::Time);
    if (next == Keys.begin()) return next->Value;
    const CurveKey& left = next[-1];
    if (next == Keys.end() || std::isinf(left.OutTangent) || std::isinf(next->InTangent)) return left.Value;

    const float span = next->Time - left.Time, t = (time - left.Time) / span, rest = 1 - t;
    return left.Value * (1 + 2 * t) * rest * rest + left.OutTangent * span * t * rest * rest +
           next->Value * (3 - 2 * t) * t * t - next->InTangent * span * rest * t * t;
}

} // namespace Engine
