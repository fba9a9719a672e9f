/*
 * Provides derived groups with the children that take part and with the arithmetic of padding and
 * alignment. A group asks for its children, computes a start by StartOffset, and hands the results
 * on through Place.
 */
#include "engine/ui/layout/LayoutGroup.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/layout/Layout.h"
#include "engine/ui/layout/LayoutElement.h"

namespace Engine
{

std::span<RectTransform* const> LayoutGroup::Children()
{
    // Within a pass the list is reused. Outside, where the number is 0, it is gathered on each
    // call, which invalidates spans returned earlier.
    if (gathered == Layout::Pass() && gathered != 0) return children;
    gathered = Layout::Pass();
    children.clear();
    for (int i = 0; i < Element().ChildCount(); i++)
    {
        RectTransform* child = Element().Child(i).As<RectTransform>();
        if (!child || !child->Object().IsActive()) continue;
        const LayoutElement* element = child->Get<LayoutElement>();
        // A disabled LayoutElement has no say, even if its Ignore is set.
        if (!element || !element->IsActive() || !element->Ignore) children.push_back(child);
    }
    return children;
}

float LayoutGroup::AlignmentOn(LayoutAxis axis) const
{
    return AlignmentShare(Alignment)[static_cast<int>(axis)];
}

float LayoutGroup::InnerSize(LayoutAxis axis) const
{
    return Element().Size()[static_cast<int>(axis)] - Padding.Along(axis);
}

float LayoutGroup::StartOffset(LayoutAxis axis, float size) const
{
    // An inner size of 300 and children of 200 leave 100, so centring adds 50 to the padding.
    // Children that are too large make this negative and, unless aligned to the start, begin
    // before the padding.
    return (axis == LayoutAxis::Width ? Padding.Left : Padding.Top) + (InnerSize(axis) - size) * AlignmentOn(axis);
}

void LayoutGroup::Place(RectTransform& child, LayoutAxis axis, float start)
{
    child.DrivePlace(axis, start);
}

void LayoutGroup::Place(RectTransform& child, LayoutAxis axis, float start, float size)
{
    child.DriveSize(axis, size);
    child.DrivePlace(axis, start);
}

} // namespace Engine
