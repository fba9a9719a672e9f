#pragma once

#include "engine/ui/UiComponent.h"

#include <span>

namespace Engine
{

/// Base of components that place their element's children. Derived groups answer MeasureLayout and ArrangeLayout by
/// means of the protected functions.
class LayoutGroup : public UiComponent
{
public:
    Insets Padding;
    RectPlace Alignment = RectPlace::TopLeft; // of the children as a whole, where there is room left

protected:
    /// The children that take part, in their order: active, and not told to ignore the layout.
    std::span<RectTransform* const> Children();

    /// Where the first child begins, from the left or the top, when all together take `size` without the padding.
    float StartOffset(LayoutAxis axis, float size) const;

    /// From the left or the top. Without a size the child keeps its own.
    static void Place(RectTransform& child, LayoutAxis axis, float start);
    static void Place(RectTransform& child, LayoutAxis axis, float start, float size);

    /// The room between the paddings.
    float InnerSize(LayoutAxis axis) const;

    /// 0, 0.5 or 1 from the left or the top.
    float AlignmentOn(LayoutAxis axis) const;

private:
    std::vector<RectTransform*> children;
    std::uint32_t gathered = 0; // the pass in which they were

    BOOST_DESCRIBE_CLASS(LayoutGroup, (UiComponent), (Padding, Alignment), (), ())
};

} // namespace Engine
