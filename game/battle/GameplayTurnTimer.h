#pragma once

#include "engine/core/Observable.h"
#include "engine/inject/Roles.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Counts down the time to act. It goes by real time, whatever the game's clock does.
class GameplayTurnTimer : public Living, public ITickable
{
public:
    void Start(float secondsAvailable, float warningThreshold, bool isPlayersTurn);

    /// The other values stay as they are.
    void Stop();

    const ReadOnly<bool>& Active() const { return active; }

    /// Whose time runs, or ran last.
    const ReadOnly<bool>& IsPlayerTurn() const { return isPlayerTurn; }

    /// Whole ones, rounded up.
    const ReadOnly<int>& Seconds() const { return seconds; }

    /// What is left, from 1 to 0.
    const ReadOnly<float>& Progress() const { return progress; }

    const ReadOnly<bool>& Warning() const { return warning; }

    /// The time has run out.
    Event<> Expired;

    void Tick() override;

private:
    float ShowTimeLeft();

    Observable<bool> active{false}, isPlayerTurn{false}, warning{false};
    Observable<int> seconds{0};
    Observable<float> progress{0};
    std::int64_t deadline = 0; // in ticks
    float duration = 0, warningSeconds = 0;
};

} // namespace KV
