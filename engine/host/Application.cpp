#include "engine/host/Application.h"

#include "engine/core/Errors.h"

namespace Engine
{

namespace
{
Application* current = nullptr;
} // namespace

Application::Application(Settings settings) : settings(std::move(settings))
{
    if (current) throw InvalidOperationError("Only one application can run at a time.");
    current = this;
    clock.SetStepped(true);
}

Application::~Application()
{
    DropShared();
    current = nullptr;
}

Application& Application::Current()
{
    if (!current) throw InvalidOperationError("No application is running.");
    return *current;
}

void Application::Step(double seconds)
{
    RunFrame(Clock::ToTicks(seconds));
}

void Application::RunFrame(std::int64_t ticks)
{
    clock.BeginFrame(ticks);
    DeliverWindowEvents();
    Do(FrameStep::WindowEvents);

    Do(FrameStep::Input);

    while (clock.BeginFixedStep())
        RunFixedStep();

    Do(FrameStep::Update);

    Do(FrameStep::LateUpdate);
    Do(FrameStep::Cameras);
    Do(FrameStep::Particles);

    Do(FrameStep::Layout);
    Do(FrameStep::Destroy);

    Do(FrameStep::Draw);
}

void Application::RunFixedStep()
{
    Do(FrameStep::FixedStart);
    Do(FrameStep::FixedUpdate);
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
            if (!isKept) isKept = handler(event);
        });
}

void Application::Send(WindowEvent event)
{
    windowEvents.push_back(std::move(event));
}

void Application::DeliverWindowEvents()
{
    for (const WindowEvent& event : std::exchange(windowEvents, {}))
    {
        bool isKept = false;
        for (auto& handlers : windowHandlers)
            handlers.RaiseEach("{0}", event, isKept);
    }
}

std::size_t Application::NewSlot()
{
    static std::size_t last = 0;
    return last++;
}

void Application::KeepShared(SharedObject object)
{
    if (object.Slot >= slots.size()) slots.resize(object.Slot + 1);
    slots[object.Slot] = object.Object;
    shared.push_back(object);
}

void Application::DropShared()
{
    while (!shared.empty())
    {
        const SharedObject last = shared.back();
        shared.pop_back();
        last.Delete(last.Object);
        slots[last.Slot] = nullptr;
    }
}

} // namespace Engine
