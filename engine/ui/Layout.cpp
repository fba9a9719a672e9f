/*
 * Arranges a tree of elements, one axis after the other, and in a separate walk tells components
 * whose element has changed its size. While RebuildNow runs, Pass gives the number of the present
 * walk.
 */
#include "engine/ui/Layout.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/UiComponent.h"

namespace Engine
{

namespace
{
std::uint32_t lastPass = 0, currentPass = 0;
} // namespace

std::uint32_t Layout::Pass()
{
    return currentPass;
}

void Layout::RebuildNow(RectTransform& element)
{
    for (const LayoutAxis axis : EachAxis)
    {
        // Each axis gets a new number, so a component can tell whether something it remembers is
        // from this walk. Outside a rebuild it is 0.
        currentPass = ++lastPass;
        Arrange(element, axis);
    }
    currentPass = 0;
}

void Layout::Arrange(RectTransform& element, LayoutAxis axis)
{
    // Parents go before children, whose own arranging may depend on the size they are given here.
    for (UiComponent* part : element.parts)
        part->ArrangeLayout(axis);
    for (int i = 0; i < element.ChildCount(); i++)
    {
        RectTransform* child = element.Child(i).As<RectTransform>();
        if (child && child->Object().IsActive()) Arrange(*child, axis);
    }
}

bool Layout::ReportSizes(RectTransform& element)
{
    bool hasChanged = element.reportedSize != element.size;
    element.reportedSize = element.size;
    // Goes through a copy, since OnSizeChanged may add or remove components.
    if (hasChanged)
        for (UiComponent* part : std::vector(element.parts))
            if (part->IsActive()) part->OnSizeChanged();
    for (Transform* child : element.Children())
        if (RectTransform* rect = child->As<RectTransform>(); rect && rect->Object().IsActive())
            hasChanged |= ReportSizes(*rect);
    return hasChanged;
}

} // namespace Engine
