/*
 * Opens and settles a campaign battle in the player's progress. TryBegin obtains a battle id, and
 * Complete hands the same id back to the rewards, so TryBegin has to come first. Between them they
 * also update revives, chests and difficulty.
 */
#pragma once

#include "game/battle/IBattleSession.h"
#include "game/battle/revive/ReviveDataManager.h"
#include "game/campaign/MissionLevelMode.h"
#include "game/core/save/PersistenceManager.h"
#include "game/core/save/SavedChange.h"
#include "game/levels/opponents/MissionDifficultyService.h"
#include "game/meta/chests/DailyChestsService.h"
#include "game/meta/rewards/BattleRewardsService.h"

namespace KV
{

/// A campaign battle as the player's progress sees it: what it pays, and how good the next opponents have to be.
class MissionBattleSession : public IBattleSession
{
public:
    MissionBattleSession(const MissionLevelMode& level, const LevelConfigurator& places, BattleRewardsService& rewards,
                         MissionDifficultyService& difficulty, DailyChestsService& chests, ReviveDataManager& revives,
                         PersistenceManager& persistence)
        : level(level), places(places), rewards(rewards), difficulty(difficulty), chests(chests), revives(revives),
          persistence(persistence)
    {}

    /// Nothing keeps a mission from beginning.
    bool TryBegin() override
    {
        battleId = rewards.BeginBattle();
        revives.MarkGameStarted();
        // Saved at once, after both changes, so neither has to wait for the end of the battle.
        persistence.Save();
        return true;
    }

    void Complete(MatchOutcome outcome, MatchEndReason) override
    {
        // Declared first, so it outlives the chest, reward and difficulty steps below and spans
        // them as one change.
        const SavedChange all(persistence, "A battle was settled, but saving failed: {0}");
        const bool hasWon = outcome == MatchOutcome::PlayerWon;
        // A daily chest can be earned only by a win, while the reward and the difficulty are
        // settled for other outcomes too.
        if (hasWon) chests.TryEarn();
        rewards.CompleteBattle(battleId, outcome);
        // Takes the pools cut to the spawn points, so opponents for whom there was no room do not
        // count.
        difficulty.RecordBattle(level.OpponentPoolsIn(places), hasWon);
    }

private:
    const MissionLevelMode& level;
    const LevelConfigurator& places;
    BattleRewardsService& rewards;
    MissionDifficultyService& difficulty;
    DailyChestsService& chests;
    ReviveDataManager& revives;
    PersistenceManager& persistence;
    // Empty until TryBegin has run.
    std::string battleId;
};

} // namespace KV
