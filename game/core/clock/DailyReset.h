#pragma once

#include "game/common/TimeValues.h"

namespace KV
{

// What the player gets each day begins anew when his clock shows a certain time. All such days are counted here, so
// that nobody gains one by changing his time zone.

/// No reset comes sooner after the one before.
constexpr TimeSpan ShortestDay = std::chrono::hours(23);

/// A saved reset that lies farther ahead can't be right.
constexpr TimeSpan LongestDay = std::chrono::hours(49);

/// When the day ends that begins now: the next time of day on the player's clock, but never a moment that has passed,
/// as it can in the hour that autumn repeats. `previous` is the reset that began this day, if one did. What is no time
/// of day counts as midnight.
UtcTime FindReset(UtcTime now, const DailyTimeData& time, UtcTime previous = {});

} // namespace KV
