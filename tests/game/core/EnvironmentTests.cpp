/*
 * Tests the services that deal with the surroundings of the game: focus and pause events,
 * reachable servers, audio volumes and the tap counter for the debug panel. The tests set the
 * outside state through the application or a Current() object, call a service and read the effect
 * back. In the first test the container brings the event handler and its listeners together; the
 * others call their service directly.
 */
#include "engine/audio/Sounds.h"
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/debug/DebugPanel.h"
#include "engine/host/Application.h"
#include "engine/inject/Builder.h"
#include "engine/net/HttpClient.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/debug/DebugModeInitializer.h"
#include "game/core/events/ApplicationAbsenceTracker.h"
#include "game/core/events/ApplicationEventsHandler.h"
#include "game/core/events/InternetConnection.h"

#include <gtest/gtest.h>

using namespace KV;
using namespace std::chrono_literals;

namespace
{

// Fails on both events so that the test can see whether the listeners beside it are still called.
struct Moody : IApplicationFocusable, IApplicationPausable
{
    void OnApplicationFocus(bool) override { throw InvalidOperationError("Not now."); }

    void OnApplicationPause(bool) override { throw InvalidOperationError("Not now."); }
};

/// Stands for the one that saves.
struct Keeper : IApplicationFocusable
{
    int Saves = 0;

    // Adds 1 when focus is lost and 0 when it comes back.
    void OnApplicationFocus(bool hasFocus) override { Saves += !hasFocus; }
};

TEST(ApplicationEvents, ReachEverybodyAfterOneHasFailed)
{
    const LogCapture log;
    Application application;
    Scope& scope = application.Services().CreateChild([](Builder& builder) {
        builder.Add<ApplicationEventsHandler>();
        builder.Add<Moody>().As<IApplicationFocusable, IApplicationPausable>();
        builder.Add<Keeper>().As<IApplicationFocusable>();
        builder.Add<ApplicationAbsenceTracker>().As<IApplicationPausable>();
    });
    std::vector<TimeSpan> absences;
    const Subscription returned =
        scope.Get<ApplicationAbsenceTracker>().Returned.Subscribe([&](TimeSpan away) { absences.push_back(away); });
    application.SimulateAbsence(90);
    EXPECT_EQ(scope.Get<Keeper>().Saves, 1);
    EXPECT_EQ(absences, std::vector<TimeSpan>{90s});
    EXPECT_TRUE(log.Contains("Not now."));
}

TEST(ApplicationEvents, CountAnAbsenceFromTheFirstPause)
{
    Application application;
    ApplicationAbsenceTracker tracker;
    // Minus one tells "not called" from an absence of 0.
    TimeSpan away{-1};
    const Subscription returned = tracker.Returned.Subscribe([&](TimeSpan span) { away = span; });
    tracker.OnApplicationPause(false);
    EXPECT_EQ(away.count(), -1) << "nobody had left";
    // The second pause must not restart the count: 10 + 10 seconds make 20, not the 10 since the
    // later one.
    for (int i = 0; i < 2; i++)
    {
        tracker.OnApplicationPause(true);
        application.Step(10);
    }
    tracker.OnApplicationPause(false);
    EXPECT_EQ(away, 20s);
    tracker.OnApplicationPause(true);
    // The uptime is now lower than at the pause, which would make a negative span; the tracker
    // reports 0 instead.
    Clock::Current().SetUptime(1); // the device was started anew
    tracker.OnApplicationPause(false);
    EXPECT_EQ(away, 0s);
}

TEST(InternetConnection, IsThereOnATrainForServersInsideTheProgram)
{
    Application application;
    application.Device().SetHasNetwork(false);
    const Subscription server =
        HttpClient::Current().Serve("server.internal", [](const HttpRequest&) { return HttpReply(); });
    InternetConnection connection;
    EXPECT_TRUE(connection.IsAvailable("http://server.internal/"));
    EXPECT_FALSE(connection.IsAvailable("https://server.example/"));
    application.Device().SetHasNetwork(true);
    EXPECT_TRUE(connection.IsAvailable("https://server.example/"));
    // Overrules both the network and the servers inside the program.
    connection.SimulateOffline = true;
    EXPECT_FALSE(connection.IsAvailable("http://server.internal/"));
    EXPECT_FALSE(connection.IsAvailable("https://server.example/"));
}

TEST(AudioManager, MutesGroupsAndPausesEverythingWithoutMixingThemUp)
{
    Application application;
    const auto mixer = std::make_shared<AudioMixer>(), other = std::make_shared<AudioMixer>();
    mixer->Sounds.Decibels = -3;
    mixer->Music.Decibels = -9;
    // Differs from the name in the config, so muting the music has to leave this mixer at 0.
    other->Music.ExposedName = "Voices";
    AudioConfig config;
    config.SoundsVolumeExposedVariableName = "SoundsVolume";
    config.MusicVolumeExposedVariableName = "MusicVolume";
    config.UiVolumeExposedVariableName = "UiVolume";
    config.AudioMixers = {mixer, nullptr, other}; // one has no file

    AudioManager audio(config), first(config), second(config); // the latter two only hold a pause
    const float& volume = Sounds::Current().ListenerVolume;
    // A pause belongs to whoever asked for it: the volume returns once both have let go.
    audio.PauseAll(first);
    audio.PauseAll(second);
    audio.MuteMusic(true);
    audio.UnpauseAll(first);
    EXPECT_EQ(volume, 0);
    audio.UnpauseAll(second);
    EXPECT_EQ(volume, 1);
    EXPECT_EQ(mixer->Music.Decibels, -81);
    EXPECT_EQ(other->Music.Decibels, 0);
    EXPECT_EQ(mixer->Sounds.Decibels, -3);
    audio.MuteSounds(true);
    audio.MuteSounds(false);
    // Unmuting brings back the -9 set at the start rather than 0, so the level must survive the
    // muting.
    audio.MuteMusic(false);
    EXPECT_EQ(mixer->Sounds.Decibels, -3);
    EXPECT_EQ(mixer->Music.Decibels, -9);
}

TEST(DebugMode, ListensAfterTwentyTaps)
{
    Application application;
    bool& isEnabled = DebugPanel::Current().TriggerEnabled;
    isEnabled = false; // as in a player's build
    DebugModeInitializer gate;
    const LogCapture log;
    // The 20th call turns the trigger on in silence; the 21st is the first to write to the log.
    for (int i = 0; i < 19; i++)
        gate.Activate();
    EXPECT_FALSE(isEnabled);
    gate.Activate();
    EXPECT_TRUE(isEnabled);
    EXPECT_TRUE(log.Entries().empty());
    gate.Activate();
    EXPECT_TRUE(log.Contains("Developer mode activated"));
}

} // namespace
