#pragma once

#include "engine/core/Math.h"
#include "game/common/UsingEngine.h"

namespace KV
{

// Some parts of a vector, in the places that the name tells; O is 0.

constexpr Vec3 OYZ(Vec3 v)
{
    return {0, v.y, v.z};
}

constexpr Vec3 XOZ(Vec3 v)
{
    return {v.x, 0, v.z};
}

constexpr Vec3 XOO(Vec3 v)
{
    return {v.x, 0, 0};
}

constexpr Vec2 XZ(Vec3 v)
{
    return {v.x, v.z};
}

constexpr Vec2 XY(Vec3 v)
{
    return {v.x, v.y};
}

constexpr Vec2 XO(Vec2 v)
{
    return {v.x, 0};
}

constexpr Vec3 XOZ(Vec2 v)
{
    return {v.x, 0, v.y};
}

/// SmoothDamp for rotations, the short way round. The caller keeps `angularVelocity` between the calls.
Quaternion SmoothDampQuaternion(Quaternion current, Quaternion target, float& angularVelocity, float smoothTime,
                                float deltaTime);

} // namespace KV
