/*
 * Shrinks the part of a drag that lies across its main axis, by a share that falls smoothly as the
 * recent path bends or leans away from that axis. Each delta enters the history first, so
 * direction and bend already include it. The part along the axis passes unchanged.
 */
#include "game/battle/aim/processing/PlayerAimAdaptiveSoftAxisHandler.h"

#include <cmath>

namespace KV
{

namespace
{

constexpr float MinimumLength = 1e-6f;

float SmoothStep(float t)
{
    return t * t * (3 - 2 * t);
}

/// 1 up to `full`, 0 from `free` on.
float Fade(float value, float full, float free)
{
    return 1 - SmoothStep(InverseLerp(full, free, value));
}

} // namespace

Vec2 PlayerAimAdaptiveSoftAxisHandler::Filter(const PlayerAimAdaptiveSoftAxisConfig& config, Vec2 delta, float)
{
    const float historyLength = std::max(config.HistoryLength, MinimumLength);
    const float directionLength = std::clamp(config.DirectionLength, MinimumLength, historyLength);
    history.Add(delta, historyLength);
    const std::optional<Vec2> direction = history.GetDirection(directionLength);
    const std::optional<float> bend = history.GetBend();
    if (!direction || !bend) return delta;

    const bool horizontal = std::abs(direction->x) >= std::abs(direction->y);
    const float angle =
        PlayerAimTrajectoryHistory::GetMovementAxisAngle(*direction, delta, directionLength, horizontal);
    const float fullBend = std::clamp(config.FullAssistanceBendAngle, 0.f, 179.999f);
    const float fullAngle = std::clamp(config.FullAssistanceAngle, 0.f, 44.999f);
    // The factors multiply, so one of them at zero leaves the movement free. The last grows with
    // the path: at half of directionLength it is 0.25 * (3 - 1) = 0.5.
    const float assistance =
        Clamp01(Fade(*bend, fullBend, std::clamp(config.FreeMovementBendAngle, fullBend + 0.001f, 180.f)) *
                Fade(angle, fullAngle, std::clamp(config.FreeMovementAngle, fullAngle + 0.001f, 45.f)) *
                SmoothStep(Clamp01(history.Length() / directionLength)));
    const float kept = Lerp(1.f, std::clamp(config.SecondaryAxisMultiplier, 0.0001f, 1.f), assistance);
    return horizontal ? Vec2(delta.x, delta.y * kept) : Vec2(delta.x * kept, delta.y);
}

} // namespace KV
