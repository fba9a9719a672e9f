/*
 * Renders nested masks offscreen and looks at single pixels to see that an image is cut by its own
 * mask and by the one around it. Each round sets the masks, steps a frame and only then captures
 * it. The outer mask covers 50 to 350 both ways, the inner one its right half, and y counts from
 * below.
 */
#include "engine/host/Application.h"
#include "engine/render/Graphics.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Mask.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace
{

TEST(Mask, CutsTogetherWithThoseAroundIt)
{
    Application application{{{"display", "offscreen"}, {"size", "400x400"}}};
    SceneObject& root = Scenes::Current().Active().Create("Canvas");
    root.Add<RectTransform>();
    root.Add<Canvas>().ReferenceSize = {400, 400};
    const auto add = [](SceneObject& parent, RectPlace place, Vec2 size) -> Mask& {
        SceneObject& object = parent.GetScene().Create("Mask", parent);
        RectTransform& rect = object.Add<RectTransform>();
        rect.SetPlace(place);
        // A stretched mask takes its size from its anchors, so only a centred one is given a size.
        if (place == RectPlace::Center) rect.SetSize(size);
        return object.Add<Mask>();
    };
    Mask& outer = add(root, RectPlace::Center, {300, 300});
    Mask& inner = add(outer.Object(), RectPlace::All, {});
    inner.Element().SetAnchors({0.5f, 0}, {1, 1}); // the right half
    outer.Radius = 100;
    inner.Object().Add<Image>();

    for (const float radius : {0.f, 60.f})
    {
        inner.Radius = radius;
        application.Step(0.02);
        const Picture picture = CaptureFrame();
        const auto isShown = [&](int x, int y) { return picture.At(x, y).r > 200; };
        EXPECT_TRUE(isShown(275, 200));
        // The inner mask would show this point even with its radius of 60, so only the outer
        // radius of 100 can cut it.
        EXPECT_FALSE(isShown(325, 75)) << "the outer one's corner";
        EXPECT_EQ(isShown(204, 54), radius == 0) << "the inner one's corner";
        EXPECT_FALSE(isShown(190, 200));
    }

    outer.Radius = inner.Radius = 0;
    inner.Element().SetAnchors({0.5f, 0.5f}, {1, 1}); // its upper half, with things that go on below
    Mask& content = add(inner.Object(), RectPlace::All, {});
    content.Element().SetAnchors({0, -1}, {1, 1});
    content.Object().Add<Image>();
    inner.Softness = 40;
    inner.Fades = LayoutAxes::Height;
    application.Step(0.02);
    const Picture picture = CaptureFrame();
    // The first point is 5 from the right side and undimmed, as only the height fades. The last is
    // 35 below the edge at 200, where little of the content is left.
    EXPECT_GT(picture.At(345, 205).r, 250);
    EXPECT_GT(picture.At(275, 205).r, 250);
    EXPECT_LT(picture.At(275, 165).r, 100);
}

} // namespace
