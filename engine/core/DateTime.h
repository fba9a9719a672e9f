#pragma once

#include "engine/core/Clock.h"

#include <chrono>
#include <optional>
#include <string>
#include <string_view>

namespace Engine
{

/// Spans and moments are std::chrono values in ticks of 100 ns:
///
///     UtcTime nextDay = UtcNow() + std::chrono::hours(24);
///     LocalTime midnight = std::chrono::floor<std::chrono::days>(ToLocal(UtcNow()));
using TimeSpan = std::chrono::duration<std::int64_t, std::ratio<1, Clock::TicksPerSecond>>;

/// A moment, the same everywhere. `time_since_epoch().count()` are the ticks since 0001-01-01, which saves hold; a
/// default one is that day.
struct UtcCalendar;
using UtcTime = std::chrono::time_point<UtcCalendar, TimeSpan>;

/// What the player's clock on the wall shows.
struct LocalCalendar;
using LocalTime = std::chrono::time_point<LocalCalendar, TimeSpan>;

/// The last tick of the year 9999. Nothing here gives later moments, or earlier ones than the default.
constexpr TimeSpan LastTick{3'155'378'975'999'999'999};

/// The device's idea of the time.
UtcTime UtcNow();

/// Both go by the zone that the device is in at the moment of the call. A local time that the spring change skips is
/// the first moment after the gap, one that the autumn change repeats is the earlier of the two.
LocalTime ToLocal(UtcTime time);
UtcTime ToUtc(LocalTime time);

/// ISO 8601: "2026-03-29T01:00:00.5Z", and without the Z for a local time.
std::string ToIso(UtcTime time);
std::string ToIso(LocalTime time);

/// Read both forms, with any offset or without time of day. What names no zone is local.
std::optional<UtcTime> ParseUtc(std::string_view iso);
std::optional<LocalTime> ParseLocal(std::string_view iso);

/// The "Date" header of a web reply: "Sun, 06 Nov 1994 08:49:37 GMT", and nothing else.
std::optional<UtcTime> ParseWebDate(std::string_view text);
std::string ToWebDate(UtcTime time);

/// FormatTime("yyyy-MM-dd HH:mm:ss", time); other letters stand for themselves.
std::string FormatTime(std::string_view pattern, UtcTime time);
std::string FormatTime(std::string_view pattern, LocalTime time);

} // namespace Engine
