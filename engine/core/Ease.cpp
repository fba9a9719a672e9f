/*
 * Maps progress from 0 to 1 onto an eased value. Evaluate splits an Ease into its family and form,
 * and builds the Out and InOut forms from the family's In curve, or hands over to a custom curve.
 */
#include "engine/core/Ease.h"

#include "engine/core/AnimationCurve.h"
#include "engine/core/Math.h"

#include <cmath>
#include <numbers>

namespace Engine
{

namespace
{

constexpr float Pi = std::numbers::pi_v<float>;

float OutBounce(float t)
{
    // Four parabolas of one steepness, with low points at 0, 0.75, 0.9375 and 0.984375. They meet
    // at 1, as 7.5625 is 2.75 squared.
    constexpr float height = 7.5625f, length = 2.75f;
    if (t < 1 / length) return height * t * t;
    if (t < 2 / length) return height * (t - 1.5f / length) * (t - 1.5f / length) + 0.75f;
    if (t < 2.5f / length) return height * (t - 2.25f / length) * (t - 2.25f / length) + 0.9375f;
    return height * (t - 2.625f / length) * (t - 2.625f / length) + 0.984375f;
}

float InElastic(float t, float period)
{
    // The swing doubles with each 0.1 of t. The shift by a quarter period makes the sine -1 at t =
    // 1, so the curve ends at 1.
    return -std::exp2(10 * (t - 1)) * std::sin((t - 1 - period / 4) * 2 * Pi / period);
}

float InBack(float t, float overshoot)
{
    return t * t * ((overshoot + 1) * t - overshoot);
}

/// The first half of each family; the other two forms mirror it. `both` says that it is one half of InOut, which swings
/// a little differently.
float EaseIn(Ease in, float t, bool both)
{
    switch (in)
    {
    case Ease::InSine:
        return 1 - std::cos(t * Pi / 2);
    case Ease::InQuad:
        return t * t;
    case Ease::InCubic:
        return t * t * t;
    case Ease::InQuart:
        return t * t * t * t;
    case Ease::InQuint:
        return t * t * t * t * t;
    case Ease::InExpo:
        return std::exp2(10 * (t - 1));
    case Ease::InCirc:
        return 1 - std::sqrt(1 - t * t);
    case Ease::InElastic:
        return InElastic(t, both ? 0.45f : 0.3f);
    case Ease::InBack:
        return InBack(t, both ? 1.70158f * 1.525f : 1.70158f);
    case Ease::InBounce:
        return 1 - OutBounce(1 - t);
    default:
        return t;
    }
}

} // namespace

float Evaluate(Ease ease, float t, const AnimationCurve* custom)
{
    t = Clamp01(t);
    if (ease == Ease::Custom && custom) return custom->Evaluate(t);
    // The ends are returned exactly, as some formulas miss them: InExpo would give about 0.001 at
    // 0. Custom without a curve is linear.
    if (ease <= Ease::Linear || ease >= Ease::Custom || t == 0 || t == 1) return t;

    // Needs the enum to list each family as In, Out, InOut from 1 on: 5 gives index 4, form 1 and
    // In value 4.
    const int index = static_cast<int>(ease) - 1, form = index % 3;
    const Ease in = static_cast<Ease>(index - form + 1);
    if (form == 0) return EaseIn(in, t, false);
    if (form == 1) return 1 - EaseIn(in, 1 - t, false);
    // Two half-size copies, the second turned around: InOutQuad gives 0.125 at 0.25 and 0.875 at
    // 0.75.
    return t < 0.5f ? EaseIn(in, 2 * t, true) / 2 : 1 - EaseIn(in, 2 - 2 * t, true) / 2;
}

} // namespace Engine
