/*
 * Times one battle, passes its start and its single end to the reporter, and also notes when the
 * player sets off. An end comes from the match outcome or from the application's quitting signal,
 * and both lead to End, which lets only the first one through. The battle's record is frozen there
 * before it is handed over.
 */
#include "game/levels/analytics/LevelAnalyticsTracker.h"

#include "engine/core/Clock.h"
#include "engine/host/Application.h"
#include "game/battle/input/IVehicleInputController.h"
#include "game/levels/analytics/BattleAnalyticsCollector.h"
#include "game/levels/analytics/GameAnalyticsMetaInfoProvider.h"
#include "game/levels/analytics/ILevelAnalyticsReporter.h"

namespace KV
{

// The handler captures this, so the subscription must not outlive the tracker; Dispose drops it.
LevelAnalyticsTracker::LevelAnalyticsTracker(const GameplayRoster& roster, BattleAnalyticsCollector& battle,
                                             ILevelAnalyticsReporter& reporter,
                                             const GameAnalyticsMetaInfoProvider& meta, AnalyticsService& analytics)
    : roster(roster), battle(battle), reporter(reporter), meta(meta), analytics(analytics),
      quitting(Application::Current().Quitting.Subscribe([this] { End(GameFailReason::ApplicationQuit); }))
{}

void LevelAnalyticsTracker::OnGameplayStarted()
{
    if (start || isOver) return;
    start = Clock::Current().UnscaledNow();
    reporter.TrackStarted(meta.MetaInfo());
}

void LevelAnalyticsTracker::OnGameplayFinished(MatchOutcome outcome)
{
    if (outcome == MatchOutcome::PlayerWon) End(std::nullopt);
    if (outcome == MatchOutcome::PlayerLost) End(GameFailReason::Defeat);
}

void LevelAnalyticsTracker::End(std::optional<GameFailReason> reason)
{
    // The order matters: without a start the check stops before the exchange, so isOver stays
    // false and a later start still counts.
    if (!start || std::exchange(isOver, true)) return;
    const auto seconds = static_cast<float>(Clock::Current().UnscaledNow() - *start);
    const BattleAnalyticsData& record = battle.Freeze();
    if (reason)
        reporter.TrackFailed(seconds, *reason, record, meta.MetaInfo());
    else
        reporter.TrackCompleted(seconds, record, meta.MetaInfo());
}

void LevelAnalyticsTracker::Tick()
{
    if (!roster.Player()) return;
    auto& input = roster.Player()->Resolve<IVehicleInputController>();
    // The exchange hands back the state of the tick before, so a held input is tracked once, when
    // it leaves zero.
    const bool wasMoving = std::exchange(isMoving, !Approximately(input.Move().y, 0));
    if (isMoving && !wasMoving) analytics.TrackFeatureUsage(input.IsActive().Value() ? "move_position" : "move_dodge");
}

void InstallLevelAnalytics(Builder& battle)
{
    battle.Add<BattleAnalyticsCollector>().As<IGameplaySubSystem>();
    battle.Add<LevelAnalyticsTracker>().As<IGameplaySubSystem>();
}

} // namespace KV
