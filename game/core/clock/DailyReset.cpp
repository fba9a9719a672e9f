/*
 * Finds the reset on the player's local calendar, then converts it to UTC and compares it with the
 * earliest moment allowed.
 */
#include "game/core/clock/DailyReset.h"

#include <algorithm>

using namespace std::chrono;

namespace KV
{

UtcTime FindReset(UtcTime now, const DailyTimeData& time, UtcTime previous)
{
    // If the previous reset was yesterday at 10:00 UTC and it is now 08:00, the earliest is 09:00.
    const UtcTime earliest = std::max(now + TimeSpan(1), previous + ShortestDay);
    const LocalTime local = ToLocal(earliest);
    const TimeSpan timeOfDay = time.ToTimeOfDay();
    const bool isTimeOfDay = timeOfDay >= TimeSpan(0) && timeOfDay < days(1);
    LocalTime reset = floor<days>(local) + (isTimeOfDay ? timeOfDay : TimeSpan(0));
    if (reset < local) reset += days(1);
    const UtcTime found = ToUtc(reset);
    return found < earliest ? ToUtc(reset + days(1)) : found;
}

} // namespace KV
