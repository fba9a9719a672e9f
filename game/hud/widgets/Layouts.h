#pragma once

#include "engine/ui/PointerEvent.h"
#include "engine/ui/layout/Grid.h"
#include "engine/ui/layout/LineGroup.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// A grid whose last row stands in the middle when it isn't full. It needs a number of columns and fills rows first.
class CenteredGridLayoutGroup : public Grid
{
public:
    void ArrangeLayout(LayoutAxis axis) override;

private:
    BOOST_DESCRIBE_CLASS(CenteredGridLayoutGroup, (Grid), (), (), ())
};

/// Deals its children out to as few rows as possible, which differ by one at most, the fuller ones above: 7 make rows
/// of 4 and 3. Then it scales itself to fill the width.
class CenteredRowsLayoutGroup : public LayoutGroup
{
public:
    Vec2 cellSize{160, 220}, spacing{16, 16};
    int maxColumns = 5; // less than one counts as one
    float maxRowWidth = 994;
    float maxScale = 1.4f;

    LayoutSize MeasureLayout(LayoutAxis axis) override;
    void ArrangeLayout(LayoutAxis axis) override;

private:
    float Span(LayoutAxis axis, int cells) const;
    int RowCount();
    int RowLength(int row);

    BOOST_DESCRIBE_CLASS(CenteredRowsLayoutGroup, (LayoutGroup), (cellSize, spacing, maxColumns, maxRowWidth, maxScale),
                         (), ())
};

/// A column that is as high as its content, unless a layout around it says how high it is.
class ContentHeightVerticalLayoutGroup : public Column
{
public:
    void ArrangeSelf(LayoutAxis axis) override;

private:
    BOOST_DESCRIBE_CLASS(ContentHeightVerticalLayoutGroup, (Column), (), (), ())
};

/// Wants for its element what the layout of another one wants.
class LayoutContentProxy : public UiComponent
{
public:
    Ref<RectTransform> content;

    LayoutSize MeasureLayout(LayoutAxis axis) override { return content ? content->Measure(axis) : LayoutSize(); }

private:
    BOOST_DESCRIBE_CLASS(LayoutContentProxy, (UiComponent), (content), (), ())
};

/// Beside a ScrollView: it is as high as its content, up to a limit, and only scrolls beyond that.
class ScrollViewMaxHeight : public UiComponent, public IDragGate
{
public:
    Ref<RectTransform> content;
    float maxHeight = 500;

    LayoutSize MeasureLayout(LayoutAxis axis) override;

    int LayoutPriority() const override { return 1; }

    bool AllowsDrag(const PointerEvent&) override { return content && content->Size().y > maxHeight; }

private:
    BOOST_DESCRIBE_CLASS(ScrollViewMaxHeight, (UiComponent), (content, maxHeight), (), ())
};

} // namespace KV
