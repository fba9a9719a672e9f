/*
 * Wires up a campaign level in two steps: ConfigureLevel registers the participants, the session,
 * the start and the finish, and ConfigureGameplay adds the revive offer, analytics and battle
 * tutorials. It also matches the opponent pools to the places that a level has.
 */
#include "game/campaign/MissionLevelMode.h"

#include "game/battle/BattleRules.h"
#include "game/campaign/FinishLevelSystem.h"
#include "game/campaign/MissionBattleParticipants.h"
#include "game/campaign/MissionBattleSession.h"
#include "game/campaign/MissionLevelAnalyticsReporter.h"
#include "game/campaign/StartGameplaySystem.h"
#include "game/combat/level/LevelConfigurator.h"
#include "game/levels/analytics/LevelAnalyticsTracker.h"
#include "game/shop/revive/TryShowReviveCommand.h"
#include "game/tutorials/InstallTutorials.h"

namespace KV
{

MissionLevelMode::Pools MissionLevelMode::OpponentPoolsIn(const LevelConfigurator& places) const
{
    Pools pools = opponentPools;
    // Keeps the first pools: five pools with three spawn points leave three. With more spawn
    // points than pools nothing is added, so no null pools arise.
    pools.resize(std::min(pools.size(), places.OpponentSpawns().size()));
    return pools;
}

void MissionLevelMode::ConfigureLevel(Builder& level)
{
    // Handed over by reference, so what is built here shares this very object, which has to
    // outlive it.
    level.Use(std::ref(*this));
    level.Use(BattleRules());
    level.Add<MissionBattleParticipants>().As<IBattleParticipants>();
    level.Add<MissionBattleSession>().As<IBattleSession>();
    level.Add<StartGameplayScreenViewModel>();
    level.Add<StartGameplaySystem>().As<IPreBattle>();
    level.Add<FinishLevelSystem>().As<IGameplaySubSystem>();
    InstallMenuTutorials(level);
}

void MissionLevelMode::ConfigureGameplay(Builder& battle)
{
    battle.Add<TryShowReviveCommand>().As<IReviveOffer>();
    battle.Add<MissionLevelAnalyticsReporter>().As<ILevelAnalyticsReporter>();
    InstallLevelAnalytics(battle);
    InstallBattleTutorials(battle);
}

} // namespace KV
