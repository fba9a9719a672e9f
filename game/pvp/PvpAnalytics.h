#pragma once

#include "game/core/MatchOutcome.h"
#include "game/core/analytics/AnalyticsService.h"
#include "game/pvp/PvpMatch.h"
#include "game/pvp/PvpResultReceipt.h"

namespace KV
{

/// How a duel went, for the report at its end.
struct PvpBattleFigures
{
    int Turns = 0;
    int PlayerTimeouts = 0, OpponentTimeouts = 0; // turns that ran out of time
    double Seconds = 0;
};

/// Reports the life of duels.
class PvpAnalytics : public Living
{
public:
    explicit PvpAnalytics(AnalyticsService& analytics) : analytics(analytics) {}

    void TrackMatchFound(const PvpMatchSetup& match);

    /// The place of the duel couldn't be loaded.
    void TrackLoadFailed(const PvpMatchSetup& match);

    void TrackMatchStarted(const PvpMatchSetup& match);
    void TrackMatchFinished(const PvpMatchSetup& match, MatchOutcome outcome, MatchEndReason reason,
                            const PvpBattleFigures& figures);

    /// `recovered` tells that the game had ended in the middle of the duel.
    void TrackResultSettled(const PvpResultReceipt& receipt, bool recovered);

    void TrackRepair(const std::string& vehicleId, int gemsSpent, double remainingSeconds);

private:
    AnalyticsService& analytics;
};

} // namespace KV
