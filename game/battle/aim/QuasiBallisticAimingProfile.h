#pragma once

#include "game/battle/aim/IAimingProfile.h"
#include "game/combat/shots/QuasiBallisticAimingProfileConfig.h"

namespace KV
{

/// Arcs that a thumb can learn: on level ground the range grows evenly with the pitch up to that of the longest shot,
/// then it shrinks evenly. Each arc is a plain throw, but its gravity depends on the pitch.
class QuasiBallisticAimingProfile : public Living, public IAimingProfile
{
public:
    /// Mends the configuration where it can't work.
    explicit QuasiBallisticAimingProfile(QuasiBallisticAimingProfileConfig& config) : config(config) { config.Mend(); }

    BallisticTrajectory CreateTrajectory(Vec3 origin, Vec3 direction, float launchSpeed, Vec3 gravity) const override;

    /// Seeks in three scans of all pitches, so not for each frame.
    BallisticSolveResult Solve(Vec3 origin, Vec3 target, float launchSpeed, Vec3 gravity) const override;

private:
    const QuasiBallisticAimingProfileConfig& config;
};

} // namespace KV
