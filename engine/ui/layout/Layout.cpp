/*
 * Runs a pass for widths and one for heights through the active part of a tree, and separately
 * reports sizes that changed. Each pass has its own number, by which LayoutGroup knows whether its
 * list of children is still current.
 */
#include "engine/ui/layout/Layout.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/UiComponent.h"

#include <utility>

namespace Engine
{

namespace
{
// One keeps counting, so that a new pass differs from the last; the other falls back to 0 when a
// rebuild ends.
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
        currentPass = ++lastPass;
        Arrange(element, axis);
    }
    currentPass = 0;
}

void Layout::Arrange(RectTransform& element, LayoutAxis axis)
{
    // All parts settle the element's own size before any of them divides it among the children,
    // who come last because they build on what they were given.
    for (UiComponent* part : element.parts)
        part->ArrangeSelf(axis);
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
    std::vector<Ref<UiComponent>> resized; // first all are found: what they do may change the tree
    FindResized(element, resized);
    // An earlier callback may have destroyed or disabled a later part, so each is checked again.
    for (const Ref<UiComponent>& part : resized)
        if (part && part->IsActive()) part->OnSizeChanged();
    return !resized.empty();
}

void Layout::FindResized(RectTransform& element, std::vector<Ref<UiComponent>>& found)
{
    // Stores the new size while comparing the old, so a change is reported once.
    if (std::exchange(element.reportedSize, element.size) != element.size)
        found.insert(found.end(), element.parts.begin(), element.parts.end());
    for (int i = 0; i < element.ChildCount(); i++)
    {
        RectTransform* child = element.Child(i).As<RectTransform>();
        if (child && child->Object().IsActive()) FindResized(*child, found);
    }
}

} // namespace Engine
