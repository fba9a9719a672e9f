/*
 * Checks the conversion between UTC moments, local times and their texts against fixed expected
 * strings. Moments are counts of ticks, and reading and printing go through the ISO and web date
 * functions, so most checks compare texts. Local results depend on the TZ variable of the process,
 * so tests that need a zone hold a ZoneForTest for as long as they convert. That object changes
 * state shared by the whole process, so two of them must end in reverse order.
 */
#include "engine/core/DateTime.h"

#include <cstdlib>
#include <gtest/gtest.h>

namespace Engine
{

namespace
{

/// Puts the device into another zone for a while.
class ZoneForTest
{
public:
    // Keeps a copy of the old value, because the pointer from getenv may no longer hold it once
    // setenv has run.
    explicit ZoneForTest(const char* zone)
    {
        if (const char* now = std::getenv("TZ")) before = now;
        setenv("TZ", zone, 1);
    }

    ~ZoneForTest()
    {
        // An unset TZ and an empty one mean different things to the C library, so a variable that
        // was absent is removed again instead of being set to "".
        if (before)
            setenv("TZ", before->c_str(), 1);
        else
            unsetenv("TZ");
    }

private:
    std::optional<std::string> before;
};

// POSIX rules, which need no zone database. Signs count westwards, so CET-1 is one hour ahead of
// UTC. Summer time runs from the last Sunday of March at 02:00 to the last Sunday of October at
// 03:00.
constexpr const char* Berlin = "CET-1CEST,M3.5.0,M10.5.0/3";
constexpr const char* NewYork = "EST5EDT,M3.2.0,M11.1.0";

TEST(DateTime, CountsFromTheFirstDay)
{
    EXPECT_EQ(ToIso(UtcTime()), "0001-01-01T00:00:00Z");
    // Ticks last 100 ns: the 719,162 days before 1970 times 86,400 seconds times 10,000,000 give
    // this number.
    EXPECT_EQ(ParseUtc("1970-01-01T00:00:00Z")->time_since_epoch().count(), 621'355'968'000'000'000);
    EXPECT_EQ(ToIso(UtcTime(LastTick)), "9999-12-31T23:59:59.9999999Z");
    // The fraction .7 is cut off, not rounded up to second 10.
    EXPECT_EQ(FormatTime("MM/dd/yyyy HH:mm:ss", *ParseUtc("2024-02-29T13:05:09.7Z")), "02/29/2024 13:05:09");
}

TEST(DateTime, FollowsTheClockChanges)
{
    // Local times inside the skipped hour all land on the moment of the change, so 02:45:00.5
    // becomes 01:00 UTC and reads back as 03:00. A time that comes twice means its first pass:
    // 02:30 at two hours ahead is 00:30 UTC. Results beyond either end of the calendar stop at
    // that end, which is why the last two rows don't read back as they were written.
    struct
    {
        const char *Zone, *Local, *Utc, *LocalAgain;
    } cases[] = {
        {Berlin, "2026-01-15T12:00:00", "2026-01-15T11:00:00Z", "2026-01-15T12:00:00"},
        {Berlin, "2026-03-29T01:59:59.5", "2026-03-29T00:59:59.5Z", "2026-03-29T01:59:59.5"},
        {Berlin, "2026-03-29T02:00:00", "2026-03-29T01:00:00Z", "2026-03-29T03:00:00"}, // skipped
        {Berlin, "2026-03-29T02:45:00.5", "2026-03-29T01:00:00Z", "2026-03-29T03:00:00"},
        {Berlin, "2026-03-29T03:00:00", "2026-03-29T01:00:00Z", "2026-03-29T03:00:00"},
        {Berlin, "2026-10-25T02:30:00", "2026-10-25T00:30:00Z", "2026-10-25T02:30:00"}, // comes twice
        {Berlin, "2026-10-25T03:00:00", "2026-10-25T02:00:00Z", "2026-10-25T03:00:00"},
        {NewYork, "2026-03-08T02:30:00", "2026-03-08T07:00:00Z", "2026-03-08T03:00:00"},
        {NewYork, "2026-11-01T01:30:00", "2026-11-01T05:30:00Z", "2026-11-01T01:30:00"},
        {NewYork, "9999-12-31T23:00:00", "9999-12-31T23:59:59.9999999Z", "9999-12-31T18:59:59.9999999"},
        {Berlin, "0001-01-01T00:30:00", "0001-01-01T00:00:00Z", "0001-01-01T01:00:00"},
    };

    for (const auto& [zone, local, utc, again] : cases)
    {
        const ZoneForTest inZone(zone);
        const UtcTime moment = ToUtc(*ParseLocal(local));
        EXPECT_EQ(ToIso(moment), utc) << local;
        EXPECT_EQ(ToIso(ToLocal(moment)), again) << local;
    }
}

TEST(DateTime, ReadsAllFormsOfIso)
{
    const ZoneForTest zone(Berlin);

    // An offset is subtracted, so 12:00+05:30 is 06:30 UTC, and the eighth digit of a fraction is
    // dropped. Text without an offset is local: noon in a Berlin July is 10:00 UTC, and a bare
    // date is local midnight, 22:00 the day before.
    struct
    {
        const char *Text, *Utc;
    } cases[] = {
        {"2026-07-01T12:00:00Z", "2026-07-01T12:00:00Z"},
        {"2026-07-01T12:00:00.12345678+05:30", "2026-07-01T06:30:00.1234567Z"},
        {"2026-07-01 12:00-0200", "2026-07-01T14:00:00Z"},
        {"2026-07-01T12:00:00", "2026-07-01T10:00:00Z"},
        {"2026-07-01", "2026-06-30T22:00:00Z"},
    };

    for (const auto& [text, utc] : cases)
        EXPECT_EQ(ToIso(ParseUtc(text).value()), utc) << text;
    EXPECT_EQ(ToIso(ParseLocal("2026-07-01T12:00:00Z").value()), "2026-07-01T14:00:00");

    for (const char* bad :
         {"", "2026", "2026-02-29", "2026-13-01", "0000-01-01", "2026-07-01T24:00:00", "2026-07-01T12:00:00.",
          "2026-07-01T12:00:00Zz", "2026-07-01T12:00:60", "26-07-01", "2026-07-01Z", "2026-07-01T12"})
        EXPECT_FALSE(ParseUtc(bad)) << bad;
}

TEST(DateTime, ReadsTheDateOfAWebReply)
{
    EXPECT_EQ(ToIso(ParseWebDate("Sun, 06 Nov 1994 08:49:37 GMT").value()), "1994-11-06T08:49:37Z");
    EXPECT_EQ(ToIso(ParseWebDate("Thu, 29 Feb 2024 23:59:59 GMT").value()), "2024-02-29T23:59:59Z");
    // The weekday has to fit the date. Friday would fit a 30 February 2024, as the 29th was a
    // Thursday, so that text must fail on the day itself.
    for (const char* bad :
         {"", "Mon, 06 Nov 1994 08:49:37 GMT", "Sun, 6 Nov 1994 08:49:37 GMT", "Sunday, 06-Nov-94 08:49:37 GMT",
          "Sun, 06 Nov 1994 08:49:37 CET", "Sun, 06 Nov 1994 08:49:37 GMT ", "Fri, 30 Feb 2024 00:00:00 GMT"})
        EXPECT_FALSE(ParseWebDate(bad)) << bad;
    for (const char* date : {"Sun, 06 Nov 1994 08:49:37 GMT", "Thu, 29 Feb 2024 23:59:59 GMT"})
        EXPECT_EQ(ToWebDate(ParseWebDate(date).value()), date);
}

} // namespace
} // namespace Engine
