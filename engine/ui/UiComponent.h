#pragma once

#include "engine/ui/CanvasWalk.h"
#include "engine/ui/layout/RectTransform.h"

namespace Engine
{

/// Base of components that have a say in an element's layout, or can be seen or touched. Nobody reports a change: what
/// these functions answer is asked again in each frame. The object must have a RectTransform.
class UiComponent : public Component
{
public:
    RectTransform& Element() const { return static_cast<RectTransform&>(GetTransform()); }

    /// Asked when the widths below this element are known, and for heights when all widths are final.
    virtual LayoutSize MeasureLayout(LayoutAxis) { return {}; }

    /// Whose opinion counts when several components on one object have one.
    virtual int LayoutPriority() const { return 0; }

    /// May give the element itself another size and place on one axis, after its parent has.
    virtual void ArrangeSelf(LayoutAxis) {}

    /// Gives the element's children sizes and places on one axis, once its own are final.
    virtual void ArrangeLayout(LayoutAxis) {}

    /// Changes what applies to the element and to all below it, before anything of them is drawn or touched.
    virtual void Visit(CanvasWalk&) {}

    /// After the layout of a frame in which the element's size has changed. What this changes is laid out once more.
    virtual void OnSizeChanged() {}

    void OnEnabled() override;
    void OnDisabled() override;

    static void Mark(Marks<UiComponent>& marks) { marks.Needs<RectTransform>(); }
    BOOST_DESCRIBE_CLASS(UiComponent, (Component), (), (), ())
};

} // namespace Engine
