#pragma once

#include "engine/core/Vector.h"
#include "engine/data/Asset.h"

#include <span>
#include <vector>

namespace Engine
{

/// How often a second a value swings, and how far.
struct NoiseWave
{
    float Frequency = 0, Amplitude = 0;

    bool operator==(const NoiseWave&) const = default;
    BOOST_DESCRIBE_CLASS(NoiseWave, (), (Frequency, Amplitude), (), ())
};

struct NoiseChannel
{
    NoiseWave X, Y, Z;

    bool operator==(const NoiseChannel&) const = default;
    BOOST_DESCRIBE_CLASS(NoiseChannel, (), (X, Y, Z), (), ())
};

/// Smooth shaking for cameras and projectiles. All channels of a list add up.
class NoiseProfile : public Asset
{
public:
    using Asset::Asset;

    std::vector<NoiseChannel> PositionNoise;    // in units
    std::vector<NoiseChannel> OrientationNoise; // in degrees

    /// The same at the same time. `offsets` are seconds for each axis, so that several things shake differently.
    static Vec3 Sample(std::span<const NoiseChannel> channels, float time, Vec3 offsets = {});

private:
    BOOST_DESCRIBE_CLASS(NoiseProfile, (Asset), (PositionNoise, OrientationNoise), (), ())
};

} // namespace Engine
