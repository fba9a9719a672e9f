#pragma once

#include "engine/ui/layout/LayoutGroup.h"

namespace Engine
{

/// Sets children one after another: see Row and Column.
class LineGroup : public LayoutGroup
{
public:
    float Spacing = 0;
    LayoutAxes Control = LayoutAxes::Both; // children take their preferred size, or less where room lacks
    LayoutAxes Expand = LayoutAxes::None;  // children share the room that is left over

    LayoutSize MeasureLayout(LayoutAxis axis) override;
    void ArrangeLayout(LayoutAxis axis) override;

protected:
    explicit LineGroup(LayoutAxis line) : line(line) {}

private:
    LayoutSize SizeOf(RectTransform& child, LayoutAxis axis) const;
    void ArrangeLine();
    void ArrangeAcross();

    LayoutAxis line;

    BOOST_DESCRIBE_CLASS(LineGroup, (LayoutGroup), (Spacing, Control, Expand), (), ())
};

/// From left to right.
class Row : public LineGroup
{
public:
    Row() : LineGroup(LayoutAxis::Width) {}

    BOOST_DESCRIBE_CLASS(Row, (LineGroup), (), (), ())
};

/// From top to bottom.
class Column : public LineGroup
{
public:
    Column() : LineGroup(LayoutAxis::Height) {}

    BOOST_DESCRIBE_CLASS(Column, (LineGroup), (), (), ())
};

} // namespace Engine
