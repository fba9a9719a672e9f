/*
 * Samples noise channels at randomly shifted times and fades the result in after the start.
 */
#include "game/combat/projectiles/flight/ProjectileNoise.h"

#include "engine/core/Math.h"
#include "engine/core/Random.h"

namespace KV
{

Vec3 ProjectileNoise::CreateTimeOffsets()
{
    Vec3 offsets;
    for (int axis = 0; axis < 3; axis++)
        offsets[axis] = static_cast<float>(Random::Current().Double() * 2000 - 1000);
    return offsets;
}

Vec3 ProjectileNoise::Sample(std::span<const NoiseChannel> channels, float elapsedTime, Vec3 timeOffsets)
{
    // Smoothstep over the first 0.3 seconds: nothing at 0, half at 0.15, full from 0.3 on.
    const float begun = Clamp01(elapsedTime / 0.3f);
    return NoiseProfile::Sample(channels, elapsedTime, timeOffsets) * (begun * begun * (3 - 2 * begun));
}

} // namespace KV
