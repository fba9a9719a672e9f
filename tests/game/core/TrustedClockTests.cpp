/*
 * Follows a clock through several runs of the game while the device's time, its uptime and the
 * network change. The fixture plays the device: it starts without a network, keeps one save for
 * all runs, and replaces the TrustedClock on every start. Tests then check which source the clock
 * relies on (Device, Server or Uptime) and what time it gives. Every start and wait moves time
 * forward, so the expected times add up over a whole test.
 */
#include "engine/core/Log.h"
#include "engine/host/Application.h"
#include "engine/net/HttpClient.h"
#include "game/core/clock/TrustedClock.h"
#include "game/core/events/InternetConnection.h"

#include <gtest/gtest.h>

using namespace KV;
using namespace std::chrono_literals;

namespace
{

UtcTime At(std::string_view iso)
{
    return ParseUtc(iso).value();
}

/// A device with its player, the network, and one save file for all runs of the game.
struct TrustedClockLife : testing::Test
{
    TrustedClockLife()
    {
        config->Url = "http://time.test/";
        Application.Device().SetHasNetwork(false);
        SetDeviceClock("2026-01-01T00:00:00Z");
        Clock::Current().SetUptime(1000);
        StartGame();
    }

    // Ends the previous run first, then loads the save after one second has passed. That second is
    // part of the expected times.
    void StartGame()
    {
        if (Game) Game->Dispose();
        Game = std::make_shared<TrustedClock>(*config, Connection);
        (void)Game->OnEntryPointLoading();
        Wait(1);
        Game->Load(Save);
    }

    void SaveGame() { Game->Save(Save); }

    static void SetDeviceClock(std::string_view iso)
    {
        Clock::Current().SetUtcTicks(At(iso).time_since_epoch().count());
    }

    void Wait(double seconds) { Application.Step(seconds / 2), Application.Step(seconds / 2); }

    /// From now on a server answers, with its own idea of the time.
    void Serve(std::string_view iso, int status = 200)
    {
        // The handler copies only the view, not the characters, so the text passed in must outlive
        // the subscription; string literals do. Storing the result in Server ends the previous
        // subscription.
        Server = HttpClient::Current().Serve("time.test", [=](const HttpRequest&) {
            return HttpReply{.Outcome = status < 400 ? HttpOutcome::Success : HttpOutcome::ProtocolError,
                             .Status = status,
                             .Headers = {{"date", ToWebDate(At(iso))}}};
        });
    }

    void Expect(TrustedClockSource source, std::string_view iso) const
    {
        EXPECT_EQ(Game->Source(), source);
        // The tolerance absorbs web dates, which carry whole seconds only, and the frames it takes
        // to get an answer.
        EXPECT_LT(std::chrono::abs(Game->UtcNow() - At(iso)), 3s) << ToIso(Game->UtcNow()) << " instead of " << iso;
    }

    Engine::Application Application;
    std::shared_ptr<TrustedClockConfig> config = std::make_shared<TrustedClockConfig>();
    InternetConnection Connection;
    SaveData Save;
    Subscription Server;
    // Declared last and so released first, before the connection it was given.
    std::shared_ptr<TrustedClock> Game;
};

TEST_F(TrustedClockLife, GoesOnWhateverThePlayerDoesToHisDevice)
{
    Expect(TrustedClockSource::Device, "2026-01-01T00:00:01Z");
    SaveGame();
    // Device time can be set by the player, so it is never saved as an anchor.
    EXPECT_EQ(Save.TrustedClock.AnchorUtcTicks, 0);

    Serve("2026-06-01T12:00:00Z");
    // Long enough for the clock to ask again after its failed first attempt.
    Wait(60);
    Wait(1);
    Expect(TrustedClockSource::Server, "2026-06-01T12:00:01Z");

    SetDeviceClock("2026-01-02T00:00:00Z"); // the player wants tomorrow's chest
    Wait(600);
    // Ten minutes after 12:00:01, although the device's clock has jumped by a day.
    Expect(TrustedClockSource::Server, "2026-06-01T12:10:01Z");
    SaveGame();

    Server.Reset(); // no network any more
    Clock::Current().Skip(Clock::ToTicks(3600));
    StartGame();
    // No server is asked, but the uptime has grown: 12:10:01, one hour of absence and one second
    // for the start give 13:10:02.
    Expect(TrustedClockSource::Uptime, "2026-06-01T13:10:02Z");
    SaveGame();

    // The uptime is now lower than the saved one, which reveals a restart. Only the time since
    // then is certain, so the clock adds these 30 seconds and the second of the start to 13:10:02
    // and gets 13:10:33.
    Clock::Current().SetUptime(30); // the device was off for a while: nobody knows how long
    StartGame();
    Expect(TrustedClockSource::Uptime, "2026-06-01T13:10:33Z");

    // An error page will do, since the time comes from the date header and not from the body.
    Serve("2026-06-03T08:00:00Z", 404);
    StartGame();
    Expect(TrustedClockSource::Server, "2026-06-03T08:00:01Z");

    const std::int64_t anchor = Save.TrustedClock.AnchorUtcTicks;
    Game->DebugOffset += 24h;
    Expect(TrustedClockSource::Server, "2026-06-04T08:00:01Z");
    SaveGame();
    // The offset must not reach the save. From about noon on 1 June to 08:00 on 3 June is at most
    // some 44 hours; with the extra 24 it would exceed 48.
    EXPECT_LT(TimeSpan(Save.TrustedClock.AnchorUtcTicks - anchor), 48h);
}

TEST_F(TrustedClockLife, AsksNobodyWhileOfflineIsSimulated)
{
    Serve("2026-06-01T12:00:00Z");
    Connection.SimulateOffline = true;
    // A server is there to answer, and 300 seconds leave time for several attempts, so staying on
    // Device shows that none was made.
    Wait(300);
    EXPECT_EQ(Game->Source(), TrustedClockSource::Device);
    Connection.SimulateOffline = false;
    Wait(60);
    Wait(1);
    EXPECT_EQ(Game->Source(), TrustedClockSource::Server);
}

TEST_F(TrustedClockLife, TakesNothingFromDamagedSavesAndSilentServers)
{
    // A negative time, the first tick beyond the valid range, and the largest integer, where
    // careless arithmetic would overflow.
    for (const std::int64_t ticks : {std::int64_t(-5), LastTick.count() + 1, std::numeric_limits<std::int64_t>::max()})
    {
        Save.TrustedClock = {ticks, -1};
        Game->Load(Save);
        EXPECT_EQ(Game->Source(), TrustedClockSource::Device) << ticks;
    }
    // Succeeds but carries no date header, so there is no time to take from it. The clock logs
    // this and stays with the device.
    Server = HttpClient::Current().Serve("time.test", [](const HttpRequest&) { return HttpReply{.Status = 200}; });
    const LogCapture log;
    Wait(60);
    Wait(1);
    EXPECT_TRUE(log.Contains("Server time is unavailable: "));
    EXPECT_EQ(Game->Source(), TrustedClockSource::Device);
}

} // namespace
