/*
 * Decides what a delivered change means for an action: the value is summed anew from all bindings,
 * while press and release follow from the one control that changed.
 */
#include "engine/input/InputAction.h"

#include "engine/input/Input.h"

#include <algorithm>

namespace Engine
{

bool InputPerformed::IsPressed() const
{
    // Either axis is enough: (0, -0.5) is pressed, (0.4, 0.4) isn't.
    return std::abs(Value.x) >= 0.5f || std::abs(Value.y) >= 0.5f;
}

Subscription InputAction::Enable()
{
    if (!IsEnabled())
    {
        // Only the first holder gets here. A control held since before has no press seen, so its
        // coming up is no release.
        isPressSeen = false;
        Input::Current().Add(*this);
    }
    return enabling.Acquire();
}

Vec2 InputAction::Vector() const
{
    Vec2 sum(0);
    if (!IsEnabled()) return sum;
    const Input& input = Input::Current();
    for (const InputBinding& binding : Bindings)
    {
        const Vec2 value = input.Read(binding.Control);
        // A key at 1 with Gives (0, 1) adds (0, 1); opposite keys cancel out.
        sum += binding.Gives ? *binding.Gives * value.x : value;
    }
    return sum;
}

bool InputAction::Uses(std::string_view control) const
{
    return std::ranges::find(Bindings, control, &InputBinding::Control) != Bindings.end();
}

void InputAction::Deliver(bool wasPressed, bool isPressed, const std::optional<Vec2>& position)
{
    const bool isPress = isPressed && !wasPressed;
    const bool isRelease = wasPressed && !isPressed && isPressSeen;
    isPressSeen = isPress || (isPressSeen && !isRelease);
    const bool performs = Kind == InputActionKind::Value || (Kind == InputActionKind::Press && isPress) ||
                          (Kind == InputActionKind::Release && isRelease);
    if (performs) Performed.RaiseEach("{0}", InputPerformed{Vector(), position});
}

} // namespace Engine
