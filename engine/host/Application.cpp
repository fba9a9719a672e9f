/*
 * Owns the program's services and runs its frames, from the first event to an orderly end. Run
 * paces frames by the real time, while Step runs one with a given length; both take the window's
 * news first and then go through RunFrame. There, subscribers to the frame steps, the services'
 * ticks and the waiting tasks take turns in a fixed order. Quit only notes the wish, and Leave
 * ends everything once the frame is done. Current() finds the one application from its constructor
 * until the end of its destructor.
 */
#include "engine/host/Application.h"

#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/core/Math.h"
#include "engine/inject/Builder.h"

#include <algorithm>
#include <chrono>
#include <csignal>
#include <fmt/ranges.h>
#include <limits>
#include <thread>

namespace Engine
{

const Setting SecondsSetting("seconds", "N", "ends the program after so many seconds");
const Setting SeedSetting("seed", "N", "begins all chance there, to see a run again");

namespace
{

const Setting VersionSetting("version", "1.2.0", "passes for another version of the program");

Application* current = nullptr;

/// A temporary installation, as tests have it, draws the same numbers every time.
Random MakeRandom(const Settings& settings)
{
    // A given seed wins over both cases below. A negative one is allowed: the cast wraps it round
    // to a large number.
    if (settings.Has(SeedSetting)) return Random(static_cast<std::uint64_t>(ToInt32(settings.Number(SeedSetting))));
    return settings.Has(DataSetting) ? Random() : Random(1);
}

/// Notes Ctrl+C and SIGTERM while it lives. The second one kills the program, should it hang on its way out.
class Interrupts
{
public:
    Interrupts()
    {
        struct sigaction note{};
        note.sa_handler = [](int) { came = 1; };
        // SA_RESETHAND brings back the default action after the first signal, for each of the two
        // signals by itself. SA_RESTART lets interrupted system calls go on where they can.
        note.sa_flags = static_cast<int>(SA_RESETHAND | SA_RESTART);
        // The flag is static and may still be set from an earlier run, so it is cleared before the
        // handlers are in place.
        came = 0;
        sigaction(SIGINT, &note, &previousInterrupt);
        sigaction(SIGTERM, &note, &previousTermination);
    }

    ~Interrupts()
    {
        sigaction(SIGINT, &previousInterrupt, nullptr);
        sigaction(SIGTERM, &previousTermination, nullptr);
    }

    Interrupts(const Interrupts&) = delete;
    Interrupts& operator=(const Interrupts&) = delete;

    bool HaveCome() const { return came; }

private:
    static inline volatile std::sig_atomic_t came = 0;
    struct sigaction previousInterrupt{}, previousTermination{};
};

/// Starts frames at an even rate. A late one doesn't make the next ones hurry.
class Pacer
{
public:
    explicit Pacer(const Clock& clock) : clock(clock) { Restart(); }

    void Restart() { last = next = clock.Ticks(Time::Real); }

