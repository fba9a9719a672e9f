#pragma once

#include "game/core/analytics/AnalyticsService.h"
#include "game/levels/analytics/BattleAnalyticsData.h"

namespace KV
{

/// Names a battle as its mode does. `meta` is a JSON object about the player.
class ILevelAnalyticsReporter
{
public:
    virtual ~ILevelAnalyticsReporter() = default;

    virtual void TrackStarted(const std::string& meta) = 0;
    virtual void TrackCompleted(float seconds, const BattleAnalyticsData& battle, const std::string& meta) = 0;
    virtual void TrackFailed(float seconds, GameFailReason reason, const BattleAnalyticsData& battle,
                             const std::string& meta) = 0;
};

} // namespace KV
