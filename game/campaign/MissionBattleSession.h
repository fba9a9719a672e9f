#pragma once

#include "game/battle/IBattleSession.h"
#include "game/battle/revive/ReviveDataManager.h"
#include "game/campaign/MissionLevelMode.h"
#include "game/core/save/PersistenceManager.h"
#include "game/levels/opponents/MissionDifficultyService.h"
#include "game/meta/rewards/BattleRewardsService.h"

namespace KV
{

/// A campaign battle as the player's progress sees it: what it pays, and how good the next opponents have to be.
class MissionBattleSession : public IBattleSession
{
public:
    MissionBattleSession(const MissionLevelMode& level, BattleRewardsService& rewards,
                         MissionDifficultyService& difficulty, ReviveDataManager& revives,
                         PersistenceManager& persistence)
        : level(level), rewards(rewards), difficulty(difficulty), revives(revives), persistence(persistence)
    {}

    /// Nothing keeps a mission from beginning.
    bool TryBegin() override
    {
        battleId = rewards.BeginBattle();
        revives.MarkGameStarted();
        persistence.Save();
        return true;
    }

    void Complete(MatchOutcome outcome, MatchEndReason) override
    {
        rewards.CompleteBattle(battleId, outcome);
        difficulty.RecordBattle(level.OpponentPools(), outcome == MatchOutcome::PlayerWon);
        persistence.Save();
    }

private:
    const MissionLevelMode& level;
    BattleRewardsService& rewards;
    MissionDifficultyService& difficulty;
    ReviveDataManager& revives;
    PersistenceManager& persistence;
    std::string battleId;
};

} // namespace KV
