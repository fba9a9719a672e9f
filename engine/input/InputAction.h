#pragma once

#include "engine/core/CountedLock.h"
#include "engine/core/Event.h"
#include "engine/core/Math.h"
#include "engine/core/Ref.h"
#include "engine/data/TypeOf.h"

#include <optional>
#include <string>
#include <vector>

namespace Engine
{

enum class InputActionKind
{
    Value,  // performs for each value that a control delivers
    Press,  // performs when a control goes down
    Release // performs when a control that it saw going down comes up
};

BOOST_DESCRIBE_ENUM(InputActionKind, Value, Press, Release)

/// Where an action takes its value from. In files a plain path will do.
struct InputBinding
{
    std::string Control;
    std::optional<Vec2> Gives; // what a held key or button counts for; without it, the control's own value

    static void Mark(Marks<InputBinding>& marks) { marks[&InputBinding::Control].Main(); }
    BOOST_DESCRIBE_CLASS(InputBinding, (), (Control, Gives), (), ())
};

struct InputPerformed
{
    Vec2 Value{};
    std::optional<Vec2> Position; // of the finger, in pixels from the bottom left, when it was one

    bool IsPressed() const;
};

/// Something that the player can do, whatever it is bound to. It reads and performs only while somebody has enabled it:
///
///     enabled = actions.Get("Fire").Enable();
///     fired = actions.Get("Fire").Performed.Subscribe([this](const InputPerformed&) { isFireRequested = true; });
class InputAction : public Living
{
public:
    std::string Name;
    InputActionKind Kind = InputActionKind::Value;
    std::vector<InputBinding> Bindings;

    Event<InputPerformed> Performed;

    /// Enabled until the last of these subscriptions ends. A control that is already held is read, but nothing is
    /// performed for it.
    [[nodiscard]] Subscription Enable();

    bool IsEnabled() const { return enabling.IsHeld().Value(); }

    /// The sum of what its bindings give; 0 while it isn't enabled.
    Vec2 Vector() const;

    float Value() const { return Vector().x; }

private:
    friend class Input;

    bool Uses(std::string_view control) const;
    void Deliver(bool wasPressed, bool isPressed, const std::optional<Vec2>& position);

    CountedLock enabling;
    bool isPressSeen = false;

    BOOST_DESCRIBE_CLASS(InputAction, (), (Name, Kind, Bindings), (), ())
};

} // namespace Engine
