/*
 * Sums up the frame's clocks in ticks, and derives the others from the device, or from steppedTime
 * in stepped mode. After BeginFrame the fixed steps run: BeginFixedStep until it returns false,
 * with EndFixedStep after each step. The newest Clock is the one that Current gives.
 */
#include "engine/core/Clock.h"

#include "engine/core/Errors.h"

#include <cmath>
#include <ctime>

namespace Engine
{

namespace
{
Clock* current = nullptr;
constexpr std::int64_t UnixEpoch = 621'355'968'000'000'000; // 1970-01-01 in ticks since 0001-01-01
} // namespace

std::int64_t Clock::ToTicks(double seconds)
{
    // Just below the largest std::int64_t, about 9.22e18: a larger double would have no defined
    // result in llrint.
    constexpr double limit = 9.2e18;
    const double ticks = seconds * TicksPerSecond;
    if (std::isnan(ticks)) return 0;
    return std::llrint(ticks < -limit ? -limit : ticks > limit ? limit : ticks);
}

Clock& Clock::Current()
{
    if (!current) throw InvalidOperationError("There is no clock, because no application is running.");
    return *current;
}

Clock* Clock::Find()
{
    return current;
}

// Stepped time begins at 0, so the shifts start as the device's own readings. Clocks nest, and
// must end in the reverse order of their creation.
Clock::Clock()
    : previous(current), uptimeShift(DeviceTicks(CLOCK_BOOTTIME)), utcShift(DeviceTicks(CLOCK_REALTIME) + UnixEpoch)
{
    current = this;
}

Clock::~Clock()
{
    current = previous;
}

std::int64_t Clock::DeviceTicks(int clock)
{
    timespec time{};
    clock_gettime(clock, &time);
    return time.tv_sec * TicksPerSecond + time.tv_nsec / 100;
}

double Clock::Uptime() const
{
    return ToSeconds((stepped ? steppedTime : DeviceTicks(CLOCK_BOOTTIME)) + uptimeShift);
}

std::int64_t Clock::UtcTicks() const
{
    return (stepped ? steppedTime : DeviceTicks(CLOCK_REALTIME) + UnixEpoch) + utcShift;
}

std::int64_t Clock::Ticks(Time time) const
{
    switch (time)
    {
    case Time::Scaled:
        return inFixedStep ? fixedNow : now;
    case Time::Unscaled:
        return unscaledNow;
    case Time::Real:
        return stepped ? steppedTime : DeviceTicks(CLOCK_MONOTONIC) - realStart;
    }
    return now;
}

double Clock::FixedFraction() const
{
    const double fraction = static_cast<double>(now - fixedNow) / static_cast<double>(fixedDelta);
    return fraction < 0 ? 0 : fraction > 1 ? 1 : fraction;
}

void Clock::SetUptime(double seconds)
{
    uptimeShift += ToTicks(seconds) - ToTicks(Uptime());
}

void Clock::SetUtcTicks(std::int64_t ticks)
{
    utcShift += ticks - UtcTicks();
}

void Clock::SetStepped(bool value)
{
    if (stepped == value) return;
    // Read in the old mode. The shifts below take up the difference to the new one, so that no
    // clock jumps at the switch.
    const std::int64_t real = Ticks(Time::Real), utc = UtcTicks(), uptime = ToTicks(Uptime());
    stepped = value;
    steppedTime = real;
    realStart = DeviceTicks(CLOCK_MONOTONIC) - real;
    utcShift += utc - UtcTicks();
    uptimeShift += uptime - ToTicks(Uptime());
}

void Clock::BeginFrame(std::int64_t ticks)
{
    frame++;
    unscaledDelta = ticks;
    unscaledNow += ticks;
    delta = scale == 1 ? ticks : std::llrint(static_cast<double>(ticks) * scale);
    now += delta;
    if (stepped) steppedTime += ticks;
}

bool Clock::BeginFixedStep()
{
    // With steps of 0.02 s and a frame at 0.05 s it steps to 0.02 and 0.04, then stops;
    // FixedFraction is then 0.5.
    if (fixedNow + fixedDelta > now) return false;
    fixedNow += fixedDelta;
    inFixedStep = true;
    return true;
}

void Clock::Skip(std::int64_t ticks)
{
    if (stepped)
        steppedTime += ticks;
    else
    {
        // An earlier start makes the real time larger, while now and unscaledNow stay.
        realStart -= ticks;
        uptimeShift += ticks;
        utcShift += ticks;
    }
}

} // namespace Engine
