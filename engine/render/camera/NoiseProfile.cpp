/*
 * Makes repeatable noise by hashing whole numbers to fixed values and easing between neighbours.
 * Sample adds up the waves of the channels for each axis.
 */
#include "engine/render/camera/NoiseProfile.h"

#include <cmath>
#include <cstdint>

namespace Engine
{

namespace
{

/// A random number for each integer, from -1 to 1.
float ValueAt(std::int32_t place, std::uint32_t row)
{
    std::uint32_t bits = static_cast<std::uint32_t>(place) * 0x9E3779B1u ^ (row * 0x85EBCA77u + 0x27D4EB2Fu);
    bits = (bits ^ (bits >> 15)) * 0x2C1B3C6Du;
    bits = (bits ^ (bits >> 12)) * 0x297A2D39u;
    bits ^= bits >> 15;
    // The upper 24 bits give 0 to just under 2 before the 1 is taken off.
    return static_cast<float>(bits >> 8) * 0x1p-23f - 1;
}

float SmoothNoise(float time, std::uint32_t row)
{
    // The limit keeps both place and place + 1 within 32 bits.
    if (!std::isfinite(time) || std::abs(time) > 1e9f) return 0;
    const float start = std::floor(time), t = time - start;
    const auto place = static_cast<std::int32_t>(start);
    const float from = ValueAt(place, row), to = ValueAt(place + 1, row);
    // The curve is flat at both ends, so there is no kink at whole numbers; t = 0.5 gives exactly
    // half.
    return from + (to - from) * t * t * t * (t * (t * 6 - 15) + 10);
}

} // namespace

Vec3 NoiseProfile::Sample(std::span<const NoiseChannel> channels, float time, Vec3 offsets)
{
    Vec3 sum;
    std::uint32_t row = 0;
    for (const NoiseChannel& channel : channels)
    {
        const NoiseWave waves[] = {channel.X, channel.Y, channel.Z};
        // Each axis of each channel has its own row, so equal waves still differ.
        for (int axis = 0; axis < 3; axis++, row++)
            sum[axis] += waves[axis].Amplitude * SmoothNoise((time + offsets[axis]) * waves[axis].Frequency, row);
    }
    return sum;
}

} // namespace Engine
