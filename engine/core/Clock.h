#pragma once

#include <cstdint>

namespace Engine
{

/// Which clock a wait or a motion goes by: the battle's, the screen's, or the wall's.
enum class Time
{
    Scaled,
    Unscaled,
    Real
};

/// All time of the program, counted in whole ticks of 100 ns: ten steps of 0.1 s are exactly one second. Seconds are
/// doubles. The main loop advances it; everybody else reads.
class Clock
{
public:
    static constexpr std::int64_t TicksPerSecond = 10'000'000;
    static std::int64_t ToTicks(double seconds);

    static double ToSeconds(std::int64_t ticks) { return static_cast<double>(ticks) / TicksPerSecond; }

    /// The clock of the running application.
    static Clock& Current();

    /// The same, or null when no application is running.
    static Clock* Find();

    Clock();
    ~Clock();
    Clock(const Clock&) = delete;
    Clock& operator=(const Clock&) = delete;

    /// The battle's time: moves with the frame, times Scale. Inside a fixed step both readings are that step's.
    double Now() const { return ToSeconds(Ticks(Time::Scaled)); }

    double Delta() const { return ToSeconds(inFixedStep ? fixedDelta : delta); }

    /// The screen's time: moves with the frame, but not over a pause.
    double UnscaledNow() const { return ToSeconds(unscaledNow); }

    double UnscaledDelta() const { return ToSeconds(unscaledDelta); }

    /// Always moves, also inside a frame and over a pause. In stepped time it moves with the steps.
    double Realtime() const { return ToSeconds(Ticks(Time::Real)); }

    /// Seconds since the device was started, its sleep included.
    double Uptime() const;

    /// The device's idea of the time, in ticks since 0001-01-01 UTC.
    std::int64_t UtcTicks() const;

    /// The exact reading of one of the three clocks.
    std::int64_t Ticks(Time time) const;

    std::int64_t Frame() const { return frame; }

    double Scale() const { return scale; }

    void SetScale(double value) { scale = value < 0 ? 0 : value; }

    double FixedDelta() const { return ToSeconds(fixedDelta); }

    /// How far the frame lies between the last two fixed steps, from 0 to 1: for drawing moving bodies.
    double FixedFraction() const;

    /// For tests.
    void SetUptime(double seconds);
    void SetUtcTicks(std::int64_t ticks);

    /// For the main loop. In stepped time, with which a clock begins, nothing but BeginFrame and Skip moves any clock.
    void SetStepped(bool value);

    bool IsStepped() const { return stepped; }

    void BeginFrame(std::int64_t ticks);
    bool BeginFixedStep(); // false when the fixed steps have caught up with the frame

    void EndFixedStep() { inFixedStep = false; }

    void Skip(std::int64_t ticks); // an absence: only Realtime, Uptime and UtcTicks move

private:
    static std::int64_t DeviceTicks(int clock);

    Clock* previous;
    std::int64_t now = 0, delta = 0, unscaledNow = 0, unscaledDelta = 0;
    std::int64_t fixedNow = 0, fixedDelta = TicksPerSecond / 50;
    std::int64_t frame = 0;
    std::int64_t steppedTime = 0; // what steps and skips have added since the start
    std::int64_t realStart = 0;
    std::int64_t uptimeShift = 0, utcShift = 0;
    double scale = 1;
    bool stepped = true, inFixedStep = false;
};

} // namespace Engine
