/*
 * Registers what sets a duel apart from other levels. ConfigureLevel provides the match, its
 * rules, the fighters, the session and the systems for beginning and finishing, while
 * ConfigureGameplay adds what observes the battle: absence, figures and reports.
 */
#include "game/pvp/battle/PvpLevelMode.h"

#include "game/levels/analytics/LevelAnalyticsTracker.h"
#include "game/pvp/battle/PvpAbsenceSystem.h"
#include "game/pvp/battle/PvpBattleAnalyticsCollector.h"
#include "game/pvp/battle/PvpBattleParticipants.h"
#include "game/pvp/battle/PvpBattleSession.h"
#include "game/pvp/battle/PvpBattleStartSystem.h"
#include "game/pvp/battle/PvpFinishSystem.h"
#include "game/pvp/battle/PvpLevelAnalyticsReporter.h"

namespace KV
{

BattleRules PvpLevelMode::RulesOf(const PvpConfig& config, const PvpMatchSetup& match)
{
    // Designated initialisers have to follow the order of declaration in BattleRules, and a rule
    // not named here keeps its default.
    return {.PlayerStarts = match.PlayerStarts,
            .ReviveEnabled = false,
            .TurnDurationSeconds = config.TurnDurationSeconds,
            .TurnWarningSeconds = config.TurnWarningSeconds,
            .MaxRounds = config.MaxRounds,
            .SkippedTurnDurationSeconds = config.SkippedTurnDurationSeconds,
            .MaxSkippedTurns = config.MaxSkippedTurns};
}

void PvpLevelMode::ConfigureLevel(Builder& level)
{
    // Hands over a copy of the setup, not a reference to the one this mode holds.
    level.Use(auto(*match));
    // The factory captures its own pointer instead of this mode, and reads the config only when
    // the rules are made.
    level.Make<BattleRules>([match = match](Scope& scope) {
        return std::make_unique<BattleRules>(RulesOf(scope.Get<PvpConfig>(), *match));
    });
    level.Add<PvpBattleParticipants>().As<IBattleParticipants>();
    // The start and finish systems ask for PvpBattleSession itself, since they need IsBegun and
    // Result.
    level.Add<PvpBattleSession>().As<IBattleSession>();
    level.Add<PvpBattleStartSystem>();
    level.Add<PvpFinishSystem>().As<IGameplaySubSystem>();
}

void PvpLevelMode::ConfigureGameplay(Builder& battle)
{
    battle.Add<PvpAbsenceSystem>().As<IGameplaySubSystem>();
    battle.Add<PvpBattleAnalyticsCollector>().As<IGameplaySubSystem>();
    battle.Add<PvpLevelAnalyticsReporter>().As<ILevelAnalyticsReporter>();
    InstallLevelAnalytics(battle);
}

} // namespace KV
