#pragma once

#include "engine/render/camera/NoiseProfile.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// How projectiles shake: gently at first, and each in its own way.
class ProjectileNoise
{
public:
    /// Draws what sets this one apart.
    static Vec3 CreateTimeOffsets();

    static Vec3 Sample(std::span<const NoiseChannel> channels, float elapsedTime, Vec3 timeOffsets);
};

} // namespace KV
