/*
 * Turns a pause and the return from it into one event with the time between.
 */
#include "game/core/events/ApplicationAbsenceTracker.h"

#include <algorithm>
#include <utility>

namespace KV
{

// A repeated pause keeps the first moment, and a return without a pause raises nothing.
void ApplicationAbsenceTracker::OnApplicationPause(bool isPaused)
{
    const TimeSpan now(Clock::ToTicks(Clock::Current().Uptime()));
    if (isPaused)
        leftAt = leftAt.value_or(now);
    else if (const auto left = std::exchange(leftAt, std::nullopt))
        Returned.Raise(std::max(TimeSpan(0), now - *left));
}

} // namespace KV
