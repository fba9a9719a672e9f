#pragma once

#include "game/combat/shots/BallisticTrajectory.h"
#include "game/combat/wind/WindShotSnapshot.h"

namespace KV
{

/// How wind bends a flight: it swings it about the upright line through its beginning, more and more with the way. The
/// heights stay. Flights, drawn arcs and aim correction all follow this.
class WindTrajectoryEvaluator
{
public:
    /// At this distance as seen from above; positive to the right.
    static float GetDeflectionDegrees(const WindShotSnapshot& wind, float horizontalDistance);

    /// From the undisturbed position.
    static Vec3 GetOffset(const BallisticTrajectory& trajectory, float time, const WindShotSnapshot& wind);

    static Vec3 GetPosition(const BallisticTrajectory& trajectory, float time, const WindShotSnapshot& wind);
};

} // namespace KV
