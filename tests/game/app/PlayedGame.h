#pragma once

#include "engine/audio/SoundRecording.h"
#include "engine/core/Log.h"
#include "engine/data/Assets.h"
#include "engine/host/Application.h"
#include "engine/host/Folders.h"
#include "engine/ui/UIFrame.h"
#include "game/app/Game.h"
#include "game/campaign/StartGameplayScreen.h"
#include "game/combat/wind/WindConfig.h"
#include "game/common/WireboxProvider.h"
#include "game/core/GameConfig.h"
#include "game/hud/LoadScreens.h"
#include "game/tutorials/TutorialsConfig.h"
#include "saves/JsonSaveHandler.h"

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <gtest/gtest.h>
#include <memory>
#include <vector>

namespace KV
{

struct Loudness
{
    float Peak = 0; // the loudest moment
    Vec2 Sides;     // all of it, on the left and on the right
};

/// The whole game on a stepped clock. Unless it is said otherwise, the player of a new game knows his way, and all is
/// open to him.
class PlayedGame
{
public:
    /// Needs all lessons, and gets to things one after the other.
    bool IsNewcomer = false;
    double Frame = 1.0 / 60; // seconds

    explicit PlayedGame(Settings settings = {}) : application(WithKeys(std::move(settings))) {}

    /// Until the root scope stands, and no further: the load screen is about to come.
    void Begin(Scope::Install install = {})
    {
        application.Finish(StartGame([&](Builder& builder) {
            if (!IsNewcomer) OpenAll();
            if (install) install(builder);
        }));
    }

    void Play(double seconds)
    {
        const double end = Clock::Current().Now() + seconds;
        while (Clock::Current().Now() < end && !application.IsOver())
        {
            application.Step(Frame);
            NoteBar();
        }
    }

    /// A battle may take ten minutes.
    void PlayThrough(const Task<>& battle)
    {
        for (int i = 0; i < 600 && !battle.IsDone(); i++)
            Play(1);
        ASSERT_TRUE(battle.IsDone());
        battle.Result();
    }

    /// Plays on, and tells how loud it was.
    Loudness Listen(double seconds)
    {
        const SoundRecording recording;
        Play(seconds);
        Loudness heard;
        for (int i = 0; const float sample : recording.Samples())
        {
            heard.Peak = std::max(heard.Peak, std::abs(sample));
            heard.Sides[i++ % 2] += std::abs(sample);
        }
        return heard;
    }

    void BeginAndLoad(Scope::Install install = {})
    {
        Begin(std::move(install));
        Load();
    }

    /// The rest of the start.
    void Load()
    {
        while (!IsLoaded())
            Play(0.1);
    }

    /// What this window shows, as soon as the player can touch it; null when it hasn't come within a minute.
    template <class Screen>
    auto WaitFor()
    {
        const auto model = [] {
            auto* const screen = dynamic_cast<Screen*>(Get<UIFrame>().Current());
            return screen && screen->IsInteractable() ? screen->GetViewModel() : nullptr;
        };
        for (int frame = 0; !model() && frame < 60 * 60; frame++)
            Play(1.0 / 60);
        return model();
    }

    /// From the start screen, which lets nobody begin before the level is ready.
    void StartBattle()
    {
        const auto start = WaitFor<StartGameplayScreen>();
        while (!start->StartGameplay.CanExecute().Value())
            Play(0.1);
        start->StartGameplay.Execute();
        Play(3);
    }

    /// Killed now, with what it has saved on the disk, and started again from there. All that belonged to the old one
    /// is gone.
    void KillAndRestart()
    {
        auto copy = std::make_unique<TemporaryFolder>();
        Get<Durabel::JsonSaveHandler>().CompletePendingWrites();
        std::filesystem::copy(application.DataFolder(), copy->Path(), std::filesystem::copy_options::recursive);
        Settings settings = application.Settings();
        settings.Set("data", copy->Path());
        std::destroy_at(&log);
        std::destroy_at(&application);
        std::construct_at(&application, std::move(settings));
        std::construct_at(&log);
        disk = std::move(copy);
        BeginAndLoad();
    }

    bool IsLoaded() const { return log.Contains("ApplicationLoaded"); }

    template <class T>
    static T& Get()
    {
        return *WireboxProvider::Resolve<T>();
    }

    /// Null once it was taken away.
    static UIView* LoadScreen() { return Get<UIFrame>().Find<GameLoadScreen>(); }

    std::unique_ptr<TemporaryFolder> disk; // of a game that was started again
    Application application;
    LogCapture log;         // ends before the game: an error of its last moments fails the test
    std::vector<float> bar; // each place at which the load screen's bar was seen

private:
    void OpenAll()
    {
        const auto game = Assets::Current().Load<GameConfig>("Configs/Game");
        game->StartGameplayScreenRestrictions.clear();
        game->MovementAvailabilityRestrictions.clear();
        Assets::Current().Load<WindConfig>("Configs/Wind")->ActivityRestrictions.clear();
        Assets::Current().Load<TutorialsConfig>("Configs/Tutorials")->Tutorials.clear();
    }

    static Settings WithKeys(Settings settings)
    {
        settings.Set("moravel-key", "wupridz");
        settings.Set("save-key", "7%");
        return settings;
    }

    void NoteBar()
    {
        const auto* screen = WireboxProvider::Resolve<GameLoadScreenViewModel>();
        if (screen && (bar.empty() || bar.back() != screen->Progress.Value())) bar.push_back(screen->Progress.Value());
    }
};

} // namespace KV
