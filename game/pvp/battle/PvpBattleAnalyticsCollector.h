/*
 * Gathers the figures of a duel while it runs and hands them to the analytics when it finishes.
 * Timeouts arrive through a subscription that lasts from construction to Dispose, turns and the
 * start time through the gameplay callbacks.
 */
#pragma once

#include "engine/core/Clock.h"
#include "engine/inject/Roles.h"
#include "game/battle/GameplayTurnTimer.h"
#include "game/battle/IGameplaySubSystem.h"
#include "game/battle/MatchState.h"
#include "game/pvp/PvpAnalytics.h"

namespace KV
{

/// Counts the turns of a duel, for the report at its end.
class PvpBattleAnalyticsCollector : public IGameplaySubSystem, public IDisposable
{
public:
    // The timer is held by the handler alone, which asks it at the moment of expiry whose turn it
    // is.
    PvpBattleAnalyticsCollector(const PvpMatchSetup& match, const MatchState& state, GameplayTurnTimer& timer,
                                PvpAnalytics& analytics)
        : match(match), state(state), analytics(analytics), timeouts(timer.Expired.Subscribe([this, &timer] {
              (timer.IsPlayerTurn().Value() ? figures.PlayerTimeouts : figures.OpponentTimeouts)++;
          }))
    {}

    void OnGameplayStarted() override { start = Clock::Current().Uptime(); }

    void OnGameplayTurnCompleted() override { figures.Turns++; }

    void OnGameplayFinished(MatchOutcome outcome) override
    {
        // Needs the start time from OnGameplayStarted: begun at an uptime of 100 and finished at
        // 190, the duel lasted 90.
        figures.Seconds = Clock::Current().Uptime() - start;
        analytics.TrackMatchFinished(match, outcome, state.EndReason(), figures);
    }

    void Dispose() override { timeouts.Reset(); }

private:
    const PvpMatchSetup& match;
    const MatchState& state;
    PvpAnalytics& analytics;
    PvpBattleFigures figures;
    double start = 0;
    // Declared after the figures, so that it is made after them and destroyed before them.
    Subscription timeouts;
};

} // namespace KV
