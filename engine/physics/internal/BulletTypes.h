#pragma once

#include "engine/core/Math.h"

#include <btBulletDynamicsCommon.h>

namespace Engine
{

inline btVector3 ToBullet(Vec3 vector)
{
    return {vector.x, vector.y, vector.z};
}

inline btQuaternion ToBullet(Quaternion rotation)
{
    return {rotation.x, rotation.y, rotation.z, rotation.w};
}

inline Vec3 FromBullet(const btVector3& vector)
{
    return {vector.x(), vector.y(), vector.z()};
}

inline Quaternion FromBullet(const btQuaternion& rotation)
{
    return {rotation.x(), rotation.y(), rotation.z(), rotation.w()};
}

} // namespace Engine
