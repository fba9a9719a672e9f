/*
 * Turns authored clock times and spans into the engine's time types. Times of day go through
 * TimeSpanData, so both share one sum and one limit.
 */
#include "game/common/TimeValues.h"

#include <algorithm>

using namespace std::chrono;

namespace KV
{

bool DailyTimeData::IsTimeOfDay() const
{
    const auto isWithin = [](int value, int end) { return 0 <= value && value < end; };
    return isWithin(Hours, 24) && isWithin(Minutes, 60) && isWithin(Seconds, 60);
}

TimeSpan DailyTimeData::ToTimeOfDay() const
{
    return TimeSpanData{0, Hours, Minutes, Seconds};
}

LocalTime DailyTimeData::GetNext() const
{
    const LocalTime now = ToLocal(UtcNow());
    const LocalTime today = floor<days>(now) + ToTimeOfDay();
    // At 10:00, an authored 09:00 has passed and moves to tomorrow.
    return today < now ? today + days(1) : today;
}

TimeSpan TimeSpanData::ToTimeSpan() const
{
    // Whole seconds, rounded down, so that the limit itself still fits when converted back to
    // ticks.
    constexpr seconds longest = floor<seconds>(LastTick);
    const seconds sum = days(Days) + hours(Hours) + minutes(Minutes) + seconds(Seconds);
    return std::clamp(sum, -longest, longest);
}

} // namespace KV
