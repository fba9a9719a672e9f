#pragma once

#include "game/combat/shots/BallisticSolver.h"
#include "game/common/RangeValue.h"

namespace KV
{

/// What a shot makes of the way a barrel points, and which way it must point for a target. Serves all vehicles.
class IAimingProfile
{
public:
    virtual ~IAimingProfile() = default;

    virtual float ApplyPitchDelta(float currentPitch, float pitchDelta, const RangeValue& pitchLimit) const
    {
        return pitchLimit.Clamp(currentPitch + pitchDelta);
    }

    virtual BallisticTrajectory CreateTrajectory(Vec3 origin, Vec3 direction, float launchSpeed,
                                                 Vec3 gravity) const = 0;
    virtual BallisticSolveResult Solve(Vec3 origin, Vec3 target, float launchSpeed, Vec3 gravity) const = 0;
};

} // namespace KV
