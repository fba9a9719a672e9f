#include "engine/render/CanvasBatch.h"
#include "tools/gallery/TankPage.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace
{

class DrawingTests : public testing::Test
{
protected:
    Application application{{{"display", "offscreen"}, {"width", "100"}, {"height", "100"}}};
};

TEST_F(DrawingTests, EachSideOfACubeShowsItsColourAlsoWhenMirrored)
{
    Gallery::Stage stage;
    SceneObject& cube = stage.AddMesh(
        "Cube", Gallery::MakeBoxes(
                    "Cube", {{{0, 0, 0},
                              {1, 1, 1},
                              {{{128, 0, 0}, {255, 0, 0}, {0, 128, 0}, {0, 255, 0}, {0, 0, 128}, {0, 0, 255}}}}}));
    cube.Get<MeshRenderer>()->Materials = {
        std::make_shared<Material>("Plain", Graphics::Current().Shader(BuiltInShader::Unlit))};
    stage.camera.FieldOfView = 30;

    for (const float mirror : {1.f, -1.f})
    {
        cube.GetTransform().SetLocalScale({mirror, 1, 1});
        const Vec3 middle(mirror / 2, 0.5f, 0.5f);
        for (int side = 0; side < 6; side++)
        {
            Vec3 direction;
            direction[side / 2] = side % 2 ? 1.f : -1.f;
            stage.LookAt(middle + direction * 4, middle);
            const bool isSwapped = mirror < 0 && side < 2;
            Color32 expected(0, 0, 0);
            (side < 2 ? expected.r : side < 4 ? expected.g : expected.b) = (side % 2 != 0) != isSwapped ? 255 : 128;
            EXPECT_EQ(stage.Draw().At(50, 50), expected) << "side " << side << ", mirror " << mirror;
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
    application.Step(0.02);
    const Picture picture = CaptureFrame();
    EXPECT_EQ(picture.At(20, 20), Color32(200, 0, 0));
    EXPECT_EQ(picture.At(50, 20), Color32(0, 0, 200));
    EXPECT_EQ(picture.At(50, 60), Color32(200, 0, 0));
    EXPECT_EQ(picture.At(80, 60), picture.At(5, 5));
}

/// The brightness of a place on the ground against that of ground in full light.
float LightAt(const Gallery::TankPage& page, const Picture& picture, Vec3 place)
{
    const auto green = [&](Vec3 at) {
        const Vec3 pixel = page.stage.camera.WorldToScreen(at);
        return picture.Average(ToInt32(pixel.x), ToInt32(pixel.y), 1, 1).g;
    };
    return green(place) / green({5, 0, -12});
}

TEST_F(DrawingTests, MovingShadowsFollowAndStillOnesStayUntilTheyAreDrawnAgain)
{
    Gallery::TankPage page;
    const Vec3 behindTower(-4, 0, 6), behindTankLeft(-9.8f, 0, -5), behindTankRight(-1.8f, 0, -5);
    page.Drive(-8);
    Picture picture = page.stage.Draw();
    EXPECT_LT(LightAt(page, picture, behindTower), 0.7f);
    EXPECT_LT(LightAt(page, picture, behindTankLeft), 0.7f);
    EXPECT_GT(LightAt(page, picture, behindTankRight), 0.9f);

    page.Drive(0);
    page.tower->SetActive(false);
    picture = page.stage.Draw();
    EXPECT_LT(LightAt(page, picture, behindTower), 0.7f);
    EXPECT_GT(LightAt(page, picture, behindTankLeft), 0.9f);
    EXPECT_LT(LightAt(page, picture, behindTankRight), 0.7f);

    CachedSunShadow::RenderAgain();
    EXPECT_GT(LightAt(page, page.stage.Draw(), behindTower), 0.9f);
}

TEST_F(DrawingTests, APictureOutsideTheFrameKeepsItsOpacity)
{
    Gallery::TankPage page;
    page.stage.camera.Background = Color{0, 0, 0, 0};
    page.stage.LookAt({0, 12, -30}, {0, 12, 0});
    const auto picture = std::make_shared<RenderTexture>("Studio", 64, 64);
    ASSERT_TRUE(page.stage.camera.RenderNow(*picture));

    auto batch = std::make_shared<CanvasBatch>();
    const CanvasVertex corners[] = {
        {{0, 0, 0}, {0, 0}}, {{0, 100, 0}, {0, 1}}, {{100, 100, 0}, {1, 1}}, {{100, 0, 0}, {1, 0}}};
    const std::uint32_t triangles[] = {0, 1, 2, 0, 2, 3};
    batch->Set(corners, triangles);
    batch->SetTexture(picture);
    page.stage.camera.SetEnabled(false);
    const Picture without = page.stage.Draw();
    Graphics::Current().Screen = {batch};
    const Picture with = page.stage.Draw();
    EXPECT_EQ(with.At(50, 95), without.At(50, 95));
    EXPECT_GT(with.At(50, 2).g, with.At(50, 2).b + 30);
}

} // namespace
