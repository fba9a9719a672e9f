/*
 * Runs the program from the command line to the exit code. Play sets up the log, the application
 * and the figures, starts the game as a task and then stays in the frame loop until something
 * quits it. A failed start ends the loop through QuitOnFailure, and Play throws its error
 * afterwards.
 */
#include "engine/async/Combine.h"
#include "engine/core/Log.h"
#include "engine/host/Application.h"
#include "engine/host/Program.h"
#include "game/app/Game.h"

#include <algorithm>
#include <chrono>
#include <cstdio>

using namespace Engine;

namespace
{

constexpr const char* Usage = "Plays the game.\n    skarnhold [SETTINGS]\n";

/// What a run without a screen has to tell.
class Figures
{
public:
    // The listeners capture this, so the object must stay where it is. A frame is measured from
    // its WindowEvents step to its Draw step; what comes later isn't counted.
    explicit Figures(Application& application)
        : subscriptions{application.On(FrameStep::WindowEvents, [this] { began = Watch::now(); }),
                        application.On(FrameStep::FixedUpdate, [this] { steps++; }),
                        application.On(FrameStep::Draw, [this] { Note(Watch::now() - began); })}
    {}

    void Print(const Clock& clock) const
    {
        const auto frames = static_cast<int>(clock.Frame());
        // With 50 ms of work in 20 frames the average is 2.500 ms. The lower bound of 1 avoids a
        // division by zero when no frame ran.
        std::printf("%d frames and %d fixed steps in %.2f s; a frame took %.3f ms on average, %.3f ms at worst\n",
                    frames, steps, clock.Realtime(), busy / std::max(1, frames), worst);
    }

private:
    using Watch = std::chrono::steady_clock;

    void Note(std::chrono::duration<double, std::milli> frame)
    {
        busy += frame.count();
        worst = std::max(worst, frame.count());
    }

    Watch::time_point began;
    int steps = 0;
    double busy = 0, worst = 0; // milliseconds of work, in all and in one frame
    // Declared last, so the listeners are added after the numbers are set and removed before those
    // are gone.
    Subscription subscriptions[3];
};

/// An empty window would tell nobody why.
Task<> QuitOnFailure(Task<> start)
{
    // Only asks whether the start failed; the error stays in the task, where Play finds it.
    co_await TaskEnd(start);
    if (start.IsFailed()) Application::Current().Quit();
}

int Play(const Settings& given)
{
    // The program takes settings only, so any plain word is a wrong use.
    if (!given.Words().empty()) return WronglyUsed;
    // Comes before the application, so that messages from its construction reach the console too.
    const Subscription console = Log::AddConsole();
    Application application(Settings::ForPlayer("skarnhold", given));
    application.Display().SetTitle("Skarnhold");
    const Figures figures(application);

    // Needs the application to exist, since a failure may quit it. The task is kept to be asked
    // after the loop.
    const Task<> start = KV::StartGame();
    Forget(QuitOnFailure(start));
    const int exitCode = application.Run();
    // Result throws the stored error, so a failed start leaves here as an exception and prints no
    // figures.
    if (start.IsFailed()) start.Result();
    if (application.Settings().Flag(HeadlessSetting)) figures.Print(Clock::Current());
    return exitCode;
}

} // namespace

int main(int count, char** arguments)
{
    return RunProgram(count, arguments, &Play, Usage);
}
