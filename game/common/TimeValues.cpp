#include "game/common/TimeValues.h"

using namespace std::chrono;

namespace KV
{

TimeSpan DailyTimeData::ToTimeOfDay() const
{
    return TimeSpanData{0, Hours, Minutes, Seconds};
}

LocalTime DailyTimeData::GetNext() const
{
    const LocalTime now = ToLocal(UtcNow());
    const LocalTime today = floor<days>(now) + ToTimeOfDay();
    return today < now ? today + days(1) : today;
}

TimeSpan TimeSpanData::ToTimeSpan() const
{
    return days(Days) + hours(Hours) + minutes(Minutes) + seconds(Seconds);
}

} // namespace KV
