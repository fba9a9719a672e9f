/*
 * Converts between moments, local times and text, all counted in ticks since 0001-01-01. The
 * parsers read through DateReader, which carries on after a fault, so that they need to check only
 * once, at the end. Both ways of writing a date go through Format, and both conversions between
 * UTC and local time through OffsetAt, which asks the C library for the device's zone. Sums with
 * an offset are clamped to the years 1 to 9999, since they can leave that range by some hours.
 */
#include "engine/core/DateTime.h"

#include <algorithm>
#include <array>
#include <ctime>
#include <fmt/format.h>

namespace Engine
{

namespace
{

using namespace std::chrono_literals;
using std::chrono::days, std::chrono::seconds, std::chrono::floor;

constexpr days UnixEpoch{719'162}; // 1970-01-01, counted from 0001-01-01

constexpr std::array<std::string_view, 7> Weekdays = {"Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"};
constexpr std::array<std::string_view, 12> Months = {"Jan", "Feb", "Mar", "Apr", "May", "Jun",
                                                     "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};

TimeSpan Clamp(TimeSpan time)
{
    return std::clamp(time, TimeSpan(0), LastTick);
}

/// How far local time is ahead of UTC at that moment.
seconds OffsetAt(TimeSpan utc)
{
    // Rounds down, also for moments before 1970, whose count is negative.
    const std::time_t moment = floor<seconds>(utc - UnixEpoch).count();
    std::tm local{};
    // localtime_r need not look for a changed zone by itself, so tzset does it before each
    // reading.
    tzset();
    localtime_r(&moment, &local);
    return seconds(local.tm_gmtoff);
}

/// Takes a date apart from left to right. After the first fault everything reads as nothing.
class DateReader
{
public:
    explicit DateReader(std::string_view text) : rest(text) {}

    // Leaves the text as it is when it doesn't match, so that callers can try one form after
    // another.
    bool Skip(std::string_view text)
    {
        if (!rest.starts_with(text)) return false;
        rest.remove_prefix(text.size());
        return true;
    }

    void Expect(std::string_view text)
    {
        if (!Skip(text)) isSound = false;
    }

    bool HasDigit() const { return !rest.empty() && rest[0] >= '0' && rest[0] <= '9'; }

    // Reads exactly `count` digits: "7" is a fault where two are wanted. A number out of range is
    // returned all the same, but marks the whole text as faulty.
    int Digits(int count, int least, int most)
    {
        int number = 0;
        for (int i = 0; i < count; i++)
        {
            if (!HasDigit())
            {
                isSound = false;
                return least;
            }
            number = 10 * number + rest[0] - '0';
            rest.remove_prefix(1);
        }
        if (number < least || number > most) isSound = false;
        return number;
    }

    // Gives the index of the name that comes next, or 0 after a fault, which is still a valid
    // index.
    template <std::size_t size>
    int OneOf(const std::array<std::string_view, size>& names)
    {
        for (std::size_t i = 0; i < size; i++)
            if (Skip(names[i])) return static_cast<int>(i);
        isSound = false;
        return 0;
    }

    TimeSpan Date(int year, int month, int day)
    {
        const std::chrono::year_month_day date{std::chrono::year(year),
                                               std::chrono::month(static_cast<unsigned>(month)),
                                               std::chrono::day(static_cast<unsigned>(day))};
        // Refuses days that their month doesn't have, such as 02-30, which pass the range check of
        // Digits. The library counts from 1970, so UnixEpoch moves the result to year 1.
        if (date.ok()) return std::chrono::sys_days(date).time_since_epoch() + UnixEpoch;
        isSound = false;
        return {};
    }

    /// "12:30", and seconds with their fraction when they are there.
    TimeSpan TimeOfDay()
    {
        TimeSpan time = Digits(2, 0, 23) * 1h;
        Expect(":");
        time += Digits(2, 0, 59) * 1min;
        if (!Skip(":")) return time;
        time += Digits(2, 0, 59) * 1s;
        if (!Skip(".")) return time;
        if (!HasDigit()) isSound = false;
        // The first digit is worth 1,000,000 ticks, so ".5" gives 5,000,000. From the eighth digit
        // on the unit is 0: further digits are read but add nothing.
        for (std::int64_t unit = Clock::TicksPerSecond / 10; HasDigit(); unit /= 10)
            time += TimeSpan(unit * Digits(1, 0, 9));
        return time;
    }

    bool IsAtGoodEnd() const { return isSound && rest.empty(); }

private:
    std::string_view rest;
    bool isSound = true;
};

struct IsoTime
{
    TimeSpan Time;
    std::optional<TimeSpan> Offset; // from UTC; none: the text names no zone
};

// Reads the date, then optionally a time of day, and only after that a zone. Time stays as
// written; the callers subtract Offset.
std::optional<IsoTime> ParseIso(std::string_view text)
{
    DateReader reader(text);
    const int year = reader.Digits(4, 1, 9999);
    reader.Expect("-");
    const int month = reader.Digits(2, 1, 12);
    reader.Expect("-");
    IsoTime result{reader.Date(year, month, reader.Digits(2, 1, 31)), {}};
    if (reader.Skip("T") || reader.Skip(" "))
    {
        result.Time += reader.TimeOfDay();
        const bool isAhead = reader.Skip("+"), isBehind = !isAhead && reader.Skip("-");
        if (reader.Skip("Z")) result.Offset = TimeSpan();
        if (isAhead || isBehind)
        {
            TimeSpan offset = reader.Digits(2, 0, 14) * 1h;
            // The colon may be missing, the minutes may not: "+01:30" and "+0130" both give 90
            // minutes.
            reader.Skip(":");
            offset += reader.Digits(2, 0, 59) * 1min;
            result.Offset = isAhead ? offset : -offset;
        }
    }
    return reader.IsAtGoodEnd() ? std::optional(result) : std::nullopt;
}

std::string Format(std::string_view pattern, TimeSpan time)
{
    // Keeps the year within four digits, and the time within what the calendar types below can
    // take apart.
    time = Clamp(time);
    const days day = floor<days>(time);
    const std::chrono::year_month_day date{std::chrono::sys_days(day - UnixEpoch)};
    const std::chrono::hh_mm_ss clock(floor<seconds>(time - day));
    const std::pair<std::string_view, std::int64_t> parts[] = {
        {"yyyy", static_cast<int>(date.year())},   {"MM", static_cast<unsigned>(date.month())},
        {"dd", static_cast<unsigned>(date.day())}, {"HH", clock.hours().count()},
        {"mm", clock.minutes().count()},           {"ss", clock.seconds().count()},
    };

    std::string text;
    while (!pattern.empty())
    {
        // Compares case, so "MM" is the month and "mm" the minute. A single M, as in "GMT",
        // matches neither and is copied.
        const auto part =
            std::ranges::find_if(parts, [&](const auto& part) { return pattern.starts_with(part.first); });
        if (part == std::end(parts))
        {
            text += pattern[0];
            pattern.remove_prefix(1);
            continue;
        }
        // The length of the pattern's part is the least width: 7 becomes "07" for "dd", and the
        // year 33 becomes "0033".
        text += fmt::format("{:0{}}", part->second, part->first.size());
        pattern.remove_prefix(part->first.size());
    }
    return text;
}

std::string FormatIso(TimeSpan time)
{
    std::string text = Format("yyyy-MM-ddTHH:mm:ss", time);
    const std::int64_t fraction = Clamp(time).count() % Clock::TicksPerSecond;
    if (fraction == 0) return text;
    // Half a second is 5,000,000 ticks: ".5000000", cut to ".5". The fraction isn't 0 here, so a
    // digit is left after the point.
    text += fmt::format(".{:07}", fraction);
    text.resize(text.find_last_not_of('0') + 1);
    return text;
}

} // namespace

UtcTime UtcNow()
{
    return UtcTime(TimeSpan(Clock::Current().UtcTicks()));
}

LocalTime ToLocal(UtcTime time)
{
    const TimeSpan utc = time.time_since_epoch();
    return LocalTime(Clamp(utc + OffsetAt(utc)));
}

UtcTime ToUtc(LocalTime time)
{
    // The offsets of the day before and the day after differ when the clocks change in between.
    const TimeSpan local = time.time_since_epoch();
    const seconds before = OffsetAt(local - days(1)), after = OffsetAt(local + days(1));
    // The larger offset gives the earlier moment. When clocks go back from +2 h to +1 h, a
    // repeated 02:30 is tried as 00:30 UTC first, which fits, so the earlier of the two wins.
    const TimeSpan first = local - std::max(before, after), last = local - std::min(before, after);
    if (first + OffsetAt(first) == local) return UtcTime(Clamp(first));
    if (last + OffsetAt(last) == local) return UtcTime(Clamp(last));

    // The clocks have skipped this time: look for the second in which they did.
    seconds early = floor<seconds>(first), late = floor<seconds>(last);
    // Halves the range while early still has the old offset and late the new one. When clocks go
    // from +1 h to +2 h at 01:00 UTC, 02:30 doesn't exist: the search runs from 00:30 to 01:30 UTC
    // and ends with late at 01:00, which is 03:00 local.
    while (late - early > 1s)
    {
        const seconds middle = early + (late - early) / 2;
        (OffsetAt(middle) == before ? early : late) = middle;
    }
    return UtcTime(Clamp(late));
}

std::string ToIso(UtcTime time)
{
    return FormatIso(time.time_since_epoch()) + "Z";
}

std::string ToIso(LocalTime time)
{
    return FormatIso(time.time_since_epoch());
}

std::optional<UtcTime> ParseUtc(std::string_view iso)
{
    const std::optional<IsoTime> read = ParseIso(iso);
    if (!read) return std::nullopt;
    // An offset ahead of UTC is subtracted: 12:00+02:00 is 10:00 UTC. Without one the device's
    // zone decides.
    return read->Offset ? UtcTime(Clamp(read->Time - *read->Offset)) : ToUtc(LocalTime(read->Time));
}

std::optional<LocalTime> ParseLocal(std::string_view iso)
{
    const std::optional<IsoTime> read = ParseIso(iso);
    if (!read) return std::nullopt;
    // A text with a zone goes through UTC into the device's zone; one without is taken as it
    // stands.
    return read->Offset ? ToLocal(UtcTime(Clamp(read->Time - *read->Offset))) : LocalTime(read->Time);
}

std::optional<UtcTime> ParseWebDate(std::string_view text)
{
    DateReader reader(text);
    const int weekday = reader.OneOf(Weekdays);
    reader.Expect(", ");
    const int day = reader.Digits(2, 1, 31);
    reader.Expect(" ");
    const int month = reader.OneOf(Months) + 1;
    reader.Expect(" ");
    const TimeSpan date = reader.Date(reader.Digits(4, 1, 9999), month, day);
    reader.Expect(" ");
    // Each number is read in a statement of its own, because the operands of + may be evaluated in
    // either order, while the reader must go from left to right.
    const TimeSpan time = date + reader.Digits(2, 0, 23) * 1h;
    reader.Expect(":");
    const TimeSpan minutes = reader.Digits(2, 0, 59) * 1min;
    reader.Expect(":");
    const TimeSpan rest = minutes + reader.Digits(2, 0, 59) * 1s;
    reader.Expect(" GMT");

    // A weekday that doesn't belong to the date makes the text invalid. 1970-01-01 is day 719,162,
    // and 719,163 % 7 is 4, "Thu".
    const bool isThatDay = (floor<days>(date).count() + 1) % 7 == weekday; // 0001-01-01 was a Monday
    return reader.IsAtGoodEnd() && isThatDay ? std::optional(UtcTime(time + rest)) : std::nullopt;
}

std::string ToWebDate(UtcTime time)
{
    // Day and clock are both rounded down, so a fraction of a second is dropped.
    const days day = floor<days>(Clamp(time.time_since_epoch()));
    const std::chrono::year_month_day date{std::chrono::sys_days(day - UnixEpoch)};
    return fmt::format("{}, {} {} {}", Weekdays[static_cast<std::size_t>((day.count() + 1) % 7)],
                       FormatTime("dd", time), Months[static_cast<unsigned>(date.month()) - 1],
                       FormatTime("yyyy HH:mm:ss GMT", time));
}

std::string FormatTime(std::string_view pattern, UtcTime time)
{
    return Format(pattern, time.time_since_epoch());
}

std::string FormatTime(std::string_view pattern, LocalTime time)
{
    return Format(pattern, time.time_since_epoch());
}

} // namespace Engine
