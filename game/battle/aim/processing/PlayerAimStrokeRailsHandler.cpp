/*
 * Decides once, when a stroke has got far enough from its start, whether it runs on an axis or
 * free. Until then the larger offset picks the axis and the other part is dropped; a free stroke
 * stays free until ForgetStroke. The offset sums whole deltas, including what the output drops.
 */
#include "game/battle/aim/processing/PlayerAimStrokeRailsHandler.h"

#include "game/battle/aim/processing/PlayerAimTrajectoryHistory.h"

#include <cmath>

namespace KV
{

namespace
{

constexpr float MinimumLength = 1e-6f;

} // namespace

void PlayerAimStrokeRailsHandler::ForgetStroke()
{
    phase = Phase::Undecided;
    strokeOffset = {};
}

Vec2 PlayerAimStrokeRailsHandler::Filter(const PlayerAimStrokeRailsConfig& config, Vec2 delta, float)
{
    const auto along = [this](Vec2 way) { return horizontal ? way.x : way.y; };
    // Turning back along the rail starts a new stroke, whose offset begins with this delta.
    if (phase == Phase::Railed && along(delta) * along(strokeOffset) < 0) ForgetStroke();
    strokeOffset += delta;
    UpdatePhase(config);
    if (phase == Phase::Free) return delta;
    return horizontal ? Vec2(delta.x, 0) : Vec2(0, delta.y);
}

void PlayerAimStrokeRailsHandler::UpdatePhase(const PlayerAimStrokeRailsConfig& config)
{
    if (phase == Phase::Undecided)
    {
        horizontal = std::abs(strokeOffset.x) >= std::abs(strokeOffset.y);
        if (Length(strokeOffset) < std::max(config.DecisionLength, MinimumLength)) return;
        const float angle = PlayerAimTrajectoryHistory::GetAxisAngle(strokeOffset, horizontal);
        phase = angle <= std::clamp(config.EnterAngle, 0.f, 45.f) ? Phase::Railed : Phase::Free;
    }
    else if (phase == Phase::Railed)
    {
        const float along = std::abs(horizontal ? strokeOffset.x : strokeOffset.y);
        const float beside = std::abs(horizontal ? strokeOffset.y : strokeOffset.x);
        const float widening = std::tan(ToRadians(std::clamp(config.GutterAngle, 0.f, 45.f)));
        // The gutter widens with distance: at a GutterAngle of 45 degrees each unit along allows
        // one more beside.
        if (beside > std::max(config.GutterWidth, 0.f) + widening * along) phase = Phase::Free;
    }
}

} // namespace KV
