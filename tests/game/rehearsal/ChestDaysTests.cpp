/*
 * Simulates forty days of a player who collects daily chests while time zone, clock, network and
 * power change. The variable truth is the real time, which only the simulated server tells; the
 * device's own clock may say something else. Pass moves both on, and Win takes every chest to be
 * had at that moment. One test bounds what a cheat can gain, the other asks for three chests a
 * day, and both run across each change of the hour.
 */
#include "engine/async/Combine.h"
#include "engine/core/Random.h"
#include "engine/host/Application.h"
#include "engine/net/HttpClient.h"
#include "game/meta/chests/DailyChestsService.h"
#include "game/rehearsal/RehearsalStage.h"
#include "game/rehearsal/career/CareerGame.h"

#include <cstdlib>
#include <gtest/gtest.h>

using namespace KV;
using namespace std::chrono_literals;

namespace
{

/// A player who wins whenever that earns him a chest, on a device that he may turn as he likes.
struct ChestDays : testing::TestWithParam<const char*>
{
    ChestDays()
    {
        SetZone("Europe/Berlin");
        Clock::Current().SetUtcTicks(truth.time_since_epoch().count());
        Clock::Current().SetUptime(1000);
        // Asks for the time in each start of the game, so the server has to be there before the
        // Restart below. A retry after 5 seconds still fits into the 6 that pass.
        game.OnDocuments = [this] {
            game.Get<TrustedClockConfig>().Url = "http://time.test/";
            game.Get<TrustedClockConfig>().RetrySeconds = 5;
            Forget(game.Get<TrustedClock>().OnEntryPointLoading());
            Pass(6s);
        };
        SetNetwork(true);
        game.Restart();
    }

    // The zone belongs to the whole process, so it is put back for the tests that follow.
    ~ChestDays() override { SetZone(zone.empty() ? nullptr : zone.c_str()); }

    static void SetZone(const char* name)
    {
        name ? setenv("TZ", name, 1) : unsetenv("TZ");
        tzset();
    }

    void SetNetwork(bool isThere)
    {
        application.Device().SetHasNetwork(isThere);
        // The server answers as long as its subscription is held; an empty one in its place takes
        // it away.
        server = isThere ? HttpClient::Current().Serve("time.test",
                                                       [this](const HttpRequest&) {
                                                           return HttpReply{.Outcome = HttpOutcome::Success,
                                                                            .Status = 200,
                                                                            .Headers = {{"date", ToWebDate(truth)}}};
                                                       })
                         : Subscription();
    }

    /// The game sleeps through all but the last seconds, in which it asks for the time if it must.
    void Pass(std::chrono::seconds time)
    {
        // 15 minutes become a skip of 894 seconds and 6 played ones. Less than 6 seconds would
        // skip backwards.
        Clock::Current().Skip(Clock::ToTicks(static_cast<double>(time.count()) - 6));
        application.Step(6);
        truth += time;
    }

    /// Returns how many chests that brought.
    int Win() const
    {
        auto& chests = game.Get<DailyChestsService>();
        int earned = 0;
        // Earns and opens in turn until no chest is pending, so it returns 0 when the day has
        // nothing more to give.
        for (chests.DebugEarn(); const auto chest = chests.TryGetNextPending(); chests.DebugEarn())
        {
            if (chests.OpenPending(*chest)) chests.ConsumePending(*chest);
            earned++;
        }
        return earned;
    }

    Application application;
    RehearsalStage stage;
    CareerGame game;
    Random random{7};
    // Read before the constructor's body changes the zone.
    std::string zone = std::getenv("TZ") ? std::getenv("TZ") : "";
    const UtcTime begin = *ParseUtc(GetParam());
    UtcTime truth = begin;
    Subscription server;
};

TEST_P(ChestDays, CantBeCheated)
{
    int earned = 0;
    while (truth < begin + 40 * 24h)
    {
        const float chance = random.Value();
        if (chance < 0.1f)
            SetZone(random.Value() < 0.5f ? "Europe/Berlin" : "Pacific/Kiritimati");
        else if (chance < 0.2f)
            SetNetwork(random.Value() < 0.5f);
        else if (chance < 0.3f)
            Clock::Current().SetUtcTicks((truth + random.Range(-900, 900) * 1h).time_since_epoch().count());
        else if (chance < 0.34f)
        {
            truth += random.Range(0, 30) * 1h; // the device is off
            // The uptime starts again from a low value, as after a reboot, so the game can't count
            // on from the one it knew.
            Clock::Current().SetUptime(30);
            game.Restart();
        }
        Pass(random.Range(1, 300) * 1min);
        earned += Win();
        const auto hours = std::chrono::duration<double, std::ratio<3600>>(truth - begin).count();
        // Three chests for each 23 hours, the shortest day when the clocks go forward, and two
        // days to spare: after 46 hours at most 12.
        ASSERT_LE(earned, 3 * (hours / 23 + 2)) << "after " << hours << " hours";
    }
    EXPECT_GE(earned, 3 * 25) << "and still there are chests nearly every day";
}

TEST_P(ChestDays, ComeOncePerDay)
{
    Win();
    Pass(1h); // their first day ends in between
    Win();
    for (UtcTime last = truth; truth < begin + 40 * 24h; last = truth)
    {
        // Shorter than the shortest day, so nothing may have come yet.
        Pass(22h + 30min);
        EXPECT_EQ(Win(), 0) << ToIso(truth);
        int earned = 0;
        // Then looks every quarter of an hour. The longest day has 25 hours, and one such step may
        // pass before the chests are noticed.
        for (; earned == 0 && truth < last + 26h; earned = Win())
            Pass(15min);
        EXPECT_EQ(earned, 3) << ToIso(truth);
        EXPECT_LE(truth - last, 25h + 15min);
    }
}

// Both begin at 20:05 in Berlin, and the forty days after each include one change of the clocks,
// forward in spring and back in autumn.
INSTANTIATE_TEST_SUITE_P(BothChangesOfTheHour, ChestDays,
                         testing::Values("2026-03-10T19:05:00Z", "2026-10-10T18:05:00Z"));

} // namespace
