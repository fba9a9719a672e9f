/*
 * Opens and leaves the demo scene through the debug panel and checks that the level gives way to
 * it and comes back. The level stays loaded but inactive meanwhile, so the tests keep its Scene
 * handle and compare with it afterwards; the demo's own handle must turn invalid.
 */
#include "engine/audio/Sounds.h"
#include "engine/data/Localization.h"
#include "engine/debug/DebugPanel.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Text.h"
#include "game/common/scenes/SceneUtils.h"
#include "game/core/scenes/ScenesManager.h"
#include "tests/game/app/PlayedGame.h"

#include <gtest/gtest.h>

using namespace KV;

namespace
{

/// All that is written on the screen, one below the other.
std::string ReadScreen(const Scene& scene)
{
    std::string all;
    for (const Text* text : SceneUtils::GetAllComponents<Text>(scene))
        all += text->Content.ToText() + "\n";
    return all;
}

TEST(Demo, TakesThePlaceOfTheLevelUntilItIsLeft)
{
    PlayedGame game;
    game.BeginAndLoad();
    Sounds::Current().Mixer->Music.Decibels = AudioMixer::Silence;
    const Scene level = Scenes::Current().Active();
    DebugPanel& panel = DebugPanel::Current();
    panel.Run("Demo/Open");
    game.Play(2);
    const Scene demo = Scenes::Current().Active();
    ASSERT_EQ(demo.Name(), "Demo");
    EXPECT_FALSE(game.Get<ScenesManager>().IsSceneActive(level));

    // x is the left side and y the right one. The factor asks for a clear difference: against 0.05
    // on the right, the left needs more than 0.06. Three seconds pass between the two
    // measurements.
    const Vec2 first = game.Listen(1).Sides; // the tank drives from the left to the right
    game.Play(3);
    const Vec2 second = game.Listen(1).Sides;
    EXPECT_GT(first.x, 1.2f * first.y);
    EXPECT_GT(second.y, 1.2f * second.x);

    panel.Write("Technical/Localization", "English");
    const std::string english = ReadScreen(demo);
    EXPECT_NE(english.find("2 shells have landed"), std::string::npos) << english;
    EXPECT_NE(english.find("InOutElastic"), std::string::npos);
    // No time is played between the two readings, so the count of shells is still 2 and the words
    // alone change.
    panel.Write("Technical/Localization", "Deutsch");
    EXPECT_NE(ReadScreen(demo).find("2 Granaten sind eingeschlagen"), std::string::npos);

    panel.Run("Demo/Leave");
    game.Play(0.5);
    EXPECT_EQ(Scenes::Current().Active(), level);
    EXPECT_TRUE(game.Get<ScenesManager>().IsSceneActive(level));
    EXPECT_FALSE(demo.IsValid());
    EXPECT_EQ(game.Listen(0.5).Peak, 0);
    for (const LogEntry& entry : game.log.Entries())
        EXPECT_LT(entry.Level, LogLevel::Warning) << entry.Text;
}

TEST(SoundsPage, EndsTheLoopsThatItBegan)
{
    PlayedGame game;
    game.BeginAndLoad();
    Sounds::Current().Mixer->Music.Decibels = AudioMixer::Silence;
    // The first run starts the loop, the second ends it and the third starts it again. The music
    // is silent, so a peak above 0 is the loop.
    for (const bool isHeard : {true, false, true})
    {
        DebugPanel::Current().Run("Play/EngineLoop");
        game.Play(0.2);
        EXPECT_EQ(game.Listen(0.2).Peak > 0, isHeard);
    }
}

TEST(Demo, CanBeLeftBeforeItIsThere)
{
    PlayedGame game;
    game.BeginAndLoad();
    const Scene level = Scenes::Current().Active();
    // With 0.0 the demo is left before any time has passed. The rounds share one game, so a round
    // that left something behind would spoil the next.
    for (const double seconds : {0.0, 0.02, 0.05})
    {
        DebugPanel::Current().Run("Demo/Open");
        game.Play(seconds);
        DebugPanel::Current().Run("Demo/Leave");
        game.Play(0.5);
        EXPECT_TRUE(game.Get<ScenesManager>().IsSceneActive(level));
        EXPECT_EQ(Scenes::Current().Active(), level);
        EXPECT_FALSE(Scenes::Current().Find("Demo").IsValid());
    }
}

/// Another level replaces the sleeping one, and the demo with it.
TEST(Demo, GivesWayToAnotherLevel)
{
    PlayedGame game;
    game.BeginAndLoad();
    DebugPanel& panel = DebugPanel::Current();
    panel.Run("Demo/Open");
    game.Play(1);
    panel.Write("Levels/LevelsList", "Millbrook");
    game.Play(3);
    EXPECT_EQ(Scenes::Current().Active().Name(), "Millbrook");
    EXPECT_FALSE(Scenes::Current().Find("Demo").IsValid());
    // The demo must open again over the new level, although it was not left by its own command.
    panel.Run("Demo/Open");
    game.Play(1);
    EXPECT_EQ(Scenes::Current().Active().Name(), "Demo");
}

} // namespace
