#pragma once

#include "engine/ui/UiComponent.h"

namespace Engine
{

/// Nothing below its element is seen or touched outside the element's rectangle, but for what fades there. Without
/// effect on canvases in the world.
class Mask : public UiComponent
{
public:
    float Radius = 0;   // of its corners
    float Softness = 0; // over how much things fade beyond its edge

    /// "Height" fades things only at the upper and the lower edge, as they scroll, "Width" at the other two. The others
    /// cut.
    LayoutAxes Fades = LayoutAxes::Both;

    void Visit(CanvasWalk& walk) override;

    BOOST_DESCRIBE_CLASS(Mask, (UiComponent), (Radius, Softness, Fades), (), ())
};

} // namespace Engine
