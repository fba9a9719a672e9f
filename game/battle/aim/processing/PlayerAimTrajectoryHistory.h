#pragma once

#include "engine/core/Math.h"
#include "game/common/UsingEngine.h"

#include <array>
#include <optional>

namespace KV
{

/// The last piece of a finger's path, in segments of even length.
class PlayerAimTrajectoryHistory
{
public:
    void Add(Vec2 delta, float maximumLength);
    void Reset();

    float Length() const { return length; }

    /// Of the newest part; none while it leads nowhere.
    std::optional<Vec2> GetDirection(float directionLength) const;

    /// Degrees between the older and the newer half; none while one of them leads nowhere.
    std::optional<float> GetBend() const;

    /// Degrees off an axis. The newest movement counts the more the longer it is, but never lessens the angle.
    static float GetMovementAxisAngle(Vec2 direction, Vec2 rawDelta, float directionLength, bool horizontal);
    static float GetAxisAngle(Vec2 direction, bool horizontal);

private:
    static constexpr int Capacity = 128;

    struct Segment
    {
        Vec2 Delta;
        float Length = 0;
    };

    Segment& At(int index) { return segments[(start + index) % Capacity]; }

    const Segment& At(int index) const { return segments[(start + index) % Capacity]; }

    Segment& FindOpenSegment(float capacity);
    void DropOldest();
    void Trim(float maximumLength);
    Vec2 SumRecent(float wanted) const;

    std::array<Segment, Capacity> segments;
    int start = 0, count = 0;
    float length = 0;
};

} // namespace KV
