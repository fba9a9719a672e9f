#pragma once

#include "engine/async/Task.h"
#include "engine/data/TypeOf.h"
#include "engine/scene/Component.h"

namespace Engine
{

/// A way for a view to come or go: a component on it, named by its ShowTransition or HideTransition.
class Transition : public Component
{
public:
    /// For whom asks for no motion: the view then comes or goes within the call.
    enum class NoMotion
    {
        Yes
    };
    static constexpr NoMotion None = NoMotion::Yes;

    /// Before the view is seen, or before it begins to leave.
    virtual void Prepare() {}

    /// The frame waits for its end, but not longer than five seconds.
    virtual Task<> Animate() = 0;

    /// However it ended.
    virtual void CleanUp() {}

    BOOST_DESCRIBE_CLASS(Transition, (Component), (), (), ())
};

/// The view's own transition unless told otherwise, another one, or none at all.
class TransitionChoice
{
public:
    TransitionChoice() = default;

    TransitionChoice(Transition::NoMotion) : isOwn(false) {}

    TransitionChoice(Transition& other) : other(other), isOwn(false) {}

    /// For a view whose own one is `own`. Another transition counts for the view on which it lies.
    Transition* Choose(const Component& view, const Ref<Transition>& own) const
    {
        if (isOwn || (other && &other->Object() != &view.Object())) return own.Get();
        return other.Get();
    }

private:
    Ref<Transition> other;
    bool isOwn = true;
};

} // namespace Engine
