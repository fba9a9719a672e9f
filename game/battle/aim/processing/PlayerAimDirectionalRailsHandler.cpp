/*
 * Drops the cross-axis part of a drag while the recent path runs straight along one axis. Filter
 * adds the delta to the history, then FindAxis decides from that and from the axis held so far, so
 * the choice carries over between calls. Without a clear direction or bend the drag goes free.
 */
#include "game/battle/aim/processing/PlayerAimDirectionalRailsHandler.h"

#include <cmath>

namespace KV
{

namespace
{

constexpr float MinimumLength = 1e-6f;

} // namespace

void PlayerAimDirectionalRailsHandler::ForgetStroke()
{
    history.Reset();
    activeAxis = Axis::Free;
}

Vec2 PlayerAimDirectionalRailsHandler::Filter(const PlayerAimDirectionalRailsConfig& config, Vec2 delta, float)
{
    history.Add(delta, std::max(config.HistoryLength, MinimumLength));
    activeAxis = FindAxis(config, delta);
    if (activeAxis == Axis::Free) return delta;
    return activeAxis == Axis::Horizontal ? Vec2(delta.x, 0) : Vec2(0, delta.y);
}

PlayerAimDirectionalRailsHandler::Axis
PlayerAimDirectionalRailsHandler::FindAxis(const PlayerAimDirectionalRailsConfig& config, Vec2 delta) const
{
    const float directionLength =
        std::clamp(config.DirectionLength, MinimumLength, std::max(config.HistoryLength, MinimumLength));
    const std::optional<Vec2> direction = history.GetDirection(directionLength);
    const std::optional<float> bend = history.GetBend();
    if (!direction || !bend) return Axis::Free;

    const float enter = std::clamp(config.EnterAngle, 0.f, 44.999f);
    const float entryBend = std::clamp(config.MaxEntryBendAngle, 0.f, 179.999f);
    const bool isFree = activeAxis == Axis::Free;
    // A held axis is tested again as it is; a stroke that turns to the other axis must go Free
    // first and can enter that one on a later call.
    const bool horizontal = isFree ? std::abs(direction->x) >= std::abs(direction->y) : activeAxis == Axis::Horizontal;
    const float angle =
        PlayerAimTrajectoryHistory::GetMovementAxisAngle(*direction, delta, directionLength, horizontal);
    // Entering needs a full directionLength of path and tighter limits than staying, so an angle
    // wavering around EnterAngle does not toggle the rail.
    const bool holds = isFree ? history.Length() >= directionLength && angle <= enter && *bend <= entryBend
                              : angle < std::clamp(config.ExitAngle, enter + 0.001f, 90.f) &&
                                    *bend < std::clamp(config.ExitBendAngle, entryBend + 0.001f, 180.f);
    if (!holds) return Axis::Free;
    return horizontal ? Axis::Horizontal : Axis::Vertical;
}

} // namespace KV
