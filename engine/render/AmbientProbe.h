#pragma once

#include "engine/core/Math.h"

#include <array>
#include <span>

namespace Engine
{

/// Soft light from all around: for each direction that a surface may face, how much reaches it.
struct AmbientProbe
{
    /// Of 1, x, y, z, xy, yz, zx, 3z² - 1 and x² - y², in linear light.
    std::array<Vec3, 9> Coefficients;

    /// Gives exactly these three colours upwards, sideways and downwards.
    static AmbientProbe From(Vec3 sky, Vec3 horizon, Vec3 ground);

    Vec3 Evaluate(Vec3 direction) const;

    /// The same for shaders: one channel of n = (direction, 1) is n · (matrix · n).
    Matrix4 ForChannel(int channel) const;
};

} // namespace Engine
