/*
 * Arranges children in centred rows, and sizes elements by their content. The two centring groups
 * work axis by axis, with Children() giving the order of the cells. In the group of rows,
 * measuring and arranging share Span, RowCount and RowLength, so a change to one of these alters
 * both. The other two classes only settle a height: one drives its own when no layout around it
 * does, the other limits what it asks for.
 */
#include "game/hud/widgets/Layouts.h"

#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace KV
{

void CenteredGridLayoutGroup::ArrangeLayout(LayoutAxis axis)
{
    Grid::ArrangeLayout(axis);
    if (axis != LayoutAxis::Width || StartAxis != LayoutAxis::Width || !Columns) return;
    const int count = static_cast<int>(Children().size()), columns = std::max(*Columns, 1), rest = count % columns;
    // A full last row needs no shift, and a single unfilled row stays as Grid has put it.
    if (rest == 0 || rest == count) return;

    const bool isReversed = AlignmentShare(StartCorner).x == 1;
    // Half of the empty cells go on each side: 5 children in 3 columns leave 2, shifted by 0.5 to
    // columns 0.5 and 1.5.
    const float pitch = Cell.x + Spacing.x, shift = static_cast<float>(columns - rest) / 2;
    // Measured for a full row, so the short one is centred under the others.
    const float start = StartOffset(axis, Span(axis, columns));
    for (int i = 0; i < rest; i++)
    {
        const float column = isReversed ? static_cast<float>(columns - 1 - i) - shift : static_cast<float>(i) + shift;
        Place(*Children()[count - rest + i], axis, start + pitch * column, Cell.x);
    }
}

float CenteredRowsLayoutGroup::Span(LayoutAxis axis, int cells) const
{
    const int i = static_cast<int>(axis);
    // There is one gap less than cells: 4 cells of 160 with gaps of 16 take 640 + 48 = 688.
    return cellSize[i] * static_cast<float>(cells) + spacing[i] * static_cast<float>(std::max(cells - 1, 0));
}

int CenteredRowsLayoutGroup::RowCount()
{
    const int columns = std::max(maxColumns, 1);
    // Rounds up: 7 children in at most 5 columns give 11 / 5 = 2 rows, and no children give none.
    return (static_cast<int>(Children().size()) + columns - 1) / columns;
}

int CenteredRowsLayoutGroup::RowLength(int row)
{
    const int rows = RowCount();
    // Spreads the remainder over the upper rows: 7 in 2 rows give 8 / 2 = 4, then 7 / 2 = 3. There
    // must be at least one row, as it is the divisor.
    return (static_cast<int>(Children().size()) + rows - 1 - row) / rows;
}

LayoutSize CenteredRowsLayoutGroup::MeasureLayout(LayoutAxis axis)
{
    const int columns = std::min(static_cast<int>(Children().size()), std::max(maxColumns, 1));
    const float size = Span(axis, axis == LayoutAxis::Width ? columns : RowCount()) + Padding.Along(axis);
    return {size, size, -1};
}

void CenteredRowsLayoutGroup::ArrangeLayout(LayoutAxis axis)
{
    const int rows = RowCount(), i = static_cast<int>(axis);
    int index = 0;
    for (int row = 0; row < rows; row++)
    {
        const int length = RowLength(row);
        const float start = StartOffset(axis, Span(axis, axis == LayoutAxis::Width ? length : rows));
        for (int column = 0; column < length; column++, index++)
        {
            const int cell = axis == LayoutAxis::Width ? column : row;
            Place(*Children()[index], axis, start + (cellSize[i] + spacing[i]) * static_cast<float>(cell), cellSize[i]);
        }
    }
    // Row 0 is the longest, so its width decides: 688 would allow 994 / 688 = 1.44 and is held to
    // 1.4, while 5 cells, 864 wide, get 1.15. Without rows RowLength would divide by zero.
    if (rows > 0)
        Element().SetLocalScale(Vec3(std::min(maxScale, maxRowWidth / Span(LayoutAxis::Width, RowLength(0)))));
}

void ContentHeightVerticalLayoutGroup::ArrangeSelf(LayoutAxis axis)
{
    if (axis != LayoutAxis::Height) return;
    const RectTransform* parent = Element().ParentRect();
    const LayoutGroup* around = parent ? parent->Get<LayoutGroup>() : nullptr;
    const auto* line = dynamic_cast<const LineGroup*>(around);
    // A line group counts only if it controls heights, any other active group always does. Setting
    // the height here as well would make two layouts contend for it.
    const bool isArranged = around && around->IsActive() && (!line || Includes(line->Control, axis));
    if (!isArranged) Element().DriveSize(axis, Element().Measure(axis).Preferred);
}

LayoutSize ScrollViewMaxHeight::MeasureLayout(LayoutAxis axis)
{
    if (!content) return {};
    const float wanted = content->Measure(axis).Preferred;
    // Only the height is limited: content of 800 asks for 500 under the default limit.
    return {-1, axis == LayoutAxis::Width ? wanted : std::min(wanted, maxHeight), -1};
}

} // namespace KV
