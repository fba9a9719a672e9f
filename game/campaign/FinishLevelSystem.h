#pragma once

#include "engine/inject/Roles.h"
#include "engine/ui/UIFrame.h"
#include "game/battle/IGameplaySubSystem.h"
#include "game/common/CancellationScope.h"
#include "game/levels/GameResultScreen.h"

namespace KV
{

class CommandsFactory;
class LevelsDataManager;
class PersistenceManager;
class RateUsController;

/// Leads from the end of a campaign battle to the next level. A won level counts from the moment in which the outcome
/// is fixed: whoever closes the game while the wreck burns has won all the same.
class FinishLevelSystem : public Living, public IGameplaySubSystem, public IDisposable
{
public:
    FinishLevelSystem(UIFrame& uiFrame, CommandsFactory& commands, LevelsDataManager& levels,
                      PersistenceManager& persistence, const RateUsController& rating,
                      const BattleRewardsService& rewards, const GameResultScreenViewModel::Factory& results)
        : uiFrame(uiFrame), commands(commands), levels(levels), persistence(persistence), rating(rating),
          rewards(rewards), results(results)
    {}

    void OnGameplayOutcomeLatched(MatchOutcome outcome) override;
    void OnGameplayFinished(MatchOutcome outcome) override;

    void Dispose() override { lifetime.Cancel(); }

private:
    Task<> RunAsync(bool hasWon, Token token);
    Task<> ShowResultAsync(bool hasWon, Token token);
    Task<> PresentAsync(std::shared_ptr<GameResultScreenViewModel> result, Token token);

    UIFrame& uiFrame;
    CommandsFactory& commands;
    LevelsDataManager& levels;
    PersistenceManager& persistence;
    const RateUsController& rating;
    const BattleRewardsService& rewards;
    const GameResultScreenViewModel::Factory results;
    bool isFinishing = false;
    CancellationScope lifetime;
};

} // namespace KV
