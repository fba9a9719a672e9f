/*
 * Writes a span as a clock, rounded up: 0.2 seconds still show as 00:00:01.
 */
#include "game/common/TimeText.h"

#include <algorithm>
#include <fmt/format.h>

namespace KV
{

std::string ToClock(TimeSpan time)
{
    const std::int64_t seconds = std::max<std::int64_t>(0, std::chrono::ceil<std::chrono::seconds>(time).count());
    // Hours don't wrap: 100 hours take three digits.
    return fmt::format("{:02}:{:02}:{:02}", seconds / 3600, seconds / 60 % 60, seconds % 60);
}

} // namespace KV
