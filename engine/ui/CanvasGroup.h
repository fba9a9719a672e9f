#pragma once

#include "engine/ui/UiComponent.h"

namespace Engine
{

/// Settings for an element with all below it.
class CanvasGroup : public UiComponent
{
public:
    float Alpha = 1;
    bool Interactable = true;  // otherwise controls look disabled and do nothing
    bool BlocksTouches = true; // otherwise touches go through to what lies below

    void Visit(CanvasWalk& walk) override
    {
        walk.Now.Alpha *= Clamp01(Alpha);
        walk.Now.IsOpen &= BlocksTouches;
        walk.Now.IsInteractable &= Interactable;
    }

    static void Mark(Marks<CanvasGroup>& marks) { marks[&CanvasGroup::Alpha].Main(); }
    BOOST_DESCRIBE_CLASS(CanvasGroup, (UiComponent), (Alpha, Interactable, BlocksTouches), (), ())
};

} // namespace Engine
