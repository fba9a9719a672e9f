/*
 * Builds small trees of rectangles under a canvas and compares where they end up, mostly as text.
 * Anchored rectangles are right as soon as they are read, whereas rows, columns, grids and fits
 * need a pass: either a frame or Layout::RebuildNow, which has its result at once. The cases
 * change plain fields and rely on that pass to notice them. Places are described from the parent's
 * upper left corner, although the engine's y axis points up.
 */
#include "engine/host/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/layout/Grid.h"
#include "engine/ui/layout/Layout.h"
#include "engine/ui/layout/LayoutElement.h"
#include "engine/ui/layout/LineGroup.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

using namespace Engine;

namespace
{

/// A screen canvas of 1000 × 2000 units on 500 × 1000 pixels.
class LayoutTest : public testing::Test
{
protected:
    // The display gets its size before the canvas exists, and the rebuild then gives the canvas
    // its 1000 × 2000 units. Without it, a test that steps no frame would measure against a canvas
    // not yet laid out.
    LayoutTest()
    {
        application.Display().Resize(500, 1000);
        SceneObject& object = Scenes::Current().Active().Create("Canvas");
        object.Add<RectTransform>();
        canvas = &object.Add<Canvas>();
        canvas->ReferenceSize = {1000, 2000};
        Layout::RebuildNow(canvas->Element());
    }

    RectTransform& Add(RectTransform& parent, Vec2 size = Vec2())
    {
        SceneObject& object = parent.Object().GetScene().Create("Element", parent.Object());
        RectTransform& rect = object.Add<RectTransform>();
        rect.SetSize(size);
        return rect;
    }

    /// Left, top, width and height in the parent.
    static std::string Describe(const RectTransform& rect)
    {
        const Rect parent = rect.ParentRect()->GetRect();
        // The local position is that of the pivot and the rectangle is relative to the pivot, so
        // their sum is the lower left corner. The height is subtracted to get from there to the
        // top: a badge 20 high, 1750 above the bottom of a panel of 1800, lies 1800 - 1750 - 20 =
        // 30 below its top.
        const Vec2 corner = rect.LocalPosition().XY() + rect.GetRect().Min;
        return fmt::format("{:g},{:g} {:g}x{:g}", corner.x - parent.Min.x, parent.Max.y - corner.y - rect.Size().y,
                           rect.Size().x, rect.Size().y);
    }

    // Lists inactive and ignored children as well. The cast is unchecked, so every child must have
    // a RectTransform.
    static std::string DescribeChildren(const RectTransform& rect)
    {
        std::string text;
        for (int i = 0; i < rect.ChildCount(); i++)
            text += (i ? " | " : "") + Describe(static_cast<RectTransform&>(rect.Child(i)));
        return text;
    }

