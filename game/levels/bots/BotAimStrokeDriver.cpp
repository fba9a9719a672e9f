/*
 * Splits the way between two barrel positions into a delay, some imperfect strokes and a last
 * exact one, and hands the angles to the caller's callback frame by frame. Each stroke starts
 * where the one before it was meant to end; the real position isn't read back. A cancelled wait
 * makes the whole chain return false.
 */
#include "game/levels/bots/BotAimStrokeDriver.h"

#include "engine/async/FrameLoop.h"
#include "game/battle/aim/VehicleAimSystem.h"
#include "game/levels/bots/BotWaits.h"

namespace KV
{

namespace
{

constexpr float MinStrokeAngle = 0.1f;

/// Pitch and yaw.
Vec2 ToVector(const VehicleAimAngles& angles)
{
    return {angles.Pitch, angles.Yaw};
}

VehicleAimAngles ToAngles(Vec2 vector)
{
    return {vector.x, vector.y};
}

/// Most of the way that is left, sometimes in one direction only, and never quite straight.
Vec2 CreateStroke(Vec2 remaining, const BotAimStyleSettings& style, float error)
{
    Vec2 stroke = remaining * style.StrokeCoverage.GetRandom();
    if (Random::Current().Value() < style.SingleAxisChance)
    {
        // Keeps an axis in proportion to the way left on it: with 30 degrees of pitch and 10 of
        // yaw, a draw below 0.75 keeps the pitch.
        const float pitch = std::abs(remaining.x);
        const bool isLifted = (pitch + std::abs(remaining.y)) * Random::Current().Value() < pitch;
        (isLifted ? stroke.y : stroke.x) = 0;
    }
    if (Random::Current().Value() < 0.5f) error = -error;
    return stroke + Vec2(-stroke.y, stroke.x) * error;
}

/// Begins and ends gently.
Task<bool> StrokeAsync(Vec2 from, Vec2 to, float duration, BotAimStrokeDriver::SetAim setAim, Token token)
{
    for (float elapsed = 0; elapsed < duration; elapsed += static_cast<float>(Clock::Current().Delta()))
    {
        const float t = elapsed / duration;
        // The polynomial has no slope at 0 and at 1, and gives 0.5 at half time.
        setAim(ToAngles(LerpUnclamped(from, to, t * t * t * (t * (6 * t - 15) + 10))));
        if (!co_await UnlessCancelled(NextFrame(token))) co_return false;
    }
    // The loop stops before t reaches 1, so the exact end is set here.
    setAim(ToAngles(to));
    co_return true;
}

} // namespace

Task<bool> BotAimStrokeDriver::AimAsync(VehicleAimAngles start, VehicleAimAngles target, BotAimStyleSettings style,
                                        SetAim setAim, Token token) const
{
    const Moment limit(style.MaxAimDuration, Time::Scaled);
    if (!co_await PauseAsync(style.ReactionDelay.GetRandom(), token)) co_return false;

    const int count = std::max(1, style.StrokeCount.GetRandomInt());
    Vec2 current = ToVector(start);
    for (int stroke = 1; stroke < count && !limit.HasCome(); stroke++)
    {
        const Vec2 remaining = ToVector(target) - current;
        if (Length(remaining) < MinStrokeAngle) break;
        // With four strokes the error shrinks by 1, 2/3 and 1/3. The loop needs a count of at
        // least 2, so the divisor isn't 0.
        const float steadiness = static_cast<float>(count - stroke) / static_cast<float>(count - 1);
        const float error = style.StrokeError.GetRandom() * steadiness;
        const Vec2 end = ToVector(aimSystem.ClampAngles(ToAngles(current + CreateStroke(remaining, style, error))));
        if (!co_await StrokeAsync(current, end, style.StrokeDuration.GetRandom(), setAim, token)) co_return false;
        if (!co_await PauseAsync(style.StrokePause.GetRandom(), token)) co_return false;
        current = end;
    }
    co_return co_await StrokeAsync(current, ToVector(target), style.StrokeDuration.GetRandom(), setAim, token);
}

} // namespace KV
