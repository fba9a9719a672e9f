#include "engine/audio/Sounds.h"
#include "engine/data/Assets.h"
#include "engine/scene/Scenes.h"
#include "game/levels/LevelsConfig.h"
#include "partners/MoravelSdk.h"
#include "tests/game/app/PlayedGame.h"

#include <algorithm>
#include <gtest/gtest.h>

using namespace KV;
using namespace KV::Skarnhold;

namespace
{

bool IsHeard()
{
    return Sounds::Current().ListenerVolume == 1;
}

LevelsConfig& Levels()
{
    return *Assets::Current().Load<LevelsConfig>("Configs/Levels");
}

void ExpectNoComplaints(const PlayedGame& game)
{
    for (const LogEntry& entry : game.log.Entries())
        EXPECT_LT(entry.Level, LogLevel::Warning) << entry.Text;
}

TEST(Start, ShowsAMovingBarAndThenTheFirstLevel)
{
    PlayedGame game;
    game.Begin();
    game.Play(0.2);
    EXPECT_TRUE(game.LoadScreen()->IsVisible());
    EXPECT_FALSE(IsHeard());

    game.Play(3);
    EXPECT_TRUE(game.IsLoaded());
    EXPECT_TRUE(IsHeard());
    EXPECT_FALSE(game.LoadScreen());
    EXPECT_EQ(Scenes::Current().Active().Name(), Levels().Configs.front()->Id());
    EXPECT_TRUE(std::ranges::is_sorted(game.bar));
    EXPECT_GE(game.bar.size(), 8u);
    EXPECT_EQ(game.bar.back(), 1);
    ExpectNoComplaints(game);
}

TEST(Start, GoesOnWithoutThePublisher)
{
    PlayedGame game;
    Partners::MoravelSdk::Current().Behaviour.Starts = false;
    game.Begin();
    game.Play(14.9);
    EXPECT_FALSE(game.IsLoaded());
    game.Play(2);
    EXPECT_TRUE(game.IsLoaded());
}

TEST(Start, StaysOnTheLoadScreenWithoutALevel)
{
    PlayedGame game;
    game.Begin();
    Levels().Configs.front()->SetId("Atlantis");
    game.Play(5);
    EXPECT_TRUE(game.log.Contains("Unable to start loading scene Atlantis."));
    EXPECT_FALSE(game.IsLoaded());
    EXPECT_EQ(game.bar.back(), 1);
    EXPECT_TRUE(game.LoadScreen()->IsVisible());
    EXPECT_TRUE(IsHeard());
}

TEST(Start, EndsAtAStepThatFails)
{
    PlayedGame game;
    game.Begin();
    Levels().Configs.clear();
    game.Play(5);
    EXPECT_TRUE(game.log.Contains("there is no level to play"));
    EXPECT_LT(game.bar.back(), 1);
    EXPECT_TRUE(game.LoadScreen()->IsVisible());
    EXPECT_TRUE(IsHeard());
}

TEST(Start, CanBeLeftAtAnyMoment)
{
    for (const double moment : {0.02, 0.2, 0.5, 0.8, 1.2})
    {
        PlayedGame game;
        game.Begin();
        game.Play(moment);
        game.application.Quit();
        game.application.Step(1.0 / 60);
        EXPECT_TRUE(game.application.IsOver());
        EXPECT_TRUE(IsHeard());
        EXPECT_FALSE(WireboxProvider::Resolve<UIFrame>());
        ExpectNoComplaints(game);
    }
}

} // namespace
