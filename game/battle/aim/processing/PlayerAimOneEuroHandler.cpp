/*
 * Sums the drags into a raw position and lets a filtered position chase it, returning how far the
 * filtered one moved. A faster drag raises the cutoff, so quick motion lags less and slow motion
 * is smoothed more.
 */
#include "game/battle/aim/processing/PlayerAimOneEuroHandler.h"

#include <cmath>

namespace KV
{

namespace
{

constexpr float MinimumValue = 0.0001f;

float AtLeast(float least, float value)
{
    return std::isfinite(value) ? std::max(value, least) : least;
}

float Alpha(float cutoff, float duration)
{
    return Clamp01(1 / (1 + 1 / (2 * std::numbers::pi_v<float> * cutoff * duration)));
}

} // namespace

Vec2 PlayerAimOneEuroHandler::Filter(const PlayerAimOneEuroConfig& config, Vec2 delta, float duration)
{
    duration = std::max(duration, MinimumValue);
    const Vec2 speed = delta / duration;
    if (!filterState)
    {
        // The first movement of a stroke passes whole: both positions start at delta, so there is
        // no lag to catch up.
        filterState = {delta, delta, speed};
        return delta;
    }
    FilterState& state = *filterState;
    state.FilteredDerivative +=
        (speed - state.FilteredDerivative) * Alpha(AtLeast(MinimumValue, config.DerivativeCutoff), duration);
    state.RawPosition += delta;
    const float cutoff =
        AtLeast(MinimumValue, config.MinCutoff) + AtLeast(0, config.Beta) * Length(state.FilteredDerivative);
    const Vec2 step = (state.RawPosition - state.FilteredPosition) * Alpha(cutoff, duration);
    state.FilteredPosition += step;
    return step;
}

} // namespace KV
