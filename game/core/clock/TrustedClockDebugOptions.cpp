/*
 * Shows the clock's time, source and offset on the debug page, and lets actions move the offset.
 * The values are given as functions, so they can be read afresh. These capture this, so the page
 * must not outlive the object.
 */
#include "game/core/clock/TrustedClockDebugOptions.h"

#include <fmt/format.h>

namespace KV
{

namespace
{

/// "1.02:00:00" is a day and two hours, "02:00:00" the hours alone.
std::string DaysAndTime(TimeSpan span)
{
    // For 93600 seconds, days is 1 and the hours are 26 % 24 = 2. Meant for spans from zero up,
    // which the actions below keep to.
    const std::int64_t seconds = std::chrono::floor<std::chrono::seconds>(span).count();
    const std::int64_t days = seconds / 86400;
    return fmt::format("{}{:02}:{:02}:{:02}", days > 0 ? fmt::format("{}.", days) : "", seconds / 3600 % 24,
                       seconds / 60 % 60, seconds % 60);
}

} // namespace

void TrustedClockDebugOptions::AddOptions(DebugPage& page)
{
    page.Value("Time", "UtcNow", [this] { return FormatTime("yyyy-MM-dd HH:mm:ss", clock.UtcNow()); });
    page.Value("Time", "Source", [this] { return clock.Source(); });
    page.Value("Time", "DebugOffset", [this] { return DaysAndTime(clock.DebugOffset); });
    page.Action("Time", "AddHour", [this] { clock.DebugOffset += std::chrono::hours(1); });
    page.Action("Time", "AddDay", [this] { clock.DebugOffset += std::chrono::days(1); });
    page.Action("Time", "ResetDebugOffset", [this] { clock.DebugOffset = {}; });
}

} // namespace KV
