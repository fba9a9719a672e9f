/*
 * Sets children one after another along one axis. Measuring adds their sizes along the line and
 * takes the largest across it. ArrangeLine divides the room by the same sums, while ArrangeAcross
 * fits each child by itself; all three get a child's wishes from SizeOf, so they agree.
 */
#include "engine/ui/layout/LineGroup.h"

#include <algorithm>

namespace Engine
{

LayoutSize LineGroup::SizeOf(RectTransform& child, LayoutAxis axis) const
{
    LayoutSize size;
    if (Includes(Control, axis))
        size = child.Measure(axis);
    else
    {
        // A child that isn't controlled counts with its present size as minimum and preferred, so
        // it can't be planned smaller.
        const float own = child.Size()[static_cast<int>(axis)];
        size = {own, own, 0};
    }
    if (Includes(Expand, axis)) size.Flexible = std::max(size.Flexible, 1.f);
    return size;
}

LayoutSize LineGroup::MeasureLayout(LayoutAxis axis)
{
    LayoutSize all{0, 0, 0};
    for (RectTransform* child : Children())
    {
        const LayoutSize size = SizeOf(*child, axis);
        if (axis == line)
            all = {all.Minimum + size.Minimum, all.Preferred + size.Preferred, all.Flexible + size.Flexible};
        else
            all = {std::max(all.Minimum, size.Minimum), std::max(all.Preferred, size.Preferred),
                   std::max(all.Flexible, size.Flexible)};
    }
    // The check for no children keeps the unsigned size() - 1 from wrapping round.
    const float gaps = axis == line && !Children().empty() ? Spacing * static_cast<float>(Children().size() - 1) : 0;
    const float rest = Padding.Along(axis) + gaps;
    return {all.Minimum + rest, all.Preferred + rest, all.Flexible};
}

void LineGroup::ArrangeLayout(LayoutAxis axis)
{
    if (Children().empty()) return;
    if (axis == line)
        ArrangeLine();
    else
        ArrangeAcross();
}

void LineGroup::ArrangeLine()
{
    const LayoutSize all = MeasureLayout(line);
    const float size = Element().Size()[static_cast<int>(line)];
    // Both sizes include padding and gaps, so the difference belongs to the children alone.
    const float surplus = size - all.Preferred;
    // The room for one unit of flexibility: a surplus of 60 with weights 1 and 2 gives 20 and 40.
    const float share = surplus > 0 && all.Flexible > 0 ? surplus / all.Flexible : 0;
    // Where room lacks, all shrink by the same fraction: 150 between a minimum of 100 and a
    // preferred 200 puts each child halfway between its own two.
    const float shrink = surplus < 0 ? InverseLerp(all.Minimum, all.Preferred, size) : 1;

    float start = line == LayoutAxis::Width ? Padding.Left : Padding.Top;
    // Alignment of the whole matters only when no child takes the surplus. StartOffset expects a
    // size without padding.
    if (surplus > 0 && all.Flexible == 0) start = StartOffset(line, all.Preferred - Padding.Along(line));
    for (RectTransform* child : Children())
    {
        const LayoutSize wish = SizeOf(*child, line);
        const float given = Lerp(wish.Minimum, wish.Preferred, shrink) + wish.Flexible * share;
        // A child that keeps its size is aligned within its slot: 50 in a slot of 80, centred,
        // moves by 15. The next one still starts after the whole slot.
        if (Includes(Control, line))
            Place(*child, line, start, given);
        else
            Place(*child, line, start + (given - wish.Preferred) * AlignmentOn(line));
        start += given + Spacing;
    }
}

void LineGroup::ArrangeAcross()
{
    const LayoutAxis across = line == LayoutAxis::Width ? LayoutAxis::Height : LayoutAxis::Width;
    const float room = InnerSize(across);
    for (RectTransform* child : Children())
    {
        const LayoutSize wish = SizeOf(*child, across);
        // In a room of 100, a child of minimum 20 and preferred 60 gets 60, or 100 if flexible. A
        // minimum of 120 wins over the room, and the upper bound is raised to it because
        // std::clamp needs ordered bounds.
        const float given =
            std::clamp(room, wish.Minimum, std::max(wish.Flexible > 0 ? room : wish.Preferred, wish.Minimum));
        if (Includes(Control, across))
            Place(*child, across, StartOffset(across, given), given);
        else
            Place(*child, across, StartOffset(across, wish.Preferred));
    }
}

} // namespace Engine
