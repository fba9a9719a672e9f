/*
 * Passes the start, completion and failure of a campaign level on to the analytics service. Each
 * event carries the level config's id as its name, the level number, the caller's meta and a fixed
 * campaign context; the two that end a level add the time and the battle data.
 */
#pragma once

#include "game/campaign/MissionLevelMode.h"
#include "game/levels/ResolvedLevelSetup.h"
#include "game/levels/analytics/ILevelAnalyticsReporter.h"

namespace KV
{

/// A battle of the campaign is a level with its number.
class MissionLevelAnalyticsReporter : public ILevelAnalyticsReporter
{
public:
    MissionLevelAnalyticsReporter(AnalyticsService& analytics, const MissionLevelMode& mode,
                                  const ResolvedLevelSetup& setup)
        : analytics(analytics), mode(mode), setup(setup)
    {}

    void TrackStarted(const std::string& meta) override
    {
        analytics.TrackLevelStart(Name(), mode.LevelNumber(), meta, Context);
    }

    void TrackCompleted(float seconds, const BattleAnalyticsData& battle, const std::string& meta) override
    {
        // The battle data is written as JSON with the same report settings as for a failed level,
        // so both have the same form.
        analytics.TrackLevelCompletion(Name(), mode.LevelNumber(), seconds, WriteJson(battle, Json::Report), meta,
                                       Context);
    }

    void TrackFailed(float seconds, GameFailReason reason, const BattleAnalyticsData& battle,
                     const std::string& meta) override
    {
        analytics.TrackLevelFail(Name(), mode.LevelNumber(), seconds, reason, WriteJson(battle, Json::Report), meta,
                                 Context);
    }

private:
    static constexpr std::string_view Context = R"({"m":"campaign"})";

    // Read from the setup at each call, and needs its LevelConfig to be set.
    std::string_view Name() const { return setup.LevelConfig->Id(); }

    AnalyticsService& analytics;
    const MissionLevelMode& mode;
    const ResolvedLevelSetup& setup;
};

} // namespace KV
