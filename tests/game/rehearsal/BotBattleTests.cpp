#include "engine/data/Assets.h"
#include "game/common/WeightedRandom.h"
#include "game/levels/LevelsProgressionConfig.h"
#include "game/levels/opponents/MissionDifficultyService.h"
#include "game/rehearsal/BotBattle.h"
#include "tests/game/app/PlayedGame.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

using namespace KV;

namespace
{

/// The whole game in a few seconds: levels, turns, shots, craters, wrecks.
TEST(BotBattle, EndsByTheRules)
{
    PlayedGame game;
    Random random(7);
    const Subscription seed = Random::MakeCurrent(random);
    game.BeginAndLoad();
    const auto load = [](const char* name) { return Assets::Current().Load<BotDifficultyConfig>(name); };
    const auto ace = load("Configs/Opponents/Ace"), recruit = load("Configs/Opponents/Recruit");
    const LevelsConfig::List& levels = game.Get<LevelsConfig>().Configs;
    for (std::size_t i = 0; i < levels.size(); i += 3) // the tool "battle" plays everywhere
    {
        const auto& level = levels[i];
        SCOPED_TRACE(level->Id());
        const BotBattleReport battle =
            PlayOut(PlayBotBattleAsync({.Level = level, .Player = ace, .Opponents = {recruit}, .Stage = 20}));
        EXPECT_NE(battle.Outcome, MatchOutcome::InProgress);
        EXPECT_GT(battle.Player.Hits, 0);
        for (const std::string& fault : battle.Faults)
            ADD_FAILURE() << fault;
    }
    for (const LogEntry& entry : game.log.Entries())
        EXPECT_NE(entry.Level, LogLevel::Error) << entry.Text;
}

/// Whatever a thumb does with the drive buttons, nobody gets where he can't hit or see anybody, or out of the level.
/// "battle --drive" tries each of them everywhere.
TEST(BotBattle, EndsAlsoWithAPlayerWhoDrivesWithoutSense)
{
    PlayedGame game;
    game.BeginAndLoad();
    const auto gunner = Assets::Current().Load<BotDifficultyConfig>("Configs/Opponents/Gunner");
    int number = 0;
    for (const auto& level : game.Get<LevelsConfig>().Configs)
    {
        constexpr DriveHabit habits[] = {DriveHabit::Forward, DriveHabit::Back, DriveHabit::Chance};
        const DriveHabit habit = habits[number++ % std::size(habits)];
        SCOPED_TRACE(fmt::format("{}, {}", level->Id(), EnumName(habit)));
        const BotBattlePlan plan{.Level = level, .Player = gunner, .Opponents = {gunner}, .Stage = 20, .Habit = habit};
        const BotBattleReport battle = PlayOut(PlaySeededBattleAsync(1, [&] { return plan; }));
        EXPECT_NE(battle.Outcome, MatchOutcome::InProgress);
        EXPECT_LT(battle.Player.Blind, battle.Player.Aiming / 10);
        for (const std::string& fault : battle.Faults)
            ADD_FAILURE() << fault;
    }
}

/// Who wants to see what lies ahead, and lets go then to aim, doesn't learn from his wreck that there was water or a
/// row of barrels. Ice and rope bridges are there to break, and show it: those two places are left out.
TEST(BotBattle, KillsByNothingButShotsWhoeverDrivesOffFirst)
{
    PlayedGame game;
    game.BeginAndLoad();
    const auto gunner = Assets::Current().Load<BotDifficultyConfig>("Configs/Opponents/Gunner");
    for (const NumberedLevelSetup& mission : game.Get<LevelsProgressionConfig>().NumberedLevels)
    {
        const auto& level = mission.Setup.LevelConfig;
        if (level->Id() == "Snowfield" || level->Id() == "Canyon") continue;
        BotBattlePlan plan{
            .Level = level, .Player = gunner, .Stage = mission.LevelNumber, .Habit = DriveHabit::Curious};
        for (const auto& pool : mission.Setup.OpponentPools)
            plan.Opponents.push_back(game.Get<MissionDifficultyService>().Pick(*pool));
        const BotBattleReport battle = PlayOut(PlaySeededBattleAsync(1, [&] { return plan; }));
        for (const auto& [killer, count] : battle.Player.Deaths)
            EXPECT_TRUE(killer == Killer::Shot || killer == Killer::OwnShot) << level->Id() << ": " << EnumName(killer);
    }
}

/// To the last blow, although the second one finds whatever the first has left behind.
TEST(BotBattle, IsPlayedAgainByItsSeed)
{
    PlayedGame game;
    game.BeginAndLoad();
    const auto ace = Assets::Current().Load<BotDifficultyConfig>("Configs/Opponents/Ace");
    const auto play = [&] {
        std::string story;
        (void)PlayOut(PlaySeededBattleAsync(
            54, [&] { return BotBattlePlan{PickAny(game.Get<LevelsConfig>().Configs), ace, {ace}, 10}; },
            [&story](const std::string& line) { story += line + "\n"; }));
        return story;
    };
    const std::string first = play();
    EXPECT_EQ(play(), first);
}

/// Two who always miss would otherwise fire at the same hill until the evening.
TEST(BotBattle, MovesThoseWhoHarmNobody)
{
    PlayedGame game;
    game.BeginAndLoad();
    const auto blind = Assets::Current().Load<BotDifficultyConfig>("Configs/Opponents/Recruit");
    blind->ShotPhases = {{.ShotConfigs = {{.LateralSpread = {6, 6}}}}};
    blind->OwnTurnMovementChance = 0;
    std::string story;
    const auto battle =
        PlayBotBattleAsync({.Level = game.Get<LevelsConfig>().Configs[0], .Player = blind, .Opponents = {blind}},
                           [&story](const std::string& line) { story += line.substr(9, 26) + "\n"; });
    while (!battle.IsDone() && !story.contains("Opponent 1  has driven"))
        game.application.Step(1.0 / 50);
    int shots = 0;
    for (std::size_t at = 0; (at = story.find("Opponent 1  fires", at)) != std::string::npos; at++)
        shots++;
    EXPECT_EQ(shots, 4) << story;
}

} // namespace