    /// Sleeps until the next frame is due, and tells how much time has gone by since the last one.
    std::int64_t Wait(double framesPerSecond)
    {
        // A tick is 100 nanoseconds, so 60 frames per second give about 166,667 ticks. The clamp
        // also keeps a rate of 0 from dividing by zero.
        const std::int64_t interval = Clock::ToTicks(1 / std::clamp(framesPerSecond, 1.0, 1000.0));
        std::int64_t now = clock.Ticks(Time::Real);
        // Cuts the delay to one interval at most: with an interval of 10, a frame due at 110 but
        // asked for at 150 counts as due at 140. It starts at once, and the missed ones before it
        // are left out.
        next = std::max(next + interval, now - interval);
        if (next > now) std::this_thread::sleep_for(std::chrono::nanoseconds(100 * (next - now)));
        // Read again, since a sleep may last longer than asked.
        now = clock.Ticks(Time::Real);
        return now - std::exchange(last, now);
    }

private:
    const Clock& clock;
    std::int64_t last = 0, next = 0;
};

} // namespace

// Members are made in the order of the header, not of this list. ChooseDataFolder reads the
// settings and fills temporaryFolder, so both have to stand before dataFolder there.
Application::Application(Engine::Settings given)
    : settings(std::move(given)), dataFolder(ChooseDataFolder()), random(MakeRandom(settings)), display(settings),
      preferences(dataFolder / "Preferences.json"), device(display, dataFolder)
{
    // Set before the services, so that what is built with them can already call Current().
    current = this;
    services = Scope::CreateOutermost([this](Builder& builder) {
        builder.Name("Application");
        builder.Use(clock);
        builder.Use(std::ref(random));
        builder.Use(std::ref(settings));
        builder.Use(preferences);
        builder.Use(display);
        builder.Use(device);
    });
}

// Current() works until the last line, since objects on their way out may ask for it. Leave does
// nothing here if the program has already ended in its last frame.
Application::~Application()
{
    Leave();
    DropShared(); // scene objects may still refer to services that have ended
    loop.CancelAll();
    DropShared(); // what these tasks have asked for on their way out
    services.reset();
    current = nullptr;
}

Application& Application::Current()
{
    if (!current) throw InvalidOperationError("No application is running.");
    return *current;
}

std::filesystem::path Application::ChooseDataFolder()
{
    // The temporary folder is a member and lives as long as the application.
    return settings.Has(DataSetting) ? std::filesystem::path(settings.Text(DataSetting))
                                     : temporaryFolder.emplace().Path();
}

std::string Application::Version() const
{
    return settings.Text(VersionSetting, HOUSE_VERSION);
}

const std::filesystem::path& Application::DataFolder() const
{
    MakeDataFolder(dataFolder);
    return dataFolder;
}

int Application::Run()
{
    const Interrupts interrupts;
    const double seconds = settings.Number(SecondsSetting, std::numeric_limits<double>::infinity());
    clock.SetStepped(false);
    Pacer pacer(clock);
    while (!isOver)
    {
        const std::int64_t passed = pacer.Wait(TargetFrameRate);
        TakeWindowNews();
        // A signal or the end of the time doesn't ask the listeners of QuitRequested, as Quit
        // does. One more frame runs, even in a pause, because RunFrame is what calls Leave.
        isLeaving = isLeaving || interrupts.HaveCome() || clock.Realtime() >= seconds;
        if (isPaused && !isLeaving)
        {
            display.WaitForNews(0.1);
            // Otherwise the first frame after the pause would be told the whole pause as its
            // length.
            pacer.Restart();
            continue;
        }
        // A frame never counts for more than a third of a second: after a halt of 2 seconds, the
        // game moves on by 0.33.
        RunFrame(std::min(passed, Clock::TicksPerSecond / 3));
    }
    return 0;
}

void Application::Step(double seconds)
{
    TakeWindowNews();
    RunFrame(Clock::ToTicks(seconds));
}

// Draws the present state again: no time passes, and neither tasks nor services get a turn.
void Application::Redraw()
{
    clock.BeginFrame(0);
    for (const FrameStep step : {FrameStep::LateUpdate, FrameStep::Cameras, FrameStep::Layout, FrameStep::Draw})
        Do(step);
    display.Present();
}

void Application::StepUntilDone(const Task<>& task)
{
    constexpr double patience = 60, step = 1.0 / 60;
    // The check comes before the step, so a task that is already done runs no frame.
    for (const double end = clock.Realtime() + patience; !task.IsDone(); Step(step))
        if (clock.Realtime() > end)
            throw InvalidOperationError(
                fmt::format("The task hasn't ended within {} seconds of game time. These wait: {}.", patience,
                            fmt::join(loop.Pending(), ", ")));
}

void Application::RunFrame(std::int64_t ticks)
{
    if (isOver) throw InvalidOperationError("The application is over.");
    // The flag stays set when this throws, since the outer frame is still running.
    if (std::exchange(isInFrame, true)) throw InvalidOperationError("A frame can't run inside another one.");
    clock.BeginFrame(ticks);
    loop.RunPosted();
    DeliverWindowEvents();
    Do(FrameStep::WindowEvents);
    loop.Run(Phase::Initialization);

    Do(FrameStep::Input);
    loop.Run(Phase::EarlyUpdate);

    // None, one or several steps, depending on how much time the clock still has to make up.
    while (clock.BeginFixedStep())
        RunFixedStep();
    Do(FrameStep::FixedEnd);
    loop.Run(Phase::PreUpdate);

    Do(FrameStep::Update);
    services->Tick(TickPhase::Update);
    loop.Run(Phase::Update);
    loop.Run(Phase::PreLateUpdate);

    Do(FrameStep::LateUpdate);
    services->Tick(TickPhase::Late);
    Do(FrameStep::Cameras);
    Do(FrameStep::Particles);
    services->Tick(TickPhase::PostLate);
    loop.Run(Phase::PostLateUpdate);

    // Both steps come before Draw, so that what they change shows in this frame's picture.
    Do(FrameStep::Layout);
    Do(FrameStep::Destroy);
    loop.Run(Phase::AfterLayout);

    Do(FrameStep::Draw);
    display.Present();
    // Tasks waiting for this phase find the frame drawn, as the script's step "picture" needs it.
    loop.Run(Phase::EndOfFrame);
    services->ReleaseDisposed();

    isInFrame = false;
    // Only here, after the flag is cleared, so that a wish to quit in the middle doesn't cut the
    // frame short.
    if (isLeaving) Leave();
}

void Application::RunFixedStep()
{
    Do(FrameStep::FixedStart);
    services->Tick(TickPhase::Fixed);
    Do(FrameStep::FixedUpdate);
    loop.Run(Phase::FixedUpdate);
    Do(FrameStep::Physics);
    clock.EndFixedStep();
}

void Application::Do(FrameStep step)
{
    steps[static_cast<std::size_t>(step)].RaiseEach("{0}");
}

Subscription Application::On(FrameStep step, std::move_only_function<void()> work)
{
    return steps[static_cast<std::size_t>(step)].Subscribe(std::move(work));
}

Subscription Application::OnWindowEvent(WindowLayer layer, std::move_only_function<bool(const WindowEvent&)> handler)
{
    return windowHandlers[static_cast<std::size_t>(layer)].Subscribe(
        [handler = std::move(handler)](const WindowEvent& event, bool& isKept) mutable {
            // Once a handler has returned true, the others are passed over for this event.
            // DeliverWindowEvents begins with the layer of the lowest value.
            if (!isKept) isKept = handler(event);
        });
}

void Application::Send(WindowEvent event)
{
    windowEvents.push_back(std::move(event));
}

void Application::TakeWindowNews()
{
    Engine::Display::News news = display.TakeNews();
    std::ranges::move(news.Events, std::back_inserter(windowEvents));
    if (display.What() == Engine::Display::Kind::Window)
    {
        // Coming back ends the pause before the focus returns, and going away takes the focus
        // before the pause begins. SimulateAbsence keeps the same order.
        if (!news.IsMinimized) SetPaused(false);
        SetFocus(news.HasFocus);
        if (news.IsMinimized) SetPaused(true);
    }
    if (news.WantsClose) Quit();
}

void Application::DeliverWindowEvents()
{
    // What handlers send meanwhile lands in the emptied queue and waits for the next frame.
    std::vector<WindowEvent> events = std::exchange(windowEvents, {});
    for (const WindowEvent& event : events)
    {
        bool isKept = false;
        for (auto& handlers : windowHandlers)
            handlers.RaiseEach("{0}", event, isKept);
    }
    events.clear();
    // clear keeps the memory. If new events have come, the old vector is dropped instead, as it
    // would overwrite them.
    if (windowEvents.empty()) windowEvents = std::move(events); // the next frame needs the same room
}

void Application::SetFocus(bool value)
{
    if (hasFocus == value) return;
    hasFocus = value;
    FocusChanged.RaiseEach("A listener to the focus failed: {0}", value);
    // After the listeners, so that preferences they set on losing the focus are written too.
    if (!value) preferences.Flush();
}

void Application::SetPaused(bool value)
{
    if (isPaused == value) return;
    isPaused = value;
    PauseChanged.RaiseEach("A listener to the pause failed: {0}", value);
}

void Application::SimulateAbsence(double seconds)
{
    const bool hadFocus = hasFocus;
    SetFocus(false);
    SetPaused(true);
    clock.Skip(Clock::ToTicks(seconds));
    SetPaused(false);
    SetFocus(hadFocus);
}

void Application::Quit()
{
    QuitRequest request;
    // A listener refuses by setting IsRefused; otherwise the program leaves at the end of a frame.
    QuitRequested.RaiseEach("A listener to the wish to quit failed: {0}", request);
    if (!request.IsRefused) isLeaving = true;
}

void Application::Leave()
{
    // Makes a second call harmless, as when the destructor follows Run.
    if (std::exchange(isOver, true)) return;
    SetFocus(false);
    Quitting.RaiseEach("Something failed while the program was ending: {0}");
    // Tasks that hold the exit token hear of the end while the services still work. A failure
    // there is logged and doesn't stop the steps below.
    LogErrors([this] { exit.Cancel(); });
    services->Dispose();
    Ending.RaiseEach("Something failed while the scenes were ending: {0}");
    loop.CancelAll();
}

std::size_t Application::NewSlot()
{
    static std::size_t last = 0;
    return last++;
}

void Application::KeepShared(SharedObject object)
{
    // The slots serve to find an object, and the list keeps the order in which they came.
    if (object.Slot >= slots.size()) slots.resize(object.Slot + 1);
    slots[object.Slot] = object.Object;
    shared.push_back(object);
}

void Application::DropShared()
{
    // The newest goes first, since it may use older ones. It leaves the list before it is deleted,
    // so an object made meanwhile is dropped by this loop too, and its slot is emptied only
    // afterwards.
    while (!shared.empty())
    {
        const SharedObject last = shared.back();
        shared.pop_back();
        last.Delete(last.Object);
        slots[last.Slot] = nullptr;
    }
}

} // namespace Engine
