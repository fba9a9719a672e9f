#pragma once

#include "engine/async/Task.h"
#include "engine/data/TypeOf.h"
#include "engine/scene/Component.h"

namespace Engine
{

enum class TransitionChoice
{
    Own, // the view's
    None // it comes or goes within the call
};

/// A way for a view to come or go: a component on it, named by its ShowTransition or HideTransition.
class Transition : public Component
{
public:
    static constexpr TransitionChoice None = TransitionChoice::None;

    /// Before the view is seen, or before it begins to leave.
    virtual void Prepare() {}

    /// The frame waits for its end, but not longer than five seconds.
    virtual Task<> Animate() = 0;

    /// However it ended.
    virtual void CleanUp() {}

    BOOST_DESCRIBE_CLASS(Transition, (Component), (), (), ())
};

} // namespace Engine
