/*
 * Sets children into equal cells. Counts derives columns and rows from the number of children and
 * the fixed counts or the width, and Span turns cells into lengths for measuring and arranging.
 * Heights depend on the width of the pass before, as that decides how many columns fit.
 */
#include "engine/ui/layout/Grid.h"

#include <algorithm>
#include <cmath>

namespace Engine
{

namespace
{
int DivideUp(int a, int b)
{
    return (a + b - 1) / b;
}
} // namespace

float Grid::Span(LayoutAxis axis, int cells) const
{
    const int i = static_cast<int>(axis);
    // Three cells of 100 with gaps of 10 take 320. The max keeps zero cells from counting a
    // negative gap.
    return Cell[i] * static_cast<float>(cells) + Spacing[i] * static_cast<float>(std::max(cells - 1, 0));
}

IVec2 Grid::Counts()
{
    const int count = static_cast<int>(Children().size());
    if (count == 0) return {0, 0};
    int columns;
    if (Columns)
        columns = std::max(*Columns, 1);
    else if (Rows)
        columns = DivideUp(count, std::max(*Rows, 1));
    else
    {
        const float pitch = Cell.x + Spacing.x;
        // The last column needs no gap, so one is added to the room: 320 at a pitch of 110 gives 3
        // columns, not 2. The small extra absorbs rounding errors.
        const float fitting = pitch > 0 ? (InnerSize(LayoutAxis::Width) + Spacing.x + 0.001f) / pitch : 1;
        columns = std::max(ToInt32(std::floor(fitting)), 1);
    }
    const int rows = DivideUp(count, columns);
    if (StartAxis == LayoutAxis::Width) return {std::min(columns, count), rows};
    // Filling downwards may need fewer columns than allowed: 5 children in at most 4 columns make
    // 2 rows, and so 3 columns.
    return {DivideUp(count, rows), rows};
}

LayoutSize Grid::MeasureLayout(LayoutAxis axis)
{
    if (axis == LayoutAxis::Height)
    {
        const float size = Span(axis, Counts().y) + Padding.Along(axis);
        return {size, size, -1};
    }
    const int count = static_cast<int>(Children().size());
    if (Columns || Rows)
    {
        const float size = Span(axis, Columns ? std::max(*Columns, 1) : Counts().x) + Padding.Along(axis);
        return {size, size, -1};
    }
    // Prefers a shape near a square: 10 children ask for 4 columns, but accept one.
    const int square = ToInt32(std::ceil(std::sqrt(static_cast<float>(count))));
    return {Span(axis, std::min(count, 1)) + Padding.Along(axis), Span(axis, square) + Padding.Along(axis), -1};
}

void Grid::ArrangeLayout(LayoutAxis axis)
{
    const int i = static_cast<int>(axis);
    const IVec2 counts = Counts();
    const int corner = static_cast<int>(StartCorner);
    const bool isReversed = axis == LayoutAxis::Width ? corner % 3 == 2 : corner / 3 == 2;
    const bool isMainAxis = StartAxis == axis;
    const int perLine = StartAxis == LayoutAxis::Width ? counts.x : counts.y;
    const float start = StartOffset(axis, Span(axis, counts[i]));

    int index = 0;
    for (RectTransform* child : Children())
    {
        int place = isMainAxis ? index % perLine : index / perLine;
        if (isReversed) place = counts[i] - 1 - place;
        Place(*child, axis, start + (Cell[i] + Spacing[i]) * static_cast<float>(place), Cell[i]);
        index++;
    }
}

} // namespace Engine
