#pragma once

#include "engine/core/Math.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Where up is for what falls with this gravity; without any, the world's up.
inline Vec3 UpAgainst(Vec3 gravity)
{
    return SquaredLength(gravity) > 1e-8f ? -gravity / Length(gravity) : Axis::Up;
}

/// The level part of a direction, of length one; zero for one that points straight up or down.
inline Vec3 LevelDirection(Vec3 direction, Vec3 up)
{
    const Vec3 level = ProjectOnPlane(direction, up);
    return SquaredLength(level) > 1e-8f ? NormalizeOrZero(level) : Vec3();
}

} // namespace KV
