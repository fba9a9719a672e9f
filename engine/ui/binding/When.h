#pragma once

#include "engine/scene/AuthoredEvent.h"
#include "engine/ui/binding/Binder.h"

namespace Engine
{

/// Runs authored steps on an event or command of the view model, or each time a flag turns true while it is connected:
///
///     "When": { "Event": "{OutOfFuel}", "Do": ["Warning/TweenAnimation.Restart"] }
///     "When low": { "Flag": "{!HasFuel}", "Do": [["Lamp.SetActive", true]] }
class When : public Binder
{
public:
    EventSlot<> Event;
    VariableSlot<bool> Flag;
    AuthoredEvent Do;

    void OnDisabled() override;

protected:
    void DeclareBindings() override;

private:
    std::optional<bool> last;

    BOOST_DESCRIBE_CLASS(When, (Binder), (Event, Flag, Do), (), ())
};

} // namespace Engine
