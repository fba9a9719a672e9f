#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/render/CanvasBatch.h"
#include "engine/render/particles/LineRenderer.h"
#include "tools/gallery/CubePage.h"
#include "tools/gallery/GlowPage.h"
#include "tools/gallery/RoomPage.h"
#include "tools/gallery/TankPage.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace
{

class DrawingTests : public testing::Test
{
protected:
    // In a window of 100 by 100 pixel positions read as percentages; tests that need finer detail
    // resize it.
    Application application{{{"display", "offscreen"}, {"size", "100x100"}}};
};

TEST_F(DrawingTests, EachSideOfACubeShowsItsColourAlsoWhenMirrored)
{
    Gallery::CubePage page;
    for (const bool isMirrored : {false, true})
        for (int side = 0; side < 6; side++)
        {
            // Mirroring swaps the first two sides only. Sides come in pairs for red, green and
            // blue, with 128 on the even one and 255 on the odd one: side 1 expects red 255, but
            // 128 when mirrored.
            const bool isSwapped = isMirrored && side < 2;
            Color32 expected(0, 0, 0);
            (side < 2 ? expected.r : side < 4 ? expected.g : expected.b) = (side % 2 != 0) != isSwapped ? 255 : 128;
            const Picture picture = page.Draw(side, isMirrored);
            EXPECT_EQ(picture.At(30, 35), expected) << "side " << side << ", mirrored " << isMirrored;
            EXPECT_EQ(picture.At(65, 65), expected) << "side " << side << ", mirrored " << isMirrored;
            // Mirrored, a pixel x lands at 99 - x, so 60 becomes 39. This catches a face that has
            // the right colour but is turned the wrong way round.
            if (side == 4) EXPECT_EQ(picture.At(isMirrored ? 39 : 60, 55), Color32(255, 255, 255)); // the arrow's head
        }
}

TEST_F(DrawingTests, NoSkyShowsThroughAWallOfFacesOfDifferentSizes)
{
    application.Display().Resize(400, 400);
    Gallery::Stage stage;
    Random random(3);
    std::vector<Gallery::ColoredBox> boxes; // without depth: nothing behind a seam could close it
    for (float x = -12; x < 12; x++)
        for (float y = -12, height = 0; y < 12; y += height)
        {
            // Random heights make the corners of one column meet the edges of the next somewhere
            // along their length, where gaps open most easily. The limit makes each column end at
            // 12.
            height = std::min(random.Range(0.2f, 3.f), 12 - y);
            boxes.push_back({{x, y, 0}, {1, height, 0}, Gallery::Plain({90, 90, 90})});
        }
    stage.AddMesh("Wall", Gallery::MakeBoxes("Wall", boxes)).Get<MeshRenderer>()->Materials = {
        Graphics::Current().Plain(BuiltInShader::Unlit)};
    // The sky has full red and the wall only 90, so a red above 95 means that sky shows through.
    stage.camera.Background = Color{1, 0, 1};
    int holes = 0;
    for (int i = 0; i < 20; i++)
    {
        // The camera shifts a little each time, so the seams fall on other parts of the pixels in
        // each of the twenty pictures.
        stage.LookAt({-3 + 0.31f * static_cast<float>(i), 2, -8}, {0.1f * static_cast<float>(i), 0, 0});
        const Picture picture = stage.Draw();
        holes += static_cast<int>(std::ranges::count_if(picture.Pixels(), [](Color32 pixel) { return pixel.r > 95; }));
    }
    EXPECT_EQ(holes, 0);
}

TEST_F(DrawingTests, AStretchedCellEndsWhereItsNeighbourBegins)
{
    Gallery::Stage stage;
    SceneObject& plain = stage.AddMesh("Plain", Gallery::MakeBoxes("Cell", {{{0, 0, 0}, {1, 1, 1}, {}}}));
    // One cell stretched to 1000 units magnifies the slightest overshoot at its end. The camera
    // looks straight at x = 1000, so the edge must lie between pixels 48 and 52.
    plain.GetTransform().SetLocalScale({1000, 1, 1});
    stage.camera.Background = Color{1, 0, 1};
    stage.LookAt({1000, 0.5f, -2}, {1000, 0.5f, 0});
    const Picture picture = stage.Draw();
    EXPECT_NE(picture.At(48, 50), Color32(255, 0, 255));
    EXPECT_EQ(picture.At(52, 50), Color32(255, 0, 255));
}

/// On the screen, almost as high as the window.
std::shared_ptr<CanvasBatch> MakeBox(float left, float right, Color32 color)
{
    const CanvasVertex corners[] = {{{left, 10, 0}, {0, 0}, color},
                                    {{left, 90, 0}, {0, 1}, color},
                                    {{right, 90, 0}, {1, 1}, color},
                                    {{right, 10, 0}, {1, 0}, color}};
    // Both triangles share the diagonal from corner 0 to corner 2.
    const std::uint32_t triangles[] = {0, 1, 2, 0, 2, 3};
    auto batch = std::make_shared<CanvasBatch>();
    batch->Set(corners, triangles);
    return batch;
}

TEST_F(DrawingTests, CanvasesLieOverTheCamerasInTheirOrderAndWithinTheirClips)
{
    const std::shared_ptr<CanvasBatch> red = MakeBox(10, 60, {200, 0, 0}), blue = MakeBox(40, 90, {0, 0, 200});
    // Cuts the blue box off at half its height. At (50, 20) both boxes overlap and blue, later in
    // the list, wins; at (50, 60) only red is left.
    blue->Clip = Rect{{0, 0}, {100, 50}};
    Graphics::Current().Screen = {red, blue};
    application.Step(0.02);
    const Picture picture = CaptureFrame();
    EXPECT_EQ(picture.At(20, 20), Color32(200, 0, 0));
    EXPECT_EQ(picture.At(50, 20), Color32(0, 0, 200));
    EXPECT_EQ(picture.At(50, 60), Color32(200, 0, 0));
    // Blue would cover (80, 60) but for its clip, so the place must look like the corner, which no
    // box reaches.
    EXPECT_EQ(picture.At(80, 60), picture.At(5, 5));
}

TEST_F(DrawingTests, ATextureThatChangesBetweenFramesLeavesTheOthersAlone)
{
    const auto fill = [](Texture2D& texture, Color32 color) {
        texture.Update({}, {1, 1}, std::as_bytes(std::span(&color, 1)));
    };
    const auto first = std::make_shared<Texture2D>("First", 1, 1), second = std::make_shared<Texture2D>("Second", 1, 1);
    fill(*first, {255, 0, 0});
    fill(*second, {0, 255, 0});
    // The first texture is used before and after the second, so a change to the second falls
    // between two uses of the first.
    for (const auto& [left, texture] : {std::pair(10.f, first), std::pair(40.f, second), std::pair(70.f, first)})
    {
        Graphics::Current().Screen.push_back(MakeBox(left, left + 20, {255, 255, 255}));
        Graphics::Current().Screen.back()->SetTexture(texture);
    }
    // This frame uses the second texture while it is green. Only then does the change to blue test
    // an update between frames.
    application.Step(0.02);
    fill(*second, {0, 0, 255});
    application.Step(0.02);
    const Picture picture = CaptureFrame();
    EXPECT_EQ(picture.At(20, 50), Color32(255, 0, 0));
    EXPECT_EQ(picture.At(50, 50), Color32(0, 0, 255));
}

TEST_F(DrawingTests, ARendererSeesWhenItGetsAnotherMesh)
{
    Gallery::Stage stage;
    const auto first = std::make_shared<Mesh>("First");
    const auto second = Gallery::MakeBoxes("Second", {{{99, 0, 0}, {1, 1, 1}, {}}});
    const MeshRenderer& renderer = *stage.AddMesh("Box", first).Get<MeshRenderer>();
    for (int changes = 1; changes < 100; changes++)
    {
        // The first mesh changes once a round while the second stays as it is. A renderer that
        // compared only a number of changes, and not which mesh it has, would keep the old bounds
        // in a round where the two numbers agree.
        first->Apply(std::make_shared<MeshData>());
        renderer.Get<MeshFilter>()->Mesh = first;
        EXPECT_EQ(renderer.WorldBounds().Min.x, 0) << changes;
        renderer.Get<MeshFilter>()->Mesh = second;
        EXPECT_EQ(renderer.WorldBounds().Min.x, 99) << changes;
    }
}

/// The brightness of a place on the ground against that of ground in full light.
float LightAt(const Gallery::TankPage& page, const Picture& picture, Vec3 place)
{
    // Looks the place up through the camera as it is now, so the camera mustn't move between
    // drawing the picture and measuring it.
    const auto green = [&](Vec3 at) {
        const Vec3 pixel = page.stage.camera.WorldToScreen(at);
        return picture.Average(ToInt32(pixel.x), ToInt32(pixel.y), 1, 1).g;
    };
    // A ratio needs no absolute brightness: near 1 is full light, and the tests take less than 0.7
    // as shadow. The place divided by must therefore stay out of any shadow.
    return green(place) / green({5, 0, -12});
}

TEST_F(DrawingTests, MovingShadowsFollowAndStillOnesStayUntilTheyAreDrawnAgain)
{
    Gallery::TankPage page;
    // The two places behind the tank are 8 apart, just as far as it drives: its shadow falls at -8
    // - 1.8 = -9.8 first and at 0 - 1.8 = -1.8 later.
    const Vec3 behindTower(-4, 0, 6), behindTankLeft(-9.8f, 0, -5), behindTankRight(-1.8f, 0, -5);
    page.Drive(-8);
    Picture picture = page.stage.Draw();
    EXPECT_LT(LightAt(page, picture, behindTower), 0.7f);
    EXPECT_LT(LightAt(page, picture, behindTankLeft), 0.7f);
    EXPECT_GT(LightAt(page, picture, behindTankRight), 0.9f);

    page.Drive(0);
    page.tower->SetActive(false);
    picture = page.stage.Draw();
    // The tower is gone but its shadow stays, since shadows of still things are kept until they
    // are asked for again. The tank's shadow has moved without being asked.
    EXPECT_LT(LightAt(page, picture, behindTower), 0.7f);
    EXPECT_GT(LightAt(page, picture, behindTankLeft), 0.9f);
    EXPECT_LT(LightAt(page, picture, behindTankRight), 0.7f);

    RendererSettings& ground = page.ground->Get<MeshRenderer>()->Settings;
    // Takes both kinds of shadow off the ground, the kept one and the moving one.
    ground.ReceivesShadows = false;
    picture = page.stage.Draw();
    EXPECT_GT(LightAt(page, picture, behindTower), 0.9f);
    EXPECT_GT(LightAt(page, picture, behindTankRight), 0.9f);

    ground.ReceivesShadows = true;
    CachedSunShadow::RenderAgain();
    // Only now is the kept shadow drawn anew, without the tower.
    EXPECT_GT(LightAt(page, page.stage.Draw(), behindTower), 0.9f);
}

TEST_F(DrawingTests, AHoleInWhatStandsStillLetsTheSunInThereAlone)
{
    Gallery::TankPage page;
    SceneObject& chimney = page.stage.AddMesh(
        "Chimney", Gallery::MakeBoxes("Chimney", {{{-1, 0, -1}, {2, 6, 2}, Gallery::Plain({90, 90, 90})}}), {10, 0, 0});
    chimney.Get<MeshRenderer>()->StaticShadowCaster = true;
    // Draws both shadows once, so that there is something kept to cut a hole into.
    page.stage.Draw();
    // Taken while the tower still stands, before it is switched off.
    const Box hole = page.tower->Get<MeshRenderer>()->WorldBounds();
    page.tower->SetActive(false);
    chimney.SetActive(false);
    // Only the tower's part is drawn again. The chimney is switched off as well, so its shadow
    // would vanish if the drawing reached beyond the hole.
    CachedSunShadow::RenderAgain(hole);
    const Picture picture = page.stage.Draw();
    EXPECT_GT(LightAt(page, picture, {-4, 0, 6}), 0.9f) << "behind the tower";

    chimney.SetActive(true);
    const Picture withChimney = page.stage.Draw();
    CachedSunShadow::RenderAgain();
    // A full redraw with the chimney standing gives its true shadow. The picture before it relied
    // on the kept one, so not a single differing pixel means that it was never lost.
    EXPECT_EQ(page.stage.Draw().CountDifferent(withChimney, 0), 0) << "the chimney's shadow has never gone";
}

TEST_F(DrawingTests, AShaderStandsInForAnotherAsLongAsItIsWanted)
{
    Gallery::TankPage page;
    const std::shared_ptr<Shader>& lit = Graphics::Current().Shader(BuiltInShader::Lit);
    page.tower->Get<MeshRenderer>()->Materials = {std::make_shared<Material>("Tower", lit)};
    const auto isRed = [&](Vec3 place) {
        const Vec3 pixel = page.stage.camera.WorldToScreen(place);
        const Color color = page.stage.Draw().Average(ToInt32(pixel.x), ToInt32(pixel.y), 1, 1);
        return color.r > 0.9f && color.g < 0.1f && color.b < 0.1f;
    };
    const Vec3 onGround(5, 0, -12), onTower(0, 5, -1.5f); // without a material, and with one
    // Set on the built-in shader itself, which the ground's default look and the tower's material
    // both use; neither of them is touched.
    lit->StandIn = std::make_shared<Shader>("Red", "vec4 Surface(Fragment f) { return vec4(1.0, 0.0, 0.0, 1.0); }");
    EXPECT_TRUE(isRed(onGround) && isRed(onTower));
    lit->StandIn = nullptr;
    EXPECT_FALSE(isRed(onGround) || isRed(onTower));
}

TEST_F(DrawingTests, APictureOutsideTheFrameKeepsItsOpacity)
{
    Gallery::TankPage page;
    // An alpha of zero makes the places without anything in them transparent in the texture.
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
    // With the camera off, the window shows only the canvas, which lays the rendered texture over
    // everything.
    page.stage.camera.SetEnabled(false);
    const Picture without = page.stage.Draw();
    Graphics::Current().Screen = {batch};
    const Picture with = page.stage.Draw();
    // Sky in the texture: its opacity is zero, so the window behind must come through unchanged.
    // The next check reads the ground, which must cover it in green.
    EXPECT_EQ(with.At(50, 95), without.At(50, 95));
    EXPECT_GT(with.At(50, 2).g, with.At(50, 2).b + 30);

    // A target that can't take the picture is answered with false, not with an exception.
    RenderTexture impossible("Colours in depths", 64, 64, TextureFormat::Depth);
    EXPECT_FALSE(page.stage.camera.RenderNow(impossible));
    RenderTexture wide("Too wide to be drawn at twice its size", 9000, 1);
    EXPECT_FALSE(page.stage.camera.RenderNow(wide));
}

TEST_F(DrawingTests, ARendererMayHaveAMaterialOfItsOwn)
{
    Gallery::Stage stage;
    const auto box = Gallery::MakeBoxes("Box", {{{-1, -1, 0}, {2, 2, 1}, Gallery::Plain({255, 255, 255})}});
    const auto shared = std::make_shared<Material>("Shared", Graphics::Current().Shader(BuiltInShader::Unlit));
    std::vector<MeshRenderer*> renderers;
    for (const float x : {-3.f, 0.f, 3.f})
        renderers.push_back(stage.AddMesh("Box", box, {x, 0, 0}).Get<MeshRenderer>());
    // Two renderers share one material, and only the second of them changes its own. The first
    // must stay white, which shows that the change went to a copy.
    renderers[0]->Materials = renderers[1]->Materials = {shared};
    // Having no material must not stop a renderer from getting one of its own, made from the
    // default.
    renderers[2]->Materials = {nullptr}; // drawn with the default one
    for (const int changed : {1, 2})
        renderers[static_cast<std::size_t>(changed)]->OwnMaterial().Values.Set(ShaderId("_BaseColor"), Color{1, 0, 0});
    stage.LookAt({0, 0, -10}, {});
    const Picture picture = stage.Draw();
    EXPECT_EQ(picture.At(24, 50), Color32(255, 255, 255));
    EXPECT_EQ(picture.At(50, 50), Color32(255, 0, 0));
    // Compared loosely, since the default material decides the exact colour.
    EXPECT_GT(picture.At(76, 50).r, picture.At(76, 50).g);
}

TEST_F(DrawingTests, LightInATextureIsReplacedInPartsAndMayGoAtAnyTime)
{
    Gallery::RoomPage page;
    const Picture whole = page.stage.Draw();
    const auto parts = std::make_shared<Texture3D>("Parts", page.LightSize, TextureFormat::Rgba8);
    const std::span<const std::byte> values = std::as_bytes(std::span(page.values));
    // Three blocks that don't overlap fill the volume: 5 + 11 = 16 along x and, in the second
    // part, 3 + 5 = 8 along y. Each picks its part out of the full set of values, so the full size
    // is passed along with the region.
    parts->UploadRegion(values, page.LightSize, {}, {5, 8, 8});
    parts->UploadRegion(values, page.LightSize, {5, 0, 0}, {11, 3, 8});
    parts->UploadRegion(values, page.LightSize, {5, 3, 0}, {11, 5, 8});
    page.SetLight(parts);
    // The light put together from parts must give the same picture as the light uploaded whole.
    EXPECT_EQ(whole.CountDifferent(page.stage.Draw()), 0);

    // The cubes fly on when the level takes its light and its material along.
    page.stage.scene.Roots()[1]->SetActive(false);
    const Picture cubes = page.stage.Draw();
    // Lets go of the page's hold on the light and the material while the cubes are still there to
    // be drawn; the next picture must come out, only darker.
    page.light.reset();
    page.material.reset();
    page.SetLight(nullptr);
    const Picture dark = page.stage.Draw();
    EXPECT_GT(cubes.CountDifferent(dark), 500);
    // Setting the light by its global name is enough to bring the first picture back, without the
    // material that was let go.
    Shader::SetGlobal(ShaderId("_RoomLight"), parts);
    EXPECT_EQ(cubes.CountDifferent(page.stage.Draw()), 0);
}

TEST_F(DrawingTests, FeaturesAddPassesOnlyWhereTheyHaveSomethingToShow)
{
    application.Display().Resize(400, 400);
    Gallery::GlowPage page;
    const Picture plain = page.Draw(false), glowing = page.Draw(true);
    // The count adds up over the draws. Drawing without the glow has added nothing; drawing with
    // it has added two.
    EXPECT_EQ(page.glow->Passes, 2);
    const Vec3 ball = page.stage.camera.WorldToScreen(page.ball->GetTransform().Position());
    const IVec2 center(ToInt32(ball.x), ToInt32(ball.y));
    // Measured 28 pixels from the ball's middle, where only its glow reaches.
    const Color before = plain.Average(center.x, center.y - 28, 2, 2),
                after = glowing.Average(center.x, center.y - 28, 2, 2);
    EXPECT_GT(after.r, before.r + 0.2f);
    int differentElsewhere = 0;
    for (int y = 0; y < plain.Height(); y++)
        for (int x = 0; x < plain.Width(); x++)
            if (std::abs(x - center.x) > 120 || std::abs(y - center.y) > 120)
                differentElsewhere += plain.At(x, y) != glowing.At(x, y);
    EXPECT_EQ(differentElsewhere, 0);

    // Once the ball is switched off and once it is behind the camera. Neither may add a pass, so
    // the count stays at 2.
    page.ball->SetActive(false);
    page.Draw(true);
    page.ball->SetActive(true);
    page.ball->GetTransform().SetPosition({0, 0, -30});
    page.Draw(true);
    EXPECT_EQ(page.glow->Passes, 2);
}

TEST_F(DrawingTests, WhatFeaturesChangeIsDrawnAsItIsThen)
{
    struct Painter : RenderFeature
    {
        std::function<void()> Paint;

        // Called while a frame is being put together, which lets the test replace things at that
        // late moment.
        void AddPasses(PassList&) override { Paint(); }
    };

    Gallery::Stage stage;
    SceneObject& wall = stage.AddMesh("Wall", nullptr);
    const auto build = [&](Color32 color) {
        wall.Get<MeshFilter>()->Mesh = Gallery::MakeBoxes("Box", {{{-2, -2, 0}, {4, 4, 1}, Gallery::Plain(color)}});
        wall.Get<MeshRenderer>()->Materials = {
            std::make_shared<Material>("Paint", Graphics::Current().Shader(BuiltInShader::Unlit))};
    };
    build({255, 0, 0});
    stage.LookAt({0, 0, -5}, {});
    EXPECT_EQ(stage.Draw().At(50, 50), Color32(255, 0, 0));
    const auto painter = std::make_shared<Painter>();
    // Called in the middle of the frame, after the renderer may have looked at the wall. The new
    // mesh and material must already show in that same frame, and the old ones must not be used
    // after they are gone.
    painter->Paint = [&] { build({0, 255, 0}); }; // the old mesh and material go
    Graphics::Current().Settings->Features.push_back(painter);
    EXPECT_EQ(stage.Draw().At(50, 50), Color32(0, 255, 0));
}

TEST(ShaderText, DamagedLinesAreToldByTheirNumber)
{
    const std::pair<std::string_view, std::string_view> cases[] = {
        {"\n#pragma", "Line 2: a word is missing."},
        {"#pragma glow", "Line 1: \"glow\" is not known here."},
        {"#pragma color _Sky #12345", "Line 1: \"#12345\" is no colour such as #ff8800."},
        {"#pragma pass nan", "Line 1: \"nan\" is no whole number."},
    };
    for (const auto& [text, fault] : cases)
        try
        {
            const Shader shader("Damaged", text);
            // Reached only if the constructor accepted the text; without this a missing exception
            // would pass unnoticed.
            ADD_FAILURE() << text;
        }
        catch (const InvalidDataError& error)
        {
            EXPECT_EQ(error.Sentence(), fault);
        }
}

TEST_F(DrawingTests, TransparentThingsLieByLayerThenOrderThenDistance)
{
    Gallery::Stage stage;
    // A line from y = -1 to 1 with a width of 2 makes a square pane across the middle of the
    // picture.
    const auto addPane = [&](float z, Color color) -> RendererSettings& {
        LineRenderer& pane = stage.scene.Create("Pane").Add<LineRenderer>();
        pane.Points = {{0, -1, z}, {0, 1, z}};
        pane.Width = 2;
        pane.Colors = Gradient::Between(color, color);
        return pane.Settings;
    };
    // From the camera at z = -4 red is nearest and blue farthest, so distance alone puts red on
    // top.
    RendererSettings &red = addPane(1, {1, 0, 0}), &green = addPane(2, {0, 1, 0}), &blue = addPane(3, {0, 0, 1});
    stage.LookAt({0, 0, -4}, {});
    EXPECT_EQ(stage.Draw().At(50, 50), Color32(255, 0, 0));
    // The farthest pane wins by its order, which counts before distance.
    blue.SortingOrder = 1;
    EXPECT_EQ(stage.Draw().At(50, 50), Color32(0, 0, 255));
    // Green still has the lower order, but a higher layer counts before that.
    green.SortingLayer = 1;
    EXPECT_EQ(stage.Draw().At(50, 50), Color32(0, 255, 0));
    red.SortingLayer = 2;
    EXPECT_EQ(stage.Draw().At(50, 50), Color32(255, 0, 0));
}

TEST_F(DrawingTests, FaultsAreToldOnceAndTheRestIsDrawn)
{
    // Made before the shader, so that its fault is caught wherever it is reported.
    const LogCapture log;
    Gallery::Stage stage;
    const auto box = Gallery::MakeBoxes("Box", {{{-1, -1, 0}, {2, 2, 1}, Gallery::Plain({255, 255, 255})}});
    stage.AddMesh("Faulty", box, {-3, 0, 0}).Get<MeshRenderer>()->Materials = {std::make_shared<Material>(
        "Faulty", std::make_shared<Shader>("Faulty", "\nvec4 Surface(Fragment f)\n{ return sky; }"))};
    // A place that is no number must cost only this box, not the picture.
    stage.AddMesh("Lost", box, {std::numeric_limits<float>::quiet_NaN(), 0, 0});
    stage.AddMesh("Fine", box, {3, 0, 0}).Get<MeshRenderer>()->Materials = {
        Graphics::Current().Plain(BuiltInShader::Unlit)};
    stage.LookAt({0, 0, -10}, {});
    // Drawn twice on purpose: the two faults must still give two entries, not four.
    stage.Draw();
    const Picture picture = stage.Draw();
    EXPECT_EQ(picture.At(76, 50), Color32(255, 255, 255));
    const Color32 loud = picture.At(24, 50);
    EXPECT_TRUE(loud == Color32(255, 0, 255) || loud == Color32(0, 0, 0));

    ASSERT_EQ(log.Entries().size(), 2u);
    EXPECT_TRUE(log.Contains("The shader Faulty doesn't work: "));
    EXPECT_TRUE(log.Contains(":3(10): error: `sky' undeclared"));
    EXPECT_TRUE(log.Contains("Lost isn't drawn: its place or size is no number."));
}

TEST_F(DrawingTests, WrongSizesAreRefusedByName)
{
    // Gives the name of the refused parameter, or an empty text if the call went through. An
    // exception of another kind isn't caught and fails the test.
    const auto refused = [](auto call) {
        try
        {
            call();
        }
        catch (const ArgumentError& error)
        {
            return error.Parameter();
        }
        return std::string();
    };
    Texture3D volume("Light", {4, 4, 4}, TextureFormat::R8);
    Texture2D page("Page", 4, 4, TextureFormat::R8);
    // Exactly 4 * 4 * 4 voxels of one byte each.
    const std::vector<std::byte> bytes(64);
    EXPECT_EQ(refused([&] { volume.Upload(std::span(bytes).first(63)); }), "data");
    // 4 * 4 * 5 = 80 bytes would be needed, but only 64 are there, so the claimed full size is at
    // fault.
    EXPECT_EQ(refused([&] { volume.UploadRegion(bytes, {4, 4, 5}, {}, {1, 1, 1}); }), "fullSize");
    // Starts at 5 in a volume 4 wide, so even a region of no width is refused.
    EXPECT_EQ(refused([&] { volume.UploadRegion(bytes, {4, 4, 4}, {5, 0, 0}, {0, 1, 1}); }), "min");
    // Starts inside but ends at 2 + 3 = 5, beyond the 4, so here the size is named and not the
    // start.
    EXPECT_EQ(refused([&] { volume.UploadRegion(bytes, {4, 4, 4}, {2, 0, 0}, {3, 1, 1}); }), "size");
    // Two bytes do fit a region of 2 by 1; what is wrong is that 3 + 2 goes past the edge.
    EXPECT_EQ(refused([&] { page.Update({3, 3}, {2, 1}, std::span(bytes).first(2)); }), "size");
    EXPECT_EQ(refused([] { RenderTexture("Target", 0, 4); }), "width");
    EXPECT_EQ(refused([] { RenderTexture().Resize(4, -1); }), "height");
}

} // namespace
