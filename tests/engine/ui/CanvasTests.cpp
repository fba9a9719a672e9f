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
    Application application{{{"display", "offscreen"}, {"size", "400x400"}}};
    SceneObject& root = Scenes::Current().Active().Create("Canvas");
    root.Add<RectTransform>();
    root.Add<Canvas>().ReferenceSize = {400, 400};
    const auto add = [&]() -> SceneObject& {
        SceneObject& object = root.GetScene().Create("Part", root);
        object.Add<RectTransform>().SetSize({200, 200});
        return object;
    };
    const auto draw = [&] {
        application.Step(0.02);
        return CaptureFrame();
    };
    add().Add<Image>();
    const Picture whole = draw();

    add().Add<Broken>();
    const LogCapture log;
    draw();
    EXPECT_TRUE(log.Contains("No light."));
    EXPECT_EQ(draw().CountDifferent(whole), 0);
}

} // namespace
