#pragma once

#include "engine/host/Application.h"
#include "engine/inject/Builder.h"
#include "game/core/MatchOutcome.h"
#include "game/levels/ResolvedLevelSetup.h"
#include "game/levels/bots/BotDifficultyConfig.h"
#include "game/meta/vehicles/VehicleBuild.h"
#include "game/pvp/PvpMatch.h"
#include "game/rehearsal/BotReferee.h"
#include "game/rehearsal/PlayerBot.h"

namespace KV
{

/// For StartGame: there is nobody who could watch adverts, buy anything or take lessons, and he may drive at once.
void InstallNoPartners(Builder& builder);

/// A battle of the running game without its windows, and with a bot at the player's controls.
struct UnwatchedBattle
{
    std::shared_ptr<KV::LevelConfig> Level;
    std::shared_ptr<EffectiveWindSettings> Wind;
    std::shared_ptr<BotDifficultyConfig> Player;
    Scope::Install Install; // IBattleParticipants, BattleRules, and the IBattleSession whom its end concerns
    DriveHabit Habit = DriveHabit::Sensible; // of the player
};

/// An UnwatchedBattle without any meaning for the player's progress. Both sides come as the campaign's opponents of
/// that stage do: with vehicles, health and arsenals by chance, but equally strong.
struct BotBattlePlan
{
    std::shared_ptr<KV::LevelConfig> Level;
    std::shared_ptr<BotDifficultyConfig> Player; // has the player's controls
    std::vector<std::shared_ptr<BotDifficultyConfig>> Opponents;
    int Stage = 1;
    bool PlayerStarts = true;
    float TurnSeconds = 0;                          // none: as many as anybody likes
    VehicleBuildPointer PlayerBuild, OpponentBuild; // in place of what chance would give them
    DriveHabit Habit = DriveHabit::Sensible;        // of the player
};

struct BotBattleReport
{
    MatchOutcome Outcome = MatchOutcome::InProgress;
    BotSide Player, Opponents;
    double Seconds = 0;
    std::map<std::string, int> Toasts; // that the player has seen, by the entries of their titles
    std::vector<std::string> Faults;   // what mustn't happen in any battle
};

/// Plays it with its level, shots, craters and wrecks. The level stays until the next one. `listener` hears what
/// happens, for people.
Task<BotBattleReport> PlayUnwatchedAsync(UnwatchedBattle battle, BotReferee::Listener listener = {});
Task<BotBattleReport> PlayBotBattleAsync(BotBattlePlan plan, BotReferee::Listener listener = {});

/// The same with chance of its own, from which `draw` takes the plan: a seed plays the same battle whatever was played
/// before, when it is run by PlayOut.
Task<BotBattleReport> PlaySeededBattleAsync(std::uint64_t seed, std::function<BotBattlePlan()> draw,
                                            BotReferee::Listener listener = {});

/// Runs the game until the task has ended, in frames as long as the steps of the physics.
template <class T>
T PlayOut(const Task<T>& task)
{
    while (!task.IsDone())
        Application::Current().Step(1.0 / 50);
    return task.Result();
}

struct BotDuel
{
    PvpMatchPointer Match;
    BotBattleReport Report;
};

/// A duel of the player's present vehicle that counts, with all that it pays. A vehicle in repair is waited for.
Task<BotDuel> PlayDuelAsync(std::shared_ptr<BotDifficultyConfig> player, BotReferee::Listener listener = {});

} // namespace KV
