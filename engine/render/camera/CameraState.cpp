/*
 * Splits each rotation into a level look and the lean on top of it, turns both separately and
 * joins them again.
 */
#include "engine/render/camera/CameraState.h"

namespace Engine
{

Quaternion TurnUpright(Quaternion from, Quaternion to, float share)
{
    const auto level = [](Quaternion turn) { return LookRotation(turn * Axis::Forward); };
    const auto leaning = [&](Quaternion turn) { return Inverse(level(turn)) * turn; };
    return level(Slerp(from, to, share)) * Slerp(leaning(from), leaning(to), share);
}

} // namespace Engine
