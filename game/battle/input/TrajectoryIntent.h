#pragma once

#include "engine/core/Math.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Where somebody wants to shoot: a direction in the world, of length one or zero.
class TrajectoryIntent
{
public:
    TrajectoryIntent() = default;

    explicit TrajectoryIntent(Vec3 direction) : direction(NormalizeOrZero(direction)) {}

    Vec3 Direction() const { return direction; }

    bool operator==(const TrajectoryIntent&) const = default;

private:
    Vec3 direction;
};

} // namespace KV
