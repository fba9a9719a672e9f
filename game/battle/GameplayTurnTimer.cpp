#include "game/battle/GameplayTurnTimer.h"

#include "engine/core/Clock.h"
#include "engine/core/Math.h"

namespace KV::Skarnhold
{

void GameplayTurnTimer::Start(float secondsAvailable, float warningThreshold, bool isPlayersTurn)
{
    isPlayerTurn.Set(isPlayersTurn);
    duration = secondsAvailable;
    warningSeconds = warningThreshold;
    deadline = Clock::Current().Realtime() + secondsAvailable;
    active.Set(true);
    ShowTimeLeft();
}

void GameplayTurnTimer::Stop()
{
    active.Set(false);
    warning.Set(false);
}

float GameplayTurnTimer::ShowTimeLeft()
{
    const float left = static_cast<float>(std::max(0.0, deadline - Clock::Current().Realtime()));
    seconds.Set(ToInt32(std::ceil(left)));
    progress.Set(duration > 0 ? Clamp01(left / duration) : 0);
    warning.Set(left <= warningSeconds);
    return left;
}

void GameplayTurnTimer::Tick()
{
    if (!active.Value() || ShowTimeLeft() > 0) return;
    Stop();
    Expired.RaiseEach("A listener of the turn's end failed: {0}");
}

} // namespace KV::Skarnhold
