/*
 * Builds arcs whose gravity is rescaled by their pitch, and finds the pitches at which such an arc
 * passes through a target. Solve first rules out targets that lie too far or too high, then looks
 * for a low and a high pitch on both sides of the one that passes highest over the target. Its
 * arcs come from CreateTrajectory by way of ArcBuilder, so a solved arc flies like one launched at
 * the same pitch.
 */
#include "game/battle/aim/QuasiBallisticAimingProfile.h"

#include "game/battle/aim/ArcSearch.h"

namespace KV
{

namespace
{

/// The arcs towards one target.
struct ArcBuilder
{
    const QuasiBallisticAimingProfile& Profile;
    Vec3 Origin, Forward, Up;
    float LaunchSpeed;
    Vec3 Gravity;

    BallisticTrajectory At(float pitch) const
    {
        const Vec3 direction = Forward * std::cos(ToRadians(pitch)) + Up * std::sin(ToRadians(pitch));
        return Profile.CreateTrajectory(Origin, direction, LaunchSpeed, Gravity);
    }

    BallisticSolution Through(float pitch, float distance) const
    {
        // Gravity has no level part, so the level speed stays the same and gives the time: at
        // pitch 60 and speed 20 it is 10, and a distance of 30 takes 3 seconds.
        return {At(pitch), distance / (std::cos(ToRadians(pitch)) * LaunchSpeed)};
    }

    BallisticSolution ToApex(float pitch) const
    {
        const BallisticTrajectory arc = At(pitch);
        const float fall = Length(arc.Gravity);
        // The climb ends when gravity has used up the upward speed: 10 upwards against a gravity
        // of 5 takes 2 seconds. A downward launch gives 0, as its highest point is the start.
        return {arc, fall > ArcSearch::MinMagnitude ? std::max(0.f, Dot(Up, arc.InitialVelocity) / fall) : 0};
    }

    BallisticSolution ToTargetPlane(const ArcSearch& search, float pitch) const
    {
        const auto crossing = search.GetDescendingIntersection(pitch);
        return crossing ? BallisticSolution{At(pitch), crossing->Time} : ToApex(pitch);
    }
};

} // namespace

BallisticTrajectory QuasiBallisticAimingProfile::CreateTrajectory(Vec3 origin, Vec3 direction, float launchSpeed,
                                                                  Vec3 gravity) const
{
    direction = NormalizeOrZero(direction);
    const float g = Length(gravity);
    // Without noticeable gravity there is no down to measure the pitch against, and the division
    // below would fail; the arc then keeps the gravity it was given.
    if (BallisticSolver::IsFinite(direction) && BallisticSolver::IsFinite(g) && g > ArcSearch::MinMagnitude)
    {
        const Vec3 down = gravity / g;
        // Rounding can push the dot product just past 1, where asin gives NaN, hence the clamp.
        const float pitch = ToDegrees(std::asin(std::clamp(-Dot(direction, down), -1.f, 1.f)));
        gravity = down * ArcSearch::GetEffectiveGravity(config.MaximumRangePitch, pitch, g);
    }
    return {origin, direction * launchSpeed, gravity};
}

BallisticSolveResult QuasiBallisticAimingProfile::Solve(Vec3 origin, Vec3 target, float launchSpeed, Vec3 gravity) const
{
    const std::optional<BallisticTarget> seen = BallisticTarget::Find(origin, target, launchSpeed, gravity);
    if (!seen) return {};
    const auto& [up, forward, distance, height, g] = *seen;

    const ArcSearch search(config, launchSpeed, g, distance, height);
    const ArcBuilder arcs{*this, origin, forward, up, launchSpeed, gravity};
    const ArcSearch::Peak apex = search.FindMaximum(&ArcSearch::GetApexHeight);
    const ArcSearch::Peak range = search.FindMaximum(&ArcSearch::GetTargetPlaneRange, apex.Pitch);
    if (!BallisticSolver::IsFinite(range.Value)) return BallisticSolveResult::OutOfRange(arcs.ToApex(apex.Pitch));
    const auto tooFar = [&] { return BallisticSolveResult::OutOfRange(arcs.ToTargetPlane(search, range.Pitch)); };
    const float tolerance = config.SolutionDistanceTolerance;
    if (distance > range.Value + tolerance) return tooFar();

    const ArcSearch::Peak top = search.FindMaximum(&ArcSearch::GetHeightAtDistance, range.Pitch);
    // How far the highest pass at this distance clears the target. With a tolerance of 0.5, a
    // spare of -1 is out of reach, -0.3 or 0.3 leaves a single arc that serves as both low and
    // high, and 2 goes on to the two roots.
    const float spare = top.Value - height;
    if (!BallisticSolver::IsFinite(spare) || spare < -tolerance) return tooFar();
    if (spare <= tolerance)
    {
        const BallisticSolution only = arcs.Through(top.Pitch, distance);
        return BallisticSolveResult::InRange(only, only);
    }
    const std::optional<float> low = search.FindLowRoot(top.Pitch), high = search.FindHighRoot(top.Pitch);
    if (!low && !high) return tooFar();
    // If just one root was found, it stands for both arcs.
    return BallisticSolveResult::InRange(arcs.Through(low ? *low : *high, distance),
                                         arcs.Through(high ? *high : *low, distance));
}

} // namespace KV
