#include "engine/host/Application.h"
#include "engine/render/Camera.h"
#include "engine/render/CanvasBatch.h"
#include "engine/render/Graphics.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Transform.h"
#include "tests/engine/render/Shapes.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace
{

class DrawingTests : public testing::Test
{
protected:
    Picture Draw()
    {
        application.Step(0.02);
        return CaptureFrame();
    }

    Application application{{{"display", "offscreen"}, {"width", "100"}, {"height", "100"}}};
    Scene scene = Scenes::Current().Create("Test");
};

TEST_F(DrawingTests, EachSideOfACubeShowsItsColourAlsoWhenMirrored)
{
    SceneObject& cube = scene.Create("Cube");
    cube.Add<MeshFilter>().Mesh = MakeCube();
    cube.Add<MeshRenderer>().Materials = {
        std::make_shared<Material>("Plain", Graphics::Current().Shader(BuiltInShader::Unlit))};
    Camera& camera = scene.Create("Camera").Add<Camera>();
    camera.FieldOfView = 30;

    for (const float mirror : {1.f, -1.f})
    {
        cube.GetTransform().SetLocalScale({mirror, 1, 1});
        const Vec3 middle(mirror / 2, 0.5f, 0.5f);
        for (int side = 0; side < 6; side++)
        {
            Vec3 direction;
            direction[side / 2] = side % 2 ? 1.f : -1.f;
            camera.GetTransform().SetPose(middle + direction * 4, LookRotation(-direction));
            const bool isSwapped = mirror < 0 && side < 2;
            Color32 expected(0, 0, 0);
            (side < 2 ? expected.r : side < 4 ? expected.g : expected.b) = (side % 2 != 0) != isSwapped ? 255 : 128;
            EXPECT_EQ(Draw().At(50, 50), expected) << "side " << side << ", mirror " << mirror;
        }
    }
}

TEST_F(DrawingTests, CanvasesLieOverTheCamerasInTheirOrderAndWithinTheirClips)
{
    const auto box = [](float left, float right, Color32 color) {
        const CanvasVertex corners[] = {{{left, 10, 0}, {0, 0}, color},
                                        {{left, 90, 0}, {0, 1}, color},
                                        {{right, 90, 0}, {1, 1}, color},
                                        {{right, 10, 0}, {1, 0}, color}};
        const std::uint32_t triangles[] = {0, 1, 2, 0, 2, 3};
        auto batch = std::make_shared<CanvasBatch>();
        batch->Set(corners, triangles);
        return batch;
    };
    const std::shared_ptr<CanvasBatch> red = box(10, 60, {200, 0, 0}), blue = box(40, 90, {0, 0, 200});
    blue->Clip = Rect{{0, 0}, {100, 50}};
    Graphics::Current().Screen = {red, blue};
    const Picture picture = Draw();
    EXPECT_EQ(picture.At(20, 20), Color32(200, 0, 0));
    EXPECT_EQ(picture.At(50, 20), Color32(0, 0, 200));
    EXPECT_EQ(picture.At(50, 60), Color32(200, 0, 0));
    EXPECT_EQ(picture.At(80, 60), picture.At(5, 5));
}

} // namespace
