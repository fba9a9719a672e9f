/*
 * Launches shots at full launch speed along the barrel with the given gravity unchanged, and
 * leaves the search for an aim to BallisticSolver.
 */
#pragma once

#include "engine/core/Living.h"
#include "game/battle/aim/IAimingProfile.h"

namespace KV
{

/// Shells fall as everything does.
class PhysicalAimingProfile : public Living, public IAimingProfile
{
public:
    BallisticTrajectory CreateTrajectory(Vec3 origin, Vec3 direction, float launchSpeed, Vec3 gravity) const override
    {
        // A zero direction gives zero velocity rather than NaN.
        return {origin, NormalizeOrZero(direction) * launchSpeed, gravity};
    }

    BallisticSolveResult Solve(Vec3 origin, Vec3 target, float launchSpeed, Vec3 gravity) const override
    {
        return BallisticSolver::Solve(origin, target, launchSpeed, gravity);
    }
};

} // namespace KV
