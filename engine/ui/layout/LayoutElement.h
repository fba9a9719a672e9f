#pragma once

#include "engine/ui/UiComponent.h"

namespace Engine
{

/// Says by hand what its element wants from a layout. Members without a value leave it to the other components.
class LayoutElement : public UiComponent
{
public:
    std::optional<float> MinWidth, MinHeight;
    std::optional<float> Width, Height; // preferred
    std::optional<float> FlexibleWidth, FlexibleHeight;
    int Priority = 1;
    bool Ignore = false; // layouts of the parent leave this element alone

    LayoutSize MeasureLayout(LayoutAxis axis) override
    {
        if (axis == LayoutAxis::Width) return {MinWidth.value_or(-1), Width.value_or(-1), FlexibleWidth.value_or(-1)};
        return {MinHeight.value_or(-1), Height.value_or(-1), FlexibleHeight.value_or(-1)};
    }

    int LayoutPriority() const override { return Priority; }

    BOOST_DESCRIBE_CLASS(LayoutElement, (UiComponent),
                         (MinWidth, MinHeight, Width, Height, FlexibleWidth, FlexibleHeight, Priority, Ignore), (), ())
};

/// Gives its own element the preferred size.
class Fit : public UiComponent
{
public:
    LayoutAxes Axes = LayoutAxes::Both;

    void ArrangeSelf(LayoutAxis axis) override
    {
        if (Includes(Axes, axis)) Element().DriveSize(axis, Element().Measure(axis).Preferred);
    }

    static void Mark(Marks<Fit>& marks) { marks[&Fit::Axes].Main(); }
    BOOST_DESCRIBE_CLASS(Fit, (UiComponent), (Axes), (), ())
};

} // namespace Engine
