/*
 * Counts a turn down to a deadline in real time and publishes what is left as whole seconds,
 * progress and a warning. Tick has to be called regularly after Start; it raises Expired once,
 * unless Stop came first.
 */
#include "game/battle/GameplayTurnTimer.h"

#include "engine/core/Clock.h"
#include "engine/core/Math.h"

namespace KV
{

namespace
{

constexpr std::string_view ListenerFailed = "A listener of the turn timer failed: {0}";

} // namespace

void GameplayTurnTimer::Start(float secondsAvailable, float warningThreshold, bool isPlayersTurn)
{
    isPlayerTurn.SetEach(ListenerFailed, isPlayersTurn);
    duration = secondsAvailable;
    warningSeconds = warningThreshold;
    deadline = Clock::Current().Ticks(Time::Real) + Clock::ToTicks(secondsAvailable);
    active.SetEach(ListenerFailed, true);
    ShowTimeLeft();
}

void GameplayTurnTimer::Stop()
{
    active.SetEach(ListenerFailed, false);
    warning.SetEach(ListenerFailed, false);
}

float GameplayTurnTimer::ShowTimeLeft()
{
    const float left =
        static_cast<float>(std::max(0.0, Clock::ToSeconds(deadline - Clock::Current().Ticks(Time::Real))));
    // Rounded up, so 2.1 seconds show as 3 and 0 appears only when time is up.
    seconds.SetEach(ListenerFailed, ToInt32(std::ceil(left)));
    // A duration of 0 gives no progress instead of a division by zero.
    progress.SetEach(ListenerFailed, duration > 0 ? Clamp01(left / duration) : 0);
    warning.SetEach(ListenerFailed, left <= warningSeconds);
    return left;
}

void GameplayTurnTimer::Tick()
{
    if (!active.Value() || ShowTimeLeft() > 0) return;
    // Stopped before the event, so a listener may start the next countdown right away.
    Stop();
    Expired.RaiseEach(ListenerFailed);
}

} // namespace KV
