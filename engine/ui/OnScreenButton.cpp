/*
 * Holds a control at a value while a finger is down. OnInput lets go of a finger that has left
 * before it looks for a new one, so both can happen in one call. SetFinger makes each change,
 * sending the value and scaling the element.
 */
#include "engine/ui/OnScreenButton.h"

#include "engine/input/Input.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Pointers.h"

namespace Engine
{

bool OnScreenButton::IsOn(Vec2 point) const
{
    const std::vector<ElementHit> hits = Pointers::Current().HitTest(point);
    // Only the foremost hit counts: something above the button blocks it, while its own children
    // belong to it.
    if (hits.empty() || hits.front().IsSilent) return false;
    const RectTransform& hit = hits.front().Element->Element();
    return &hit == &GetTransform() || hit.IsBelow(GetTransform());
}

void OnScreenButton::OnInput()
{
    const Touchscreen& screen = Input::Current().Screen();
    if (finger)
    {
        const Touch* touch = screen.Find(*finger);
        if (!touch || !touch->IsHeld()) SetFinger({});
    }
    for (const Touch& touch : screen.Touches())
        if (!finger && touch.IsNew() && IsOn(touch.StartPosition)) SetFinger(touch.Finger);
}

void OnScreenButton::SetFinger(std::optional<int> value)
{
    // Without a change there is nothing to do; scaling twice would leave the wrong size.
    if (IsPressed() == value.has_value()) return;
    finger = value;
    Send(IsPressed() ? Value : Vec2());
    GetTransform().SetLocalScale(GetTransform().LocalScale() * (IsPressed() ? PressedScale : 1 / PressedScale));
}

void OnScreenButton::OnDisabled()
{
    SetFinger({});
    OnScreenControl::OnDisabled(); // drops what was just sent: no action performs for it
}

} // namespace Engine
