/*
 * Ties a battle to the duel service: TryBegin opens the match, Complete settles it, and Dispose
 * forfeits a match that was begun but not completed. Two flags see to it that a match is settled
 * once at most.
 */
#pragma once

#include "engine/inject/Roles.h"
#include "game/battle/IBattleSession.h"
#include "game/pvp/PvpService.h"

namespace KV
{

/// What a duel means for the player's progress. Whoever leaves its level before the end gives up.
class PvpBattleSession : public IBattleSession, public IDisposable
{
public:
    PvpBattleSession(const PvpMatchSetup& match, PvpService& duels, PvpAnalytics& analytics)
        : match(match), duels(duels), analytics(analytics)
    {}

    bool IsBegun() const { return isBegun; }

    /// Once the duel is settled.
    const std::shared_ptr<const PvpResultReceipt>& Result() const { return result; }

    bool TryBegin() override
    {
        // A repeated call succeeds without a second start or report. After a refusal the call can
        // be made again.
        if (isBegun) return true;
        isBegun = duels.TryBeginMatch(match);
        if (isBegun) analytics.TrackMatchStarted(match);
        return isBegun;
    }

    void Complete(MatchOutcome outcome, MatchEndReason reason) override
    {
        // The flag is set only if the match has begun, so a completion that comes too early
        // doesn't block a later one.
        if (!isBegun || std::exchange(isCompleted, true)) return;
        // An absence is a forfeit whatever the outcome says. Otherwise anything but PlayerWon
        // counts as not won.
        result = reason == MatchEndReason::Absence ? duels.ForfeitMatch(match.Id, true)
                                                   : duels.CompleteMatch(match.Id, outcome == MatchOutcome::PlayerWon);
    }

    void Dispose() override
    {
        if (isBegun && !std::exchange(isCompleted, true)) duels.ForfeitMatch(match.Id, false);
    }

private:
    const PvpMatchSetup& match;
    PvpService& duels;
    PvpAnalytics& analytics;
    bool isBegun = false, isCompleted = false;
    std::shared_ptr<const PvpResultReceipt> result;
};

} // namespace KV
