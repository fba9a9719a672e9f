/*
 * Keeps the newest stretch of a drag path in a ring buffer and derives direction and bend from it.
 * Add spreads a movement over segments of bounded length, then Trim cuts the oldest end; the
 * queries sum back from the newest segment. The length field must follow each change to the
 * segments, since Trim and the queries rely on it.
 */
#include "game/battle/aim/processing/PlayerAimTrajectoryHistory.h"

#include <cmath>

namespace KV
{

namespace
{

/// A path that has come back to where it began has no direction.
std::optional<Vec2> Normalized(Vec2 way, float pathLength)
{
    // A net way of at most a thousandth of the path walked counts as none; 1e-6 is that ratio
    // squared.
    if (pathLength <= 0 || SquaredLength(way) <= pathLength * pathLength * 1e-6f) return {};
    return way / Length(way);
}

} // namespace

void PlayerAimTrajectoryHistory::Reset()
{
    start = count = 0;
    length = 0;
}

void PlayerAimTrajectoryHistory::DropOldest()
{
    length -= At(0).Length;
    start = (start + 1) % Capacity;
    count--;
}

PlayerAimTrajectoryHistory::Segment& PlayerAimTrajectoryHistory::FindOpenSegment(float capacity)
{
    if (count > 0 && At(count - 1).Length < capacity) return At(count - 1);
    if (count == Capacity) DropOldest();
    return At(count++) = {};
}

void PlayerAimTrajectoryHistory::Add(Vec2 delta, float maximumLength)
{
    const float added = Engine::Length(delta);
    if (!(added > 0)) return;
    // A movement as long as the whole history pushes out all that came before it.
    if (added >= maximumLength) Reset();
    const Vec2 direction = delta / added;
    // Dividing by 127 rather than 128 leaves a spare segment, since the oldest may be partly
    // trimmed while the newest is partly filled.
    const float capacity = maximumLength / (Capacity - 1);
    for (float remaining = std::min(added, maximumLength); remaining > 0;)
    {
        Segment& segment = FindOpenSegment(capacity);
        const float step = std::min(remaining, capacity - segment.Length);
        segment.Delta += direction * step;
        segment.Length = step == remaining ? segment.Length + step : capacity; // exactly full, so that the loop ends
        length += step;
        remaining -= step;
    }
    Trim(maximumLength);
}

void PlayerAimTrajectoryHistory::Trim(float maximumLength)
{
    while (count > 0 && length > maximumLength)
    {
        Segment& oldest = At(0);
        const float excess = length - maximumLength;
        if (oldest.Length <= excess)
        {
            DropOldest();
            continue;
        }
        // With a length of 1.1, a limit of 1 and an oldest segment of 0.4, the excess is 0.1 and
        // 0.3 is kept.
        const float kept = oldest.Length - excess;
        oldest = {oldest.Delta * (kept / oldest.Length), kept};
        length = maximumLength;
    }
}

Vec2 PlayerAimTrajectoryHistory::SumRecent(float wanted) const
{
    Vec2 sum;
    for (int i = count - 1; i >= 0 && wanted > 0; i--)
    {
        const Segment& segment = At(i);
        if (!(segment.Length > 0)) continue;
        sum += segment.Delta * (std::min(wanted, segment.Length) / segment.Length);
        wanted -= segment.Length;
    }
    return sum;
}

std::optional<Vec2> PlayerAimTrajectoryHistory::GetDirection(float directionLength) const
{
    const float sampled = std::min(directionLength, length);
    return Normalized(SumRecent(sampled), sampled);
}

std::optional<float> PlayerAimTrajectoryHistory::GetBend() const
{
    const float half = length / 2;
    const Vec2 recentWay = SumRecent(half);
    const std::optional<Vec2> recent = Normalized(recentWay, half);
    const std::optional<Vec2> older = Normalized(SumRecent(length) - recentWay, half);
    if (!recent || !older) return {};
    // Rounding can push the dot product of two unit vectors just past 1, where acos gives NaN.
    return ToDegrees(std::acos(std::clamp(Dot(*recent, *older), -1.f, 1.f)));
}

float PlayerAimTrajectoryHistory::GetAxisAngle(Vec2 direction, bool horizontal)
{
    const float x = std::abs(direction.x), y = std::abs(direction.y);
    return ToDegrees(horizontal ? std::atan2(y, x) : std::atan2(x, y));
}

float PlayerAimTrajectoryHistory::GetMovementAxisAngle(Vec2 direction, Vec2 rawDelta, float directionLength,
                                                       bool horizontal)
{
    const float remembered = GetAxisAngle(direction, horizontal);
    const float weight = Clamp01(Engine::Length(rawDelta) / directionLength);
    // With 10 degrees remembered, a movement at 30 degrees and half of directionLength long gives
    // 20; one at 0 degrees would give 5, but the result stays 10.
    return std::max(remembered, Lerp(remembered, GetAxisAngle(rawDelta, horizontal), weight));
}

} // namespace KV
