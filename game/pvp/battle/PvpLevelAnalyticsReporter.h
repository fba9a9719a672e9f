/*
 * Declares the reporter that gives a duel its place and number in the level analytics.
 * TrackStarted has to come before the other two, because they send the number it has set.
 */
#pragma once

#include "game/levels/analytics/ILevelAnalyticsReporter.h"
#include "game/meta/vehicles/PlayerVehicleDataManager.h"
#include "game/pvp/PvpDataManager.h"
#include "game/pvp/PvpMatch.h"

namespace KV
{

/// A duel is an extra level: its place, and how many duels there were.
class PvpLevelAnalyticsReporter : public ILevelAnalyticsReporter
{
public:
    // Only references are kept, so the match and the services have to outlive the reporter.
    PvpLevelAnalyticsReporter(AnalyticsService& analytics, const PvpMatchSetup& match, const PvpDataManager& duels,
                              const PlayerVehicleDataManager& vehicles, const MetaProgressionConfigProvider& settings)
        : analytics(analytics), match(match), duels(duels), vehicles(vehicles), settings(settings)
    {}

    void TrackStarted(const std::string& meta) override;
    void TrackCompleted(float seconds, const BattleAnalyticsData& battle, const std::string& meta) override;
    void TrackFailed(float seconds, GameFailReason reason, const BattleAnalyticsData& battle,
                     const std::string& meta) override;

private:
    /// With the vehicles that can't fight now.
    std::string AddRepairs(const std::string& meta) const;

    AnalyticsService& analytics;
    const PvpMatchSetup& match;
    // Answers two questions: how many matches there were, and whether a vehicle is ready.
    const PvpDataManager& duels;
    const PlayerVehicleDataManager& vehicles;
    // Supplies the vehicles to go through, owned or not.
    const MetaProgressionConfigProvider& settings;
    // 0 until TrackStarted sets it. The very first duel gets 1.
    int number = 0;
};

} // namespace KV
