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

/// Fills in what a contact point has from the two colliders: friction, bounce, how hard it pushes.
using PointCompleter = void (*)(btManifoldPoint& point, const btCollisionObjectWrapper& a,
                                const btCollisionObjectWrapper& b);

inline void CompletePoints(btPersistentManifold& manifold, const btCollisionObjectWrapper& a,
                           const btCollisionObjectWrapper& b, PointCompleter complete)
{
    for (int i = 0; i < manifold.getNumContacts(); i++)
        complete(manifold.getContactPoint(i), a, b);
}

/// How one thing lies against another. As long as that stays the same, so do their contacts.
class RelativePose
{
public:
    bool IsStill(const btTransform& now)
    {
        if (now == last) return true;
        last = now;
        return false;
    }

private:
    btTransform last = btTransform(btMatrix3x3(0, 0, 0, 0, 0, 0, 0, 0, 0));
};

} // namespace Engine
