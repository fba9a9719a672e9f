/*
 * Damps the angle between two rotations towards 0, then turns by the share that this closed.
 */
#include "game/common/MathUtils.h"

namespace KV
{

Quaternion SmoothDampQuaternion(Quaternion current, Quaternion target, float& angularVelocity, float smoothTime,
                                float deltaTime)
{
    const float angle = Angle(current, target);
    if (Approximately(angle, 0)) return target;
    const float rest = SmoothDampAngle(angle, 0, angularVelocity, smoothTime, deltaTime);
    // From 40 degrees with 30 left, this goes 0.25 of the way.
    return Slerp(current, target, 1 - rest / angle);
}

} // namespace KV
