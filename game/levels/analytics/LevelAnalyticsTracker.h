#pragma once

#include "engine/inject/Builder.h"
#include "engine/inject/Roles.h"
#include "game/battle/IGameplaySubSystem.h"
#include "game/core/analytics/AnalyticsService.h"

#include <optional>

namespace KV
{

class BattleAnalyticsCollector;
class GameAnalyticsMetaInfoProvider;
class GameplayRoster;
class ILevelAnalyticsReporter;

/// Reports each battle that begins, and once how it has ended: won, lost, or left with the program.
class LevelAnalyticsTracker : public Living, public IGameplaySubSystem, public ITickable, public IDisposable
{
public:
    LevelAnalyticsTracker(const GameplayRoster& roster, BattleAnalyticsCollector& battle,
                          ILevelAnalyticsReporter& reporter, const GameAnalyticsMetaInfoProvider& meta,
                          AnalyticsService& analytics);

    void OnGameplayStarted() override;
    void OnGameplayFinished(MatchOutcome outcome) override;

    /// The beginning of each drive, too.
    void Tick() override;

    void Dispose() override { quitting = {}; }

private:
    /// Without a reason it was won.
    void End(std::optional<GameFailReason> reason);

    const GameplayRoster& roster;
    BattleAnalyticsCollector& battle;
    ILevelAnalyticsReporter& reporter;
    const GameAnalyticsMetaInfoProvider& meta;
    AnalyticsService& analytics;
    std::optional<double> start; // unscaled time
    bool isOver = false, isMoving = false;
    Subscription quitting;
};

/// For the battles of a mode, which adds a reporter of its own.
void InstallLevelAnalytics(Builder& battle);

} // namespace KV
