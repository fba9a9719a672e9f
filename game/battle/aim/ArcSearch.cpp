/*
 * Computes flight arcs whose gravity depends on the launch pitch, and searches for pitches by
 * trying them. The metrics give apex, height at a distance, or range for one pitch; FindMaximum
 * looks for the pitch where such a metric peaks, FindRoot for one that meets the target's height.
 * Pitches are in degrees, and an impossible arc yields NoValue.
 */
#include "game/battle/aim/ArcSearch.h"

#include "engine/core/Math.h"

#include <cmath>

namespace KV
{

namespace
{

// Minus infinity is greater than nothing, so an impossible pitch can't win in FindMaximum.
constexpr float NoValue = -std::numeric_limits<float>::infinity();
constexpr float VerticalPitch = 90;
// Just short of vertical, where an arc has no forward run to divide by.
constexpr float NumericalPitchLimit = 89.99f;
constexpr float GoldenSection = 0.618034f;

/// Sine of twice the angle, from the nearer end, where it stays exact.
float SineOfDouble(float pitch, float maximumRangePitch)
{
    if (pitch < -45) return -std::sin(ToRadians(2 * (pitch + VerticalPitch)));
    if (pitch > maximumRangePitch) return std::sin(ToRadians(2 * (VerticalPitch - pitch)));
    return std::sin(ToRadians(2 * pitch));
}

} // namespace

// Bends gravity so that range on level ground rises evenly from pitch 0 to `maximumRangePitch`,
// then falls evenly to 90. With a maximum at 45, pitch 22.5 gives sin 45° / 0.5, about 1.41 times
// gravity, and so half the greatest range. `maximumRangePitch` has to lie between 0 and 90, both
// excluded.
float ArcSearch::GetEffectiveGravity(float maximumRangePitch, float pitch, float gravity)
{
    // Here and at 90 the quotient below would be 0 / 0, so its limit is used: for a maximum at 45,
    // about 1.57 times gravity.
    if (pitch == 0) return 2 * gravity * ToRadians(maximumRangePitch);
    if (pitch == VerticalPitch) return 2 * gravity * ToRadians(VerticalPitch - maximumRangePitch);
    if (pitch == -VerticalPitch) return 0;
    const float range = pitch <= maximumRangePitch ? pitch / maximumRangePitch
                                                   : (VerticalPitch - pitch) / (VerticalPitch - maximumRangePitch);
    const float quotient = SineOfDouble(pitch, maximumRangePitch) / range;
    return gravity * (quotient < 0 ? 0 : quotient);
}

float ArcSearch::GetApexHeight(float pitch) const
{
    const float rise = std::sin(ToRadians(pitch)) * launchSpeed;
    if (rise <= 0) return 0;
    const float fall = EffectiveGravity(pitch);
    if (fall <= MinMagnitude) return std::numeric_limits<float>::infinity();
    const float apex = rise * rise / (2 * fall);
    return std::isfinite(apex) ? apex : NoValue;
}

float ArcSearch::GetHeightAtDistance(float pitch) const
{
    const float run = std::cos(ToRadians(pitch)) * launchSpeed;
    if (run <= MinMagnitude) return NoValue;
    const float time = distance / run;
    const float y = std::sin(ToRadians(pitch)) * launchSpeed * time - 0.5f * EffectiveGravity(pitch) * time * time;
    return std::isfinite(y) ? y : NoValue;
}

float ArcSearch::GetTargetPlaneRange(float pitch) const
{
    const std::optional<Crossing> crossing = GetDescendingIntersection(pitch);
    return crossing ? crossing->Range : NoValue;
}

std::optional<ArcSearch::Crossing> ArcSearch::GetDescendingIntersection(float pitch) const
{
    const float rise = std::sin(ToRadians(pitch)) * launchSpeed;
    const float fall = EffectiveGravity(pitch);
    float time = 0;
    // Without gravity the path is a straight line. A level one keeps time 0, which is refused
    // below.
    if (fall <= MinMagnitude)
        time = std::abs(rise) > MinMagnitude ? height / rise : 0;
    else
    {
        // Negative when the apex stays below the target. A tiny negative counts as just touching
        // it.
        const float discriminant = rise * rise - 2 * fall * height;
        if (discriminant < -MinMagnitude || !std::isfinite(discriminant)) return {};
        const float root = std::sqrt(std::max(discriminant, 0.f));
        // Both forms give the later crossing. The first avoids subtracting nearly equal numbers on
        // a downward launch: rise -10, fall 10 and height -15 give root 20 and 30 / 30 = 1 second.
        time = rise < 0 ? -2 * height / (root - rise) : (rise + root) / fall;
    }
    const float range = std::cos(ToRadians(pitch)) * launchSpeed * time;
    if (!std::isfinite(time) || !std::isfinite(range) || time <= MinMagnitude || range < 0) return {};
    return Crossing{range, time};
}

ArcSearch::Peak ArcSearch::FindMaximum(float (ArcSearch::*metric)(float) const, float preferredPitch) const
{
    Peak best;
    const auto measure = [&](float pitch) { return (this->*metric)(pitch); };
    const auto consider = [&](float pitch) {
        const float value = measure(pitch);
        if (value > best.Value) best = {pitch, value};
    };
    // A coarse scan first, since a metric may have several peaks: 90 samples mean 91 pitches,
    // about 2 degrees apart. The refinement then stays within one step of the best.
    const float step = 2 * NumericalPitchLimit / static_cast<float>(config.OptimizationSamples);
    for (int i = 0; i <= config.OptimizationSamples; i++)
        consider(-NumericalPitchLimit + static_cast<float>(i) * step);
    consider(config.MaximumRangePitch);
    if (std::isfinite(preferredPitch)) consider(preferredPitch);

    float least = std::max(best.Pitch - step, -NumericalPitchLimit);
    float most = std::min(best.Pitch + step, NumericalPitchLimit);
    float left = most - GoldenSection * (most - least), right = least + GoldenSection * (most - least);
    float atLeft = measure(left), atRight = measure(right);
    // Golden-section search: each round keeps about 0.618 of the interval and reuses one of the
    // two values, so it measures only once. 20 rounds shrink the interval to less than a
    // ten-thousandth.
    for (int i = 0; i < config.OptimizationIterations; i++)
        if (atLeft > atRight)
        {
            most = right, right = left, atRight = atLeft;
            left = most - GoldenSection * (most - least);
            atLeft = measure(left);
        }
        else
        {
            least = left, left = right, atLeft = atRight;
            right = least + GoldenSection * (most - least);
            atRight = measure(right);
        }
    // Replaces the best only by something higher, so refining can't make the result worse.
    for (const float pitch : {left, right, (least + most) / 2})
        consider(pitch);
    return best;
}

std::optional<float> ArcSearch::FindRoot(float least, float most, bool isRising) const
{
    for (int i = 0; i < config.RootIterations; i++)
    {
        const float middle = (least + most) / 2;
        // An unreachable distance gives minus infinity and counts as below the target.
        const bool isAbove = GetHeightAtDistance(middle) - height > 0;
        (isAbove == isRising ? most : least) = middle;
    }
    const float pitch = (least + most) / 2;
    const float reached = GetHeightAtDistance(pitch);
    // Halving always ends somewhere, even when the interval holds no solution, so the height
    // reached has to be checked.
    const bool isRoot = std::isfinite(reached) && std::abs(reached - height) <= config.SolutionDistanceTolerance;
    return isRoot ? std::optional(pitch) : std::nullopt;
}

} // namespace KV
