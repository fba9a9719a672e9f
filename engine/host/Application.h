#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/FrameLoop.h"
#include "engine/async/Task.h"
#include "engine/core/Clock.h"
#include "engine/core/Event.h"
#include "engine/core/Random.h"
#include "engine/host/Device.h"
#include "engine/host/Display.h"
#include "engine/host/Folders.h"
#include "engine/host/Preferences.h"
#include "engine/host/Settings.h"
#include "engine/host/WindowEvent.h"
#include "engine/inject/Scope.h"

#include <array>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

namespace Engine
{

/// The places in a frame where rooms above the application have work, in the order of the frame.
enum class FrameStep
{
    WindowEvents, // after posted functions and window events: connections, devices
    Input,        // input actions
    FixedStart,   // once for each fixed step: transforms are taken over, components start
    FixedUpdate,  // once for each fixed step, after the scopes' FixedTick
    Physics,      // once for each fixed step, after the waits of FixedUpdate
    FixedEnd,     // once a frame, after its fixed steps, also when there was none
    Update,       // components start and update, before the scopes' Tick
    LateUpdate,   // before the scopes' LateTick
    Cameras,
    Particles,
    Layout,
    Destroy, // what was destroyed in this frame goes, before it could be drawn
    Draw,
    Count
};

/// Who hears of a window event first. The first that keeps it is the last to hear of it.
enum class WindowLayer
{
    Dialogs,
    DebugPanel,
    Typing, // the input line that people type into
    Game,
    Count
};

/// Asked before the program ends because somebody wishes so.
struct QuitRequest
{
    bool IsRefused = false;
};

/// The running program: clock, frame, and the one object that each room needs. One at a time; tests make a new one
/// each:
///
///     Application application;
///     application.Step(1.0 / 60);    // exactly one frame; every clock moves by this much
///
/// Rooms above hook their work into the frame when their shared object is first made:
///
///     Physics::Physics() : step(Application::Current().On(FrameStep::Physics, [this] { Simulate(); })) {}
///     Physics& Physics::Current() { return Application::Current().Shared<Physics>(); }
class Application
{
public:
    explicit Application(Engine::Settings settings = {});
    ~Application();
    Application(const Application&) = delete;
    Application& operator=(const Application&) = delete;

    static Application& Current();

    /// The scope around all others. It offers Clock, Random, Settings, Preferences, Display and Device.
    Scope& Services() { return *services; }

    /// Plays in real time until the program is left, and returns the exit code; the setting "seconds" ends it by
    /// itself. A slow machine plays slower: a frame never counts for more than a third of a second.
    int Run();

    /// Runs exactly one frame.
    void Step(double seconds);

    /// Shows the present moment once more, after the display has another size or texts another language. Only what
    /// follows the screen runs: no task, no touch, no time.
    void Redraw();

    /// Steps until the task has ended, and gives its result. After 60 seconds of game time an error names what still
    /// waits.
    template <class T>
    T Finish(Task<T> task)
    {
        StepUntilDone(task);
        return task.Result();
    }

    /// True when frames come from Step: then nothing may depend on the speed of the machine.
    bool IsStepped() const { return clock.IsStepped(); }

    /// Frames a second that Run aims for.
    double TargetFrameRate = 60;

    /// Calls `work` in each frame at the given place, in the order of these calls. Its errors are logged.
    Subscription On(FrameStep step, std::move_only_function<void()> work);

    /// `handler` answers whether it keeps the event for itself.
    Subscription OnWindowEvent(WindowLayer layer, std::move_only_function<bool(const WindowEvent&)> handler);

    /// Queues an event for the next frame as if it came from the window: for tests and scripts.
    void Send(WindowEvent event);

    /// The application's one T, made at first use. It goes after the scopes, the newest first.
    template <class T>
    T& Shared();

    /// Whether the player looks at the program. Without a window he does until SetFocus says otherwise.
    bool HasFocus() const { return hasFocus; }

    void SetFocus(bool value);
    Event<bool> FocusChanged;

    /// A minimised window pauses the program: listeners hear of it, then no frame runs until the window is back.
    bool IsPaused() const { return isPaused; }

    Event<bool> PauseChanged;

    /// Focus and pause come and go as if the player had been away for so long.
    void SimulateAbsence(double seconds);

    /// Ends the program after this frame, unless a handler of QuitRequested refuses. The window's close button does the
    /// same. Ctrl+C and SIGTERM can't be refused.
    void Quit();
    Event<QuitRequest&> QuitRequested;

    /// The last chance to save: handlers may take their time.
    Event<> Quitting;

    /// After the scopes, while all rooms still stand: scenes end their objects here.
    Event<> Ending;

    /// Cancels when the program ends, after Quitting.
    Token ExitToken() const { return exit.GetToken(); }

    /// True once the program was left: no further frame runs.
    bool IsOver() const { return isOver; }

    Engine::Settings& Settings() { return settings; }

    Engine::Display& Display() { return display; }

    Engine::Preferences& Preferences() { return preferences; }

    Engine::Device& Device() { return device; }

    /// Of the program, "1.2.0". The setting "version" plays an older one.
    std::string Version() const;

    /// Where the program may write: the player's own folder, or a temporary one that goes with the application.
    const std::filesystem::path& DataFolder() const;

private:
    struct SharedObject
    {
        std::size_t Slot;
        void* Object;
        void (*Delete)(void*);
    };

    static std::size_t NewSlot();

    void* FindShared(std::size_t slot) const { return slot < slots.size() ? slots[slot] : nullptr; }

    void KeepShared(SharedObject object);
    void DropShared();

    std::filesystem::path ChooseDataFolder();
    void StepUntilDone(const Task<>& task);
    void RunFrame(std::int64_t ticks);
    void RunFixedStep();
    void TakeWindowNews();
    void DeliverWindowEvents();
    void Do(FrameStep step);
    void SetPaused(bool value);
    void Leave();

    Engine::Settings settings;
    std::optional<TemporaryFolder> temporaryFolder;
    std::filesystem::path dataFolder;
    Clock clock;
    Random random;
    Subscription randomUse = Random::MakeCurrent(random);
    Engine::Display display;
    Engine::Preferences preferences;
    Engine::Device device;
    FrameLoop loop; // goes after all that runs tasks, and tells which of them hang
    CancellationSource exit;
    std::shared_ptr<Scope> services;

    std::array<Event<>, static_cast<std::size_t>(FrameStep::Count)> steps;
    std::array<Event<const WindowEvent&, bool&>, static_cast<std::size_t>(WindowLayer::Count)> windowHandlers;
    std::vector<WindowEvent> windowEvents;
    std::vector<void*> slots;
    std::vector<SharedObject> shared; // in the order in which they were complete
    bool hasFocus = true, isPaused = false, isInFrame = false, isLeaving = false, isOver = false;
};

template <class T>
T& Application::Shared()
{
    static const std::size_t slot = NewSlot();
    if (void* found = FindShared(slot)) return *static_cast<T*>(found);
    auto made = std::make_unique<T>();
    KeepShared({slot, made.get(), [](void* object) { delete static_cast<T*>(object); }});
    return *made.release();
}

} // namespace Engine
