/*
 * Turns window events into values of named controls and hands each change to the enabled actions.
 * Events only queue up as they come; the input step then refreshes the touches, lets on-screen
 * controls send, raises the pointer event and performs, in this order. What is sent before
 * performing is delivered in the same step, while what a listener sends during it waits for the
 * next.
 */
#include "engine/input/Input.h"

#include "engine/host/Application.h"
#include "engine/input/InputAction.h"
#include "engine/input/OnScreenControl.h"

#include <algorithm>

namespace Engine
{

namespace
{
bool IsPressed(Vec2 value)
{
    return InputPerformed{value}.IsPressed();
}
} // namespace

Input& Input::Current()
{
    return Application::Current().Shared<Input>();
}

Input::Input()
{
    Application& application = Application::Current();
    subscriptions[0] =
        application.OnWindowEvent(WindowLayer::Game, [this](const WindowEvent& event) { return Take(event); });
    subscriptions[1] = application.On(FrameStep::Input, [this] { RunPhase(); });
    subscriptions[2] = application.FocusChanged.Subscribe([this](bool hasFocus) {
        if (!hasFocus) Interrupt();
    });
}

bool Input::Take(const WindowEvent& event)
{
    const auto* touch = std::get_if<TouchEvent>(&event);
    const auto* key = std::get_if<KeyEvent>(&event);
    if (touch) screen.Queue(*touch);
    if (key && !key->IsRepeat) Send("Key/" + key->Key, key->IsDown ? 1.0f : 0.0f);
    return touch || key;
}

void Input::RunPhase()
{
    screen.BeginFrame();
    QueueTouches();
    working = controls; // one may end another
    for (const Ref<OnScreenControl>& control : working)
        if (control) control->OnInput();
    working.clear();
    pointers.RaiseEach("{0}");
    Perform();
}

void Input::QueueTouches()
{
    const auto& touches = screen.Touches();
    const bool isAnyHeld = std::ranges::any_of(touches, &Touch::IsHeld);
    for (const Touch& touch : touches)
    {
        if (touch.IsNew()) queue.push_back({"Touch", Vec2(1, 0), touch.StartPosition});
        // "Touch" stands for all fingers together: of two that are down, the first to lift queues
        // nothing, and 0 follows once none is held.
        if (!touch.IsHeld() && !isAnyHeld) queue.push_back({"Touch", Vec2(0), touch.Position});
    }
}

void Input::Add(InputAction& action)
{
    // An action that was disabled and enabled again before Perform cleared the list is still in
    // it, and must not hear each change twice.
    if (std::ranges::find(actions, Ref(action)) == actions.end()) actions.push_back(action);
}

void Input::Perform()
{
    std::erase_if(actions, [](const Ref<InputAction>& action) { return !action || !action->IsEnabled(); });
    // Reversed, so that pop_back takes the oldest. As a member it lets Reset drop changes still to
    // come while listeners run.
    performing.assign(std::make_move_iterator(queue.rbegin()), std::make_move_iterator(queue.rend()));
    queue.clear();
    while (!performing.empty())
    {
        const Change change = std::move(performing.back());
        performing.pop_back();
        // A second finger sends 1 while "Touch" is at 1 already, and still counts as a fresh
        // press.
        const bool isNewFinger = change.Position && IsPressed(change.Value);
        const bool wasPressed = IsPressed(Read(change.Control)) && !isNewFinger;
        // Stored before delivery, because Deliver reads it back through Vector.
        values[change.Control] = change.Value;
        // The index and the copied Ref survive growth of the list; the count, taken beforehand,
        // keeps newly enabled actions from hearing this change.
        for (std::size_t i = 0, count = actions.size(); i < count; i++) // who listens may enable more
            if (const Ref<InputAction> action = actions[i];
                action && action->IsEnabled() && action->Uses(change.Control))
                action->Deliver(wasPressed, IsPressed(change.Value), change.Position);
    }
}

void Input::Send(std::string_view control, Vec2 value)
{
    queue.push_back({std::string(control), value, {}});
}

Vec2 Input::Read(std::string_view control) const
{
    const auto found = values.find(control);
    return found == values.end() ? Vec2(0) : found->second;
}

void Input::Reset(std::string_view control)
{
    const auto isOfControl = [&](const Change& change) { return change.Control == control; };
    std::erase_if(queue, isOfControl);
    std::erase_if(performing, isOfControl);
    if (const auto found = values.find(control); found != values.end()) found->second = Vec2(0);
}

void Input::ResetAll()
{
    queue.clear();
    performing.clear();
    values.clear();
}

void Input::Interrupt()
{
    screen.CancelAll();
    // With the values cleared, the 0 that cancelled touches queue later doesn't count as a
    // release.
    ResetAll();
}

} // namespace Engine
