/*
 * Lets two bot difficulties play three levels of a campaign under one fixed random seed. Each
 * level is a task that only moves on while the application is stepped, and its result gives the
 * counts of shots and hits to check.
 */
#include "engine/data/Assets.h"
#include "game/rehearsal/BotCampaign.h"
#include "tests/game/app/PlayedGame.h"

#include <gtest/gtest.h>

using namespace KV;

namespace
{

/// The whole game in a few seconds: levels, turns, shots, craters, wrecks.
TEST(BotCampaign, PlaysLevelsToTheirEnds)
{
    PlayedGame game;
    Random random(7);
    const Subscription seed = Random::MakeCurrent(random);
    game.BeginAndLoad();
    const auto load = [](const char* name) { return Assets::Current().Load<BotDifficultyConfig>(name); };
    BotCampaign campaign(load("Configs/Opponents/Ace"), load("Configs/Opponents/Recruit"));
    std::string last;
    for (int i = 0; i < 3; i++)
    {
        const Task<BotBattle> play = campaign.PlayLevelAsync({});
        while (!play.IsDone())
            game.application.Step(1.0 / 50);
        const BotBattle battle = play.Result();
        EXPECT_GT(battle.Player.Hits, 0);
        EXPECT_LE(battle.Player.Shots + battle.Opponents.Shots, 60) << "they can't reach each other";
        // exchange notes the level only after a win, so a lost level may come again, but two wins
        // in a row on one level fail.
        if (battle.IsWon) EXPECT_NE(battle.Level, std::exchange(last, battle.Level));
    }
    for (const LogEntry& entry : game.log.Entries())
        EXPECT_NE(entry.Level, LogLevel::Error) << entry.Text;
}

} // namespace
