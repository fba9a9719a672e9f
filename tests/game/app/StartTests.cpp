#include "engine/audio/Sounds.h"
#include "engine/core/Log.h"
#include "engine/data/Assets.h"
#include "engine/host/Application.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/UIFrame.h"
#include "game/app/Game.h"
#include "game/common/WireboxProvider.h"
#include "game/hud/LoadScreens.h"
#include "game/levels/LevelsConfig.h"
#include "partners/MoravelSdk.h"

#include <gtest/gtest.h>

using namespace KV;
using namespace KV::Skarnhold;

namespace
{

class StartTest : public testing::Test
{
protected:
    /// Until the root scope stands, and no further: its start-up has yet to show the load screen.
    void Begin()
    {
        application.Finish(StartGame());
        screen = WireboxProvider::Resolve<GameLoadScreenViewModel>();
        ASSERT_TRUE(screen);
    }

    void Play(double seconds)
    {
        for (const double end = Clock::Current().Now() + seconds;
             Clock::Current().Now() < end && !application.IsOver();)
        {
            application.Step(1.0 / 60);
            const float shown = screen->Progress.Value();
            if (bar.empty() || bar.back() != shown) bar.push_back(shown);
        }
    }

    /// What the log tells of the start, without the publisher's and the asset files' own words.
    bool IsLoaded() const { return log.Contains("ApplicationLoaded"); }

    static bool IsHeard() { return Sounds::Current().ListenerVolume == 1; }

    static UIView* ShownScreen() { return WireboxProvider::Resolve<UIFrame>()->Find<GameLoadScreen>(); }

    static LevelsConfig& Levels() { return *Assets::Current().Load<LevelsConfig>("Configs/Levels"); }

    LogCapture log;
    Application application{{{"moravel-key", "wupridz"}}};
    Ref<GameLoadScreenViewModel> screen;
    std::vector<float> bar; // each place at which it was seen
};

TEST_F(StartTest, ShowsAMovingBarAndThenTheFirstLevel)
{
    Begin();
    Play(0.2);
    ASSERT_TRUE(ShownScreen());
    EXPECT_TRUE(ShownScreen()->IsVisible());
    EXPECT_FALSE(IsHeard());

    Play(3);
    EXPECT_TRUE(IsLoaded());
    EXPECT_TRUE(IsHeard());
    EXPECT_FALSE(ShownScreen());
    EXPECT_EQ(Scenes::Current().Active().Name(), Levels().Configs.front()->Id());
    EXPECT_TRUE(std::ranges::is_sorted(bar));
    EXPECT_GE(bar.size(), 8u);
    EXPECT_EQ(bar.back(), 1);
    for (const LogEntry& entry : log.Entries())
        EXPECT_LT(entry.Level, LogLevel::Warning) << entry.Text;
}

TEST_F(StartTest, GoesOnWithoutThePublisher)
{
    Partners::MoravelSdk::Current().Behaviour.Starts = false;
    Begin();
    Play(14.9);
    EXPECT_FALSE(IsLoaded());
    Play(2);
    EXPECT_TRUE(IsLoaded());
}

TEST_F(StartTest, StaysOnTheLoadScreenWithoutALevel)
{
    Begin();
    Levels().Configs.front()->SetId("Atlantis");
    Play(5);
    EXPECT_TRUE(log.Contains("Unable to start loading scene Atlantis."));
    EXPECT_FALSE(IsLoaded());
    EXPECT_EQ(bar.back(), 1);
    EXPECT_TRUE(ShownScreen()->IsVisible());
    EXPECT_TRUE(IsHeard());
}

TEST_F(StartTest, EndsAtAStepThatFails)
{
    Begin();
    Levels().Configs.clear();
    Play(5);
    EXPECT_TRUE(log.Contains("there is no level to play"));
    EXPECT_LT(bar.back(), 1);
    EXPECT_TRUE(ShownScreen()->IsVisible());
    EXPECT_TRUE(IsHeard());
}

TEST_F(StartTest, CanBeLeftAtAnyMoment)
{
    Begin();
    Play(0.3);
    application.Quit();
    application.Step(1.0 / 60);
    EXPECT_TRUE(application.IsOver());
    EXPECT_TRUE(IsHeard());
    EXPECT_FALSE(WireboxProvider::Resolve<UIFrame>());
    for (const LogEntry& entry : log.Entries())
        EXPECT_LT(entry.Level, LogLevel::Warning) << entry.Text;
}

} // namespace
