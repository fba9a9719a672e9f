#pragma once

#include "engine/inject/Builder.h"
#include "game/core/MatchOutcome.h"
#include "game/levels/LevelsConfig.h"
#include "game/levels/bots/BotDifficultyConfig.h"
#include "game/rehearsal/BotReferee.h"

namespace KV
{

/// For StartGame: there is nobody who could watch adverts or buy anything.
void InstallNoPartners(Builder& builder);

/// A battle that nobody watches. Both sides come as the campaign's opponents of that stage do: with vehicles, health
/// and arsenals by chance, but equally strong.
struct BotBattlePlan
{
    std::shared_ptr<KV::LevelConfig> Level;
    std::shared_ptr<BotDifficultyConfig> Player; // has the player's controls
    std::vector<std::shared_ptr<BotDifficultyConfig>> Opponents;
    int Stage = 1;
    bool PlayerStarts = true;
    float TurnSeconds = 0; // none: as many as anybody likes
};

struct BotBattleReport
{
    MatchOutcome Outcome = MatchOutcome::InProgress;
    BotSide Player, Opponents;
    double Seconds = 0;
    std::vector<std::string> Faults; // what mustn't happen in any battle
};

/// Plays it in the running game, with its level, shots, craters and wrecks. The level stays until the next one.
/// `listener` hears what happens, for people.
Task<BotBattleReport> PlayBotBattleAsync(BotBattlePlan plan, std::function<void(const std::string&)> listener = {});

} // namespace KV
