#include "engine/core/Log.h"
#include "engine/host/Application.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <exception>
#include <numbers>
#include <span>

using namespace Engine;

namespace
{

/// What a run without a screen has to tell.
struct Figures
{
    int Steps = 0;
    double Busy = 0, Worst = 0; // milliseconds of work, in all and in one frame

    void Print(const Clock& clock) const
    {
        const auto frames = static_cast<int>(clock.Frame());
        std::printf("%d frames and %d fixed steps in %.2f s; a frame took %.3f ms on average, %.3f ms at worst\n",
                    frames, Steps, clock.Realtime(), Busy / std::max(1, frames), Worst);
    }
};

void Pulse(Display& display)
{
    const double phase = Clock::Current().UnscaledNow() * std::numbers::pi;
    const auto light = static_cast<float>(0.5 + 0.5 * std::sin(phase));
    display.Clear(0.10f + 0.25f * light, 0.14f + 0.30f * light, 0.20f + 0.15f * light);
}

int Play(std::span<const char* const> arguments)
{
    Application application(Settings::ForPlayer("skarnhold", arguments));
    application.Display().SetTitle("Skarnhold");

    using Watch = std::chrono::steady_clock;
    Figures figures;
    Watch::time_point began;
    const Subscription begin = application.On(FrameStep::WindowEvents, [&] { began = Watch::now(); });
    const Subscription step = application.On(FrameStep::FixedUpdate, [&] { figures.Steps++; });
    const Subscription draw = application.On(FrameStep::Draw, [&] {
        Pulse(application.Display());
        const double busy = std::chrono::duration<double, std::milli>(Watch::now() - began).count();
        figures.Busy += busy;
        figures.Worst = std::max(figures.Worst, busy);
    });

    const int exitCode = application.Run();
    if (application.Settings().Flag("headless")) figures.Print(Clock::Current());
    return exitCode;
}

} // namespace

int main(int count, char** arguments)
{
    const Subscription console = Log::AddConsole();
    try
    {
        return Play(std::span<const char* const>(arguments, static_cast<std::size_t>(count)).subspan(1));
    }
    catch (const std::exception& error)
    {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
