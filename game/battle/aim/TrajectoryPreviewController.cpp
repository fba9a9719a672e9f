/*
 * Samples a flight with wind into the points of a line renderer, and recolours that line when it
 * is highlighted. Show rewrites the points in place, then derives the end width and the visibility
 * from them. The line's own gradient is kept aside once, so that a highlight can be undone.
 */
#include "game/battle/aim/TrajectoryPreviewController.h"

#include "game/combat/shots/BallisticSolver.h"
#include "game/combat/wind/WindTrajectoryEvaluator.h"

#include <cmath>

namespace KV
{

namespace
{

constexpr std::size_t MostPoints = 1024;
constexpr float UsualSampleInterval = 0.05f;

/// Stops at the first point that isn't finite, or when no more points fit.
void SampleArc(const BallisticTrajectory& trajectory, const WindShotSnapshot& wind, float maxDistance,
               float sampleInterval, std::vector<Vec3>& points)
{
    points.assign(1, trajectory.Origin);
    float left = maxDistance;
    // Point 0 is the origin, so sampling starts at one interval. The limit counts the origin, and
    // a maximum distance of 0 or less leaves it alone in the list.
    for (int i = 1; left > 0 && points.size() < MostPoints; i++)
    {
        const Vec3 next =
            WindTrajectoryEvaluator::GetPosition(trajectory, static_cast<float>(i) * sampleInterval, wind);
        const float way = Distance(points.back(), next);
        // The last piece is cut to the length that is left: with 2 left and a step of 5, the point
        // lies at 0.4 of the step, and the remainder of -3 ends the loop.
        points.push_back(way >= left ? Lerp(points.back(), next, left / way) : next);
        left -= way;
        // The bad point stays at the end of the list, where Show finds it and switches the line
        // off.
        if (!BallisticSolver::IsFinite(points.back())) return;
    }
}

} // namespace

void TrajectoryPreviewController::Show(const BallisticTrajectory& trajectory, const WindShotSnapshot& wind,
                                       float maxDistance, float sampleInterval)
{
    if (!std::isfinite(sampleInterval) || sampleInterval <= 0) sampleInterval = UsualSampleInterval;
    LineRenderer& line = Line();
    SampleArc(trajectory, wind, maxDistance, sampleInterval, line.Points);
    // Points less one, times the interval, is the flight time: 41 points at 0.05 make 2 seconds,
    // so a widening of 0.1 adds 0.2. A shortened last piece counts as a whole interval.
    line.EndWidth = line.Width + widening * sampleInterval * static_cast<float>(line.Points.size() - 1);
    line.SetEnabled(BallisticSolver::IsFinite(line.Points.front()) && BallisticSolver::IsFinite(line.Points.back()));
}

void TrajectoryPreviewController::InitializeColorGradients()
{
    // A second run could take the green for the line's own colours.
    if (normalColorGradient) return;
    normalColorGradient = Line().Colors;
    highlightedColorGradient = *normalColorGradient;
    if (highlightedColorGradient.ColorKeys.empty()) highlightedColorGradient.ColorKeys.resize(1);
    for (ColorKey& key : highlightedColorGradient.ColorKeys)
        key.Color = {0, 1, 0, 1};
}

void TrajectoryPreviewController::SetHighlighted(bool highlighted)
{
    InitializeColorGradients();
    Line().Colors = highlighted ? highlightedColorGradient : *normalColorGradient;
}

} // namespace KV
