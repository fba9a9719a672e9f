#pragma once

#include "engine/core/Math.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Where a vehicle begins.
struct VehicleSpawnPose
{
    Vec3 Position;
    Quaternion Rotation;
    Vec3 AimForward = Axis::Forward; // the middle of its aiming
};

} // namespace KV
