#pragma once

#include "engine/core/Vector.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// A flight under even gravity, which may point anywhere.
struct BallisticTrajectory
{
    Vec3 Origin, InitialVelocity, Gravity;

    constexpr Vec3 GetPosition(float time) const
    {
        return Origin + InitialVelocity * time + Gravity * (time * 0.5f * time);
    }

    constexpr Vec3 GetVelocity(float time) const { return InitialVelocity + Gravity * time; }

    bool operator==(const BallisticTrajectory&) const = default;
};

} // namespace KV
