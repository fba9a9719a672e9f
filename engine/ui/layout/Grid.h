#pragma once

#include "engine/ui/layout/LayoutGroup.h"

namespace Engine
{

/// Sets children into cells of one size. Without a number of columns or rows it takes as many columns as fit.
class Grid : public LayoutGroup
{
public:
    Vec2 Cell{100, 100};
    Vec2 Spacing;
    std::optional<int> Columns, Rows; // less than one counts as one; Columns wins
    RectPlace StartCorner = RectPlace::TopLeft;
    LayoutAxis StartAxis = LayoutAxis::Width; // rows are filled first

    LayoutSize MeasureLayout(LayoutAxis axis) override;
    void ArrangeLayout(LayoutAxis axis) override;

protected:
    /// Columns and rows that the children take at the present width.
    IVec2 Counts();

    /// What so many cells take, with the gaps between them.
    float Span(LayoutAxis axis, int cells) const;

private:
    BOOST_DESCRIBE_CLASS(Grid, (LayoutGroup), (Cell, Spacing, Columns, Rows, StartCorner, StartAxis), (), ())
};

} // namespace Engine
