#pragma once

#include "engine/ui/layout/RectTransform.h"

namespace Engine
{

/// Gives elements their sizes and places: widths first, then heights, each asked from the leaves up and given from the
/// root down. Canvases do it once in every frame, after the scopes' PostLateTick.
class Layout
{
public:
    /// An element with all below it, at once.
    static void RebuildNow(RectTransform& element);

    /// Tells one pass from the next, so that each element is measured once in a pass; 0 between passes.
    static std::uint32_t Pass();

    /// For canvases: tells the components whose elements have another size since the last report. False when there were
    /// none.
    static bool ReportSizes(RectTransform& element);

private:
    static void Arrange(RectTransform& element, LayoutAxis axis);
    static void FindResized(RectTransform& element, std::vector<Ref<UiComponent>>& found);
};

} // namespace Engine
