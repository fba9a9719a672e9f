/*
 * Lists a control with the input while it is enabled, and passes its values on under its path.
 */
#include "engine/input/OnScreenControl.h"

#include "engine/input/Input.h"

namespace Engine
{

void OnScreenControl::OnEnabled()
{
    Input::Current().controls.push_back(*this);
}

void OnScreenControl::OnDisabled()
{
    std::erase(Input::Current().controls, Ref(*this));
    // Also drops values that are still queued.
    Reset();
}

void OnScreenControl::Send(Vec2 value)
{
    Input::Current().Send(Control, value);
}

void OnScreenControl::Reset()
{
    Input::Current().Reset(Control);
}

} // namespace Engine
