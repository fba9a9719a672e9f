#pragma once

#include "engine/core/DateTime.h"
#include "game/common/UsingEngine.h"

#include <boost/describe/class.hpp>

namespace KV
{

/// An authored time of day, on the player's clock.
struct DailyTimeData
{
    int Hours = 0, Minutes = 0, Seconds = 0;

    /// A clock can show it: 24:00:00 it can't.
    bool IsTimeOfDay() const;

    TimeSpan ToTimeOfDay() const;

    /// When it comes next: today, now included, or tomorrow.
    LocalTime GetNext() const;
};

/// An authored span. Values beyond the usual ones add up, 90 minutes are an hour and a half, but never to more than the
/// calendar holds.
struct TimeSpanData
{
    int Days = 0, Hours = 0, Minutes = 0, Seconds = 0;

    TimeSpan ToTimeSpan() const;

    operator TimeSpan() const { return ToTimeSpan(); }
};

BOOST_DESCRIBE_STRUCT(DailyTimeData, (), (Hours, Minutes, Seconds))
BOOST_DESCRIBE_STRUCT(TimeSpanData, (), (Days, Hours, Minutes, Seconds))

} // namespace KV
