/*
 * Plays whole games against settings that come from outside: documents of a publisher in a remote
 * folder, a save on disk and entries of the debug panel. Each test builds a PlayedGame, lets time
 * pass, and then asks services, the panel, the log or the sound output what came of it. Folders
 * that are handed to a game are declared before it, so that they outlive it.
 */
#include "engine/audio/AudioMixer.h"
#include "engine/audio/Sounds.h"
#include "engine/core/Files.h"
#include "engine/data/Assets.h"
#include "engine/debug/DebugPanel.h"
#include "engine/host/Folders.h"
#include "engine/scene/Scenes.h"
#include "game/app/AimProcessingChoice.h"
#include "game/common/scenes/SceneUtils.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/core/save/PersistenceManager.h"
#include "game/core/settings/SettingsData.h"
#include "game/levels/LevelEntryPoint.h"
#include "game/levels/LevelScope.h"
#include "game/levels/LevelsConfig.h"
#include "game/levels/LevelsDataManager.h"
#include "game/levels/LoadLevelCommands.h"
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

/// Each of these passes for a document, and nobody could play with what it says.
TEST(Configuration, LeavesEverybodyABattle)
{
    const struct
    {
        std::string Document, Content;
        // The level to look at. Levels above 1 are reached by setting the completed count one
        // lower: with 499 completed levels, the next one to load is number 500.
        int Level;
        std::string Logged;
    } cases[] = {
        {"BotDifficulty",
         R"({"Entries":[{"Key":"Beginner","ArsenalSizeOptions":[{"WeaponTypesCount":2,"Weight":1}]},)"
         R"({"Key":"Recruit","ArsenalSizeOptions":[{"WeaponTypesCount":2,"Weight":1}]}]})",
         1, "No configured arsenal count fits the available limit of 1 weapons."},
        {"OpponentProgression",
         R"({"ProjectileSchedule":[{"ProjectileId":"Shell","StartStage":2,"InclusionWeight":1,"ShotWeight":1}]})", 1,
         "ProjectileSchedule must hold a projectile for stage 1"},
        {"ProjectileMeta", R"({"Entries":[{"Id":"Shell","BaseDamage":0}]})", 1,
         "Invalid projectile progression settings."},
        {"LevelsProgression", R"({"RandomLevels":[]})", 500, ""},
        {"LevelsProgression",
         R"({"NumberedLevels":[{"LevelNumber":1,"Setup":{"LevelId":"Quarry","OpponentPoolKeys":)"
         R"(["Recruits","Recruits","Recruits","Recruits"]}}]})",
         1, "Level 1 has 4 opponents for 1 spawn points."},
    };

    for (const auto& [document, content, level, logged] : cases)
    {
        // Two cases share the name LevelsProgression, so the content tells which one failed.
        SCOPED_TRACE(content);
        const TemporaryFolder remote;
        WriteFile(remote.Path() / (document + ".json"), content);
        PlayedGame game({{"remote-folder", remote.Path()}});
        game.Begin();
        game.Play(5);
        // Five seconds of play have to be enough for the start. ASSERT ends the test here, as the
        // lines below need a level that is there.
        ASSERT_TRUE(game.IsLoaded());
        EXPECT_TRUE(game.log.Contains(logged));
        if (level > 1)
        {
            game.Get<LevelsDataManager>().SetCompletedCount(level - 1);
            game.application.Finish(game.Get<CommandsFactory>().Create<LoadNextLevelCommand>()->ExecuteAsync());
        }
        Scope& services = SceneUtils::TryGetRootComponent<LevelScope>(Scenes::Current().Active())->Services();
        const GameplayRoster& roster = services.Get<LevelEntryPoint>().Roster();
        ASSERT_FALSE(roster.Opponents().empty());
        for (const Ref<GameEntityScope>& entity : roster.Entities())
            EXPECT_FALSE(entity->Resolve<Armament>().Projectiles().empty());
    }
}

TEST(Configuration, KeepsMusicOffAfterACrash)
{
    PlayedGame game;
    game.Begin();
    // Listening is also what moves the game on, 1/60 s at a time. The condition comes before the
    // check, so the step in which loading ends may already have music in it.
    for (float heard = 0; !game.IsLoaded(); heard = game.Listen(1.0 / 60).Peak)
        EXPECT_EQ(heard, 0) << "behind the load screen";
    EXPECT_GT(game.Listen(4).Peak, 0.02f);
    game.Get<SettingsData>().IsMusicEnabled.Set(false);
    game.Get<PersistenceManager>().Save();
    game.KillAndRestart();
    const auto mixer = Assets::Current().Load<AudioMixer>("Configs/AudioMixer");
    mixer->SetLevel(mixer->Sounds.ExposedName, AudioMixer::Silence); // there may be wind
    game.Play(0.5);
    EXPECT_LT(game.Listen(4).Peak, 0.0001f);
    // Silence alone could also mean that nothing is played at all. A click goes through neither of
    // the two quiet channels, so it must be heard.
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
    // This one is not begun: it should show what the first game left, before a start of its own
    // adds anything.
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
        // What is typed and what the option then holds: 0.05 is raised to 0.1, 1.4 lowered to 1.0
        // and -3 raised to 0.0, while 12 and Deutsch stay as typed.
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

    // A reference, so it follows the config from switch to switch, while the copy below holds on
    // to the first OneEuro object. As that stays alive, equal pointers at the end mean the same
    // object and not a new one at the old address.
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
    // Nowhere was appended at the end of the list, so the next level is the first one again.
    EXPECT_EQ(DebugPanel::Current().Read("Levels/LevelsList"), levels.front()->Id());
    EXPECT_EQ(game.Get<UIFrame>().Find<LevelLoadScreen>()->State(), ViewState::Closed);
}

TEST(DebugOptions, EndTheSoundsThatTheyBegan)
{
    PlayedGame game;
    game.BeginAndLoad();
    Sounds::Current().Mixer->Music.Decibels = AudioMixer::Silence;
    // The same entry starts the loop and ends it, so the runs are heard in turn. With the music
    // silent, a peak above 0 comes from the loop.
    for (const bool isHeard : {true, false, true})
    {
        DebugPanel::Current().Run("Play/EngineLoop");
        game.Play(0.2);
        EXPECT_EQ(game.Listen(0.2).Peak > 0, isHeard);
    }
}

} // namespace
