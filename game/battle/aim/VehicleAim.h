#pragma once

#include "game/battle/input/TrajectoryIntent.h"
#include "game/combat/shots/ArmamentEntry.h"
#include "game/combat/shots/BallisticSolver.h"
#include "game/combat/wind/WindShotSnapshot.h"

namespace KV
{

// What aiming is spoken of in. Angles are degrees against gravity and the direction in which the vehicle began, never
// against its hull.

struct VehicleAimAngles
{
    float Pitch = 0; // above the horizon
    float Yaw = 0;   // to the right

    bool operator==(const VehicleAimAngles&) const = default;
};

/// Angles, and the direction that they give.
struct VehicleAimSnapshot
{
    VehicleAimAngles Angles;
    TrajectoryIntent Trajectory;

    bool operator==(const VehicleAimSnapshot&) const = default;
};

/// What a shot would fly.
struct VehicleAimSolution
{
    ArmamentEntryPointer Projectile;
    BallisticTrajectory Trajectory;
    WindShotSnapshot Wind;
};

/// Two flights lead to most points.
enum class AimArc
{
    Low,
    High // takes longer, but comes down behind walls and into pits
};

/// How to hit a point. A default one doesn't.
struct VehicleAimTargetSolution
{
    ArmamentEntryPointer Projectile;
    VehicleAimAngles Angles; // against the wind; not limited to where the barrel can point
    KV::BallisticSolution BallisticSolution;
    WindShotSnapshot Wind;
    bool HasSolution = false;
    bool IsInRange = false; // otherwise this comes as near as it can
    bool IsWithinAimLimits = false;
};

} // namespace KV