    Application application;
    Canvas* canvas;
};

TEST_F(LayoutTest, ARectangleIsRightAtEveryMoment)
{
    RectTransform& panel = Add(canvas->Element());
    RectTransform& badge = Add(panel, {50, 20});
    panel.SetPlace(RectPlace::All);
    // Stretched over its parent, a rectangle has the parent's size plus this difference: 1000 -
    // 100 by 2000 - 200, which leaves margins of 50 and 100.
    panel.SetSizeDelta({-100, -200});
    badge.SetPlace(RectPlace::TopRight);
    // Counted from the panel's upper right corner, so the left edge is at 900 - 10 - 50 = 840. On
    // the canvas the badge's upper right corner is then at 940, 1870, and half of that in pixels.
    badge.SetOffset({-10, -30});
    EXPECT_EQ(Describe(panel), "50,100 900x1800");
    EXPECT_EQ(Describe(badge), "840,30 50x20");
    EXPECT_EQ(badge.WorldCorners()[2], Vec3(470, 935, 0)); // on the screen, in pixels

    panel.SetSize({500, 600});
    EXPECT_EQ(Describe(badge), "440,30 50x20");
    badge.SetLocalPosition({0, 0, 0});
    // The panel grows by 100 on either side of its middle, and the badge moves along with the
    // right edge.
    panel.SetSize({700, 600});
    EXPECT_EQ(badge.LocalPosition(), Vec3(100, 0, 0)); // it hangs at the right edge

    // Another parent: either the place in the world stays, or the place in the layout.
    const Vec3 place = badge.Position();
    badge.SetParent(&canvas->Element());
    EXPECT_EQ(badge.Position(), place);
    badge.SetOffset({-10, -30});
    // The offset of -10, -30 is kept and now counts from the panel's corner: 700 - 10 - 50 = 640.
    badge.SetParent(&panel, Keeping::Local);
    EXPECT_EQ(Describe(badge), "640,30 50x20");
}

TEST_F(LayoutTest, LinesShareTheRoomBetweenTheirChildren)
{
    struct Case
    {
        const char* Name;
        void (*Change)(Row& row);
        std::string Places;
    };

    // Inside the padding there are 380 × 160 units, and the children with their spacing take 310
    // of the width. The other 70 move both to the right when aligned, or give each 35 more when
    // spread. Without control only the slots grow, not the children. At a width of 180, 150 are
    // left for the wanted 300, so both are halved.
    const Case cases[] = {
        {"own sizes", [](Row&) {}, "10,20 100x50 | 120,20 200x80"},
        {"aligned", [](Row& row) { row.Alignment = RectPlace::BottomRight; }, "80,130 100x50 | 190,100 200x80"},
        {"spread", [](Row& row) { row.Expand = LayoutAxes::Both; }, "10,20 135x160 | 155,20 235x160"},
        {"not controlled",
         [](Row& row) {
             row.Control = LayoutAxes::None;
             row.Expand = LayoutAxes::Width;
         },
         "10,20 100x50 | 155,20 200x80"},
        {"too narrow", [](Row& row) { row.Element().SetSize(LayoutAxis::Width, 180); }, "10,20 50x50 | 70,20 100x80"},
    };
    for (const Case& test : cases)
    {
        SCOPED_TRACE(test.Name);
        RectTransform& rect = Add(canvas->Element(), {400, 200});
        Row& row = rect.Object().Add<Row>();
        row.Padding = {10, 20, 10, 20};
        row.Spacing = 10;
        Add(rect, {100, 50});
        Add(rect, {200, 80});
        // This child and the next must not take room. They would upset all the numbers with their
        // 999, and they come last so that the comparison can stop before them.
        Add(rect, {999, 999}).Object().Add<LayoutElement>().Ignore = true;
        Add(rect, {999, 999}).Object().SetActive(false);
        test.Change(row);
        application.Step(0.02);
        EXPECT_TRUE(DescribeChildren(rect).starts_with(test.Places + " | ")) << DescribeChildren(rect);
    }
}

TEST_F(LayoutTest, GridsFillTheirCells)
{
    struct Case
    {
        const char* Name;
        void (*Change)(Grid& grid);
        std::string Places;
    };

    // Two columns need 210 of the 300 units and three need 320, so two fit by themselves, while a
    // demand for three is met even beyond the edge. Starting at the bottom right reverses the
    // filling, but the block of 210 × 170 stays at the upper left.
    const Case cases[] = {
        {"as many as fit", [](Grid&) {}, "0,0 | 110,0 | 0,60 | 110,60 | 0,120"},
        {"columns", [](Grid& grid) { grid.Columns = 3; }, "0,0 | 110,0 | 220,0 | 0,60 | 110,60"},
        {"no column counts as one", [](Grid& grid) { grid.Columns = 0; }, "0,0 | 0,60 | 0,120 | 0,180 | 0,240"},
        {"rows, column by column",
         [](Grid& grid) {
             grid.Rows = 2;
             grid.StartAxis = LayoutAxis::Height;
         },
         "0,0 | 0,60 | 110,0 | 110,60 | 220,0"},
        {"from the bottom right",
         [](Grid& grid) {
             grid.Columns = 2;
             grid.StartCorner = RectPlace::BottomRight;
         },
         "110,120 | 0,120 | 110,60 | 0,60 | 110,0"},
    };
    for (const Case& test : cases)
    {
        SCOPED_TRACE(test.Name);
        RectTransform& rect = Add(canvas->Element(), {300, 400});
        Grid& grid = rect.Object().Add<Grid>();
        grid.Cell = {100, 50};
        grid.Spacing = {10, 10};
        for (int i = 0; i < 5; i++)
            Add(rect);
        test.Change(grid);
        application.Step(0.02);
        std::string places = DescribeChildren(rect);
        // Takes out the 7 characters of the expected size to keep the cases short. A child of
        // another size keeps its text and so fails the comparison.
        for (std::size_t at; (at = places.find(" 100x50")) != places.npos;)
            places.erase(at, 7);
        EXPECT_EQ(places, test.Places);
    }
}

TEST_F(LayoutTest, AChangedFieldIsEnoughAndReachesTheParents)
{
    RectTransform& outer = Add(canvas->Element());
    outer.Object().Add<Column>().Padding = {5, 5, 5, 5};
    outer.Object().Add<Fit>();
    RectTransform& inner = Add(outer);
    Row& row = inner.Object().Add<Row>();
    LayoutElement& leaf = Add(inner).Object().Add<LayoutElement>();
    leaf.Width = 100;
    leaf.Height = 40;
    Add(inner, {10, 10});
    application.Step(0.02);
    // The width is 100 + 10 plus 5 of padding on both sides, the height that of the taller child,
    // 40, plus 10.
    EXPECT_EQ(outer.Size(), Vec2(120, 50));

    leaf.Height = 60;
    row.Spacing = 7;
    application.Step(0.02);
    EXPECT_EQ(outer.Size(), Vec2(127, 70));
    leaf.Height = 80;
    Layout::RebuildNow(outer);
    EXPECT_EQ(inner.Size(), Vec2(117, 80)); // it has the room at once
    // A height that is not a number counts as none and does not spread to the parents. The other
    // child's 10 then decide: 5 + 10 + 5 = 20.
    leaf.Height = std::numeric_limits<float>::quiet_NaN();
    Layout::RebuildNow(outer);
    EXPECT_EQ(outer.Size(), Vec2(127, 20));
}

TEST_F(LayoutTest, CanvasesFollowTheScreen)
{
    EXPECT_EQ(canvas->Element().Size(), Vec2(1000, 2000));
    application.Display().Resize(800, 800);
    application.Step(0.02);
    // By default the width decides: 800 pixels for 1000 units is a factor of 0.8, which makes the
    // height 1000 as well. Matching the height gives 800 / 2000 = 0.4 and therefore 2000 units
    // each way.
    EXPECT_EQ(canvas->Element().Size(), Vec2(1000, 1000));
    canvas->MatchHeight = 1;
    application.Step(0.02);
    EXPECT_EQ(canvas->Element().Size(), Vec2(2000, 2000));
    EXPECT_FLOAT_EQ(canvas->ScaleFactor(), 0.4f);
    EXPECT_EQ(canvas->Element().WorldCorners()[2], Vec3(800, 800, 0));
}

} // namespace
