#pragma once

#include "engine/core/Math.h"
#include "engine/data/TypeOf.h"
#include "engine/scene/Component.h"

#include <string>

namespace Engine
{

/// Base of components that feed a virtual control: a drive button, a surface to aim on. What they send is performed by
/// the actions that are bound to that control. A control that goes away is reset, and no action performs for it.
class OnScreenControl : public Component
{
public:
    std::string Control; // its path

    /// In each frame's input phase, after the touches are read and before elements get their pointer events: what is
    /// sent from here is performed in the same phase.
    virtual void OnInput() {}

    void OnEnabled() override;
    void OnDisabled() override;

protected:
    void Send(Vec2 value);

    void Reset();

    BOOST_DESCRIBE_CLASS(OnScreenControl, (Component), (Control), (), ())
};

} // namespace Engine
