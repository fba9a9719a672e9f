#include "game/core/clock/DailyReset.h"

#include <cstdlib>
#include <gtest/gtest.h>

using namespace KV;

namespace
{

struct TimeZone
{
    explicit TimeZone(const char* name) { setenv("TZ", name, 1); }

    ~TimeZone() { unsetenv("TZ"); }
};

TEST(DailyReset, ComesOnceADayByThePlayersClockWhateverHeDoesToIt)
{
    const struct
    {
        const char *Zone, *Now, *Previous;
        DailyTimeData Time;
        const char* Reset;
    } cases[] = {
        {"UTC", "2026-05-01T02:59:59Z", "", {3}, "2026-05-01T03:00:00Z"},
        {"UTC", "2026-05-01T03:00:00Z", "", {3}, "2026-05-02T03:00:00Z"},
        {"UTC", "2026-05-01T03:05:00Z", "2026-05-01T03:00:00Z", {3}, "2026-05-02T03:00:00Z"},
        {"UTC", "2026-05-01T00:00:00Z", "", {24}, "2026-05-02T00:00:00Z"}, // no time of day: midnight
        {"Europe/Berlin", "2026-05-01T03:05:00Z", "2026-05-01T01:00:00Z", {3}, "2026-05-02T01:00:00Z"},
        // An hour to the west since the last reset: it is 2:05 there, and 3 o'clock would come again.
        {"Europe/London", "2026-05-01T01:05:00Z", "2026-05-01T01:00:00Z", {3}, "2026-05-02T02:00:00Z"},
        // 2:30 is skipped in spring, and comes twice in autumn.
        {"Europe/Berlin", "2026-03-29T00:00:00Z", "", {2, 30}, "2026-03-29T01:00:00Z"},
        {"Europe/Berlin", "2026-10-25T00:40:00Z", "2026-10-25T00:30:00Z", {2, 30}, "2026-10-26T01:30:00Z"},
        {"Europe/Berlin", "2026-10-25T01:10:00Z", "", {2, 30}, "2026-10-26T01:30:00Z"},
        // Away for weeks.
        {"UTC", "2026-05-20T12:00:00Z", "2026-05-01T03:00:00Z", {3}, "2026-05-21T03:00:00Z"},
    };

    for (const auto& test : cases)
    {
        const TimeZone zone(test.Zone);
        const UtcTime previous = ParseUtc(test.Previous).value_or(UtcTime());
        EXPECT_EQ(ToIso(FindReset(*ParseUtc(test.Now), test.Time, previous)), test.Reset)
            << test.Zone << " " << test.Now;
    }
}

} // namespace
