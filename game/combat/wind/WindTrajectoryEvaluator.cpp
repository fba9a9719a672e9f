/*
 * Bends a ballistic flight sideways by turning its horizontal way from the origin about the
 * vertical. The tangent of the turn grows in proportion to that way, and GetDeflectionDegrees and
 * GetOffset use the same rule, one for the angle and one for the shift.
 */
#include "game/combat/wind/WindTrajectoryEvaluator.h"

#include "engine/core/Math.h"
#include "game/combat/wind/Horizon.h"

#include <cmath>

namespace KV
{

float WindTrajectoryEvaluator::GetDeflectionDegrees(const WindShotSnapshot& wind, float horizontalDistance)
{
    if (!wind.IsActive()) return 0;
    // At the reference distance this is exactly the snapshot's deflection; at twice the distance
    // the tangent doubles, not the angle. Negative distances count as 0.
    return ToDegrees(std::atan(std::max(0.f, horizontalDistance) / wind.ReferenceDeflectionDistance() *
                               std::tan(ToRadians(wind.LocalYawDeflectionDegrees()))));
}

Vec3 WindTrajectoryEvaluator::GetOffset(const BallisticTrajectory& trajectory, float time, const WindShotSnapshot& wind)
{
    if (!wind.IsActive()) return {};
    const Vec3 up = UpAgainst(trajectory.Gravity);
    const Vec3 way = ProjectOnPlane(trajectory.GetPosition(time) - trajectory.Origin, up);

    // The angle's tangent is distance by reference times that of the strength: no angle needs to be computed.
    const float slope =
        Length(way) / wind.ReferenceDeflectionDistance() * std::tan(ToRadians(wind.LocalYawDeflectionDegrees()));
    // Cosine of the angle whose tangent is the slope; slope times cosine is its sine. A slope of
    // 0.75 gives 0.8 and 0.6.
    const float cosine = 1 / std::sqrt(1 + slope * slope);
    // Turned way minus straight way: with those numbers, 10 ahead become 8 ahead and 6 aside, an
    // offset of -2 and 6. Both parts are horizontal, so the height stays.
    return way * (cosine - 1) + Cross(up, way) * (slope * cosine);
}

Vec3 WindTrajectoryEvaluator::GetPosition(const BallisticTrajectory& trajectory, float time,
                                          const WindShotSnapshot& wind)
{
    return trajectory.GetPosition(time) + GetOffset(trajectory, time, wind);
}

} // namespace KV
