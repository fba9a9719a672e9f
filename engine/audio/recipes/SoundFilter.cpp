/*
 * Splits a signal into lows and highs sample by sample; setting the frequency changes only the
 * coefficients, so the state in first and second runs on through a sweep.
 */
#include "engine/audio/recipes/SoundFilter.h"

#include "engine/audio/SoundEvent.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Engine
{

namespace
{
constexpr float Damping = std::numbers::sqrt2_v<float>; // flat up to the frequency, without a hump
}

void SoundFilter::SetFrequency(float hertz)
{
    // The tangent below has a pole at half the sample rate, so the frequency stops short of it.
    const float limited = std::clamp(hertz, 5.f, 0.45f * SoundClip::SampleRate);
    g = std::tan(std::numbers::pi_v<float> * limited / SoundClip::SampleRate);
    scale = 1 / (1 + g * (g + Damping));
}

SoundFilter::Bands SoundFilter::Split(float sample)
{
    const float high = (sample - (g + Damping) * first - second) * scale;
    const float band = g * high + first;
    const float low = g * band + second;
    first = g * high + band;
    second = g * band + low;
    return {low, high};
}

} // namespace Engine
