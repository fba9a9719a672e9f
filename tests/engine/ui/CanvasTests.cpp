/*
 * Checks that an exception thrown while a graphic draws ends up in the log and leaves no mark on
 * later frames, by comparing a picture from before with one from after.
 */
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/host/Application.h"
#include "engine/render/Graphics.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace
{

class Broken : public Graphic
{
public:
    void Draw(CanvasMesh&) override { throw InvalidDataError("No light."); }
};

TEST(Canvas, IsWholeAgainAfterAnError)
{
    Application application{{{"display", "offscreen"}}};
    SceneObject& root = Scenes::Current().Active().Create("Canvas");
    root.Add<RectTransform>();
    root.Add<Canvas>();
    root.Add<Image>();
    application.Step(0.02);
    const Picture whole = CaptureFrame();

    SceneObject& part = root.GetScene().Create("Part", root);
    part.Add<RectTransform>();
    part.Add<Broken>();
    const LogCapture log;
    application.Step(0.02);
    EXPECT_TRUE(log.Contains("No light."));
    // The part that fails is still there, but the frame with the error is over; now no pixel may
    // differ.
    application.Step(0.02);
    EXPECT_EQ(CaptureFrame().CountDifferent(whole), 0);
}

} // namespace
