#pragma once

#include "engine/core/Event.h"
#include "engine/core/Ref.h"
#include "engine/host/WindowEvent.h"
#include "engine/input/Touchscreen.h"

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Engine
{

class InputAction;
class OnScreenControl;

/// What fingers, keys and on-screen controls do, and what actions make of it. In the input phase of a frame the touches
/// are read, on-screen controls work, elements get their pointer events, and last the actions perform.
///
/// A control is known by its path: "Key/W" for keys, "Touch" for any finger, and whatever name an on-screen control
/// feeds, such as "Move". Losing the focus cancels all touches and resets all controls: nothing is performed for that.
class Input
{
public:
    static Input& Current();

    Input();
    Input(const Input&) = delete;
    Input& operator=(const Input&) = delete;

    const Touchscreen& Screen() const { return screen; }

    /// Queues a value. The next time that actions perform, which may be in this very phase, they hear of every queued
    /// value in order, of equal ones too.
    void Send(std::string_view control, Vec2 value);

    void Send(std::string_view control, float value) { Send(control, Vec2(value, 0)); }

    /// The value that was delivered last; 0 to begin with.
    Vec2 Read(std::string_view control) const;

    /// Drops what is queued and puts the control back to 0. No action performs for it.
    void Reset(std::string_view control);
    void ResetAll();

    /// The player's attention is elsewhere: cancels all touches and resets all controls.
    void Interrupt();

    /// Called between the on-screen controls and the actions.
    Subscription OnPointers(std::move_only_function<void()> work) { return pointers.Subscribe(std::move(work)); }

private:
    friend class InputAction;
    friend class OnScreenControl;

    struct Change
    {
        std::string Control;
        Vec2 Value;
        std::optional<Vec2> Position; // of the finger that went down or up
    };

    void Add(InputAction& action);
    bool Take(const WindowEvent& event);
    void RunPhase();
    void QueueTouches();
    void Perform();

    Touchscreen screen;
    std::map<std::string, Vec2, std::less<>> values;
    std::vector<Change> queue;
    std::vector<Change> performing;        // what is left of the queue while actions perform, the next one last
    std::vector<Ref<InputAction>> actions; // those that are enabled, and some that were
    std::vector<Ref<OnScreenControl>> controls, working; // those that are enabled; those that work in this phase
    Event<> pointers;
    Subscription subscriptions[3];
};

} // namespace Engine
