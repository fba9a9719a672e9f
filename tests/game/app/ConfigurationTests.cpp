#include "engine/audio/Sounds.h"
#include "engine/core/Files.h"
#include "engine/data/Assets.h"
#include "engine/debug/DebugPanel.h"
#include "engine/host/Folders.h"
#include "engine/scene/Scenes.h"
#include "game/app/AimProcessingChoice.h"
#include "game/core/save/PersistenceManager.h"
#include "game/core/settings/SettingsData.h"
#include "game/levels/LevelsConfig.h"
#include "tests/game/app/PlayedGame.h"

#include <gtest/gtest.h>

using namespace KV;

namespace
{

TEST(Configuration, ComesFromThePublisherBeforeTheSave)
{
    const TemporaryFolder remote;
    WriteFile(remote.Path() / "Game.json", R"({"AllowMoveDuringOpponentShotPhase":true})");
    PlayedGame game({{"remote-folder", remote.Path()}});
    game.BeginAndLoad();
    EXPECT_EQ(DebugPanel::Current().Read("Gameplay/MovementDuringOpponentShotEnabled"), "True");
    EXPECT_EQ(DebugPanel::Current().Read("Time/Source"), "Server") << "the game has the time from its first start on";
}

TEST(Configuration, KeepsMusicOffAfterACrash)
{
    PlayedGame game;
    game.Begin();
    for (float heard = 0; !game.IsLoaded(); heard = game.Listen(1.0 / 60).Peak)
        EXPECT_EQ(heard, 0) << "behind the load screen";
    EXPECT_GT(game.Listen(4).Peak, 0.02f);
    game.Get<SettingsData>().IsMusicEnabled.Set(false);
    game.Get<PersistenceManager>().Save();
    game.KillAndRestart();
    EXPECT_LT(game.Listen(4).Peak, 0.0001f);
    Sounds::Current().PlayUi(Assets::Current().Load<SoundEvent>("Sounds/UiClick").get());
    EXPECT_GT(game.Listen(0.5).Peak, 0.01f);
}

TEST(Configuration, IsGoneWithTheSaves)
{
    const TemporaryFolder folder;
    {
        PlayedGame game({{"data", folder.Path()}});
        game.BeginAndLoad();
        DebugPanel::Current().Write("Technical/Localization", "Deutsch");
        game.Get<PersistenceManager>().Save();
        DebugPanel::Current().Run("Technical/ClearSaves");
        game.Play(1);
        EXPECT_TRUE(game.application.IsOver());
    }
    PlayedGame game({{"data", folder.Path()}});
    EXPECT_FALSE(game.application.Preferences().Has("startup-locale"));
    EXPECT_FALSE(ReadFile(folder.Path() / "save.jsav"));
}

TEST(DebugOptions, KeepValuesSoundAndSwitchedConfigurationsAsTheyWere)
{
    PlayedGame game;
    game.BeginAndLoad();
    const DebugPanel& panel = DebugPanel::Current();

    const struct
    {
        std::string Path, Entered, Kept;
    } cases[] = {{"Aim/AimFeedbackDegreesPerStep", "0.05", "0.1"},
                 {"Wind/WindyLevelProbability", "1.4", "1.0"},
                 {"Gameplay/AimReturnSpeed", "-3", "0.0"},
                 {"Inventory/Components", "12", "12"},
                 {"Technical/Localization", "Deutsch", "Deutsch"}};

    for (const auto& [path, entered, kept] : cases)
    {
        panel.Write(path, entered);
        EXPECT_EQ(panel.Read(path), kept);
    }

    const std::shared_ptr<IPlayerAimProcessingConfig>& processing = game.Get<ShootingConfig>().AimProcessing;
    panel.Write("Aim/AimProcessing", "OneEuro");
    const auto edited = processing;
    panel.Write("Aim/AimProcessing", "StrokeRails");
    EXPECT_NE(processing, edited);
    panel.Write("Aim/AimProcessing", "OneEuro");
    EXPECT_EQ(processing, edited);
}

TEST(DebugOptions, SwitchToAnotherLevelAndBack)
{
    PlayedGame game;
    game.Begin();
    auto& levels = Assets::Current().Load<LevelsConfig>("Configs/Levels")->Configs;
    levels.push_back(std::make_shared<LevelConfig>("Nowhere")); // it has no scene
    while (!DebugPanel::Current().Has("Levels/LevelsList"))
        game.Play(0.01);
    DebugPanel::Current().Write("Levels/LevelsList", "Nowhere"); // while the game is still starting
    game.Play(4);
    EXPECT_TRUE(game.IsLoaded());
    EXPECT_EQ(DebugPanel::Current().Read("Levels/LevelsList"), "");

    game.Get<UIFrame>().Find<LevelLoadScreen>()->GetViewModel()->TryAgain.Execute(); // the next one in the list
    game.Play(3);
    EXPECT_EQ(DebugPanel::Current().Read("Levels/LevelsList"), levels.front()->Id());
    EXPECT_EQ(game.Get<UIFrame>().Find<LevelLoadScreen>()->State(), ViewState::Closed);
}

TEST(DebugOptions, EndTheSoundsThatTheyBegan)
{
    PlayedGame game;
    game.BeginAndLoad();
    Sounds::Current().Mixer->Music.Decibels = AudioMixer::Silence;
    for (const bool isHeard : {true, false, true})
    {
        DebugPanel::Current().Run("Play/EngineLoop");
        game.Play(0.2);
        EXPECT_EQ(game.Listen(0.2).Peak > 0, isHeard);
    }
}

} // namespace
