/*
 * Draws a small scene offscreen to check that bloom brightens the surroundings of its source,
 * leaves distant pixels alone and doesn't run when there is nothing to glow. Night sets up the
 * pipeline and one box; the tests then add a SelectiveBloomSource and compare either two pictures
 * or the log. A new Night is made for each combination, so objects changed for one don't reach the
 * next.
 */
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "game/lighting/bloom/SelectiveBloomFeature.h"
#include "game/lighting/bloom/SelectiveBloomSource.h"
#include "tools/gallery/Stage.h"

#include <gtest/gtest.h>

using namespace KV;

namespace
{

/// A shining ball before a dark sky.
struct Night
{
    Night()
    {
        PipelineSettings& settings = PipelineSettings::Current();
        settings.RenderingLayers = {"Default", SelectiveBloomSource::RenderingLayerName};
        feature->Shader = std::make_shared<Shader>("Bloom", ReadFile("assets/Lighting/Bloom.shader").value());
        settings.Features = {feature};
        stage.camera.Background = Color{0.02f, 0.02f, 0.05f};
        stage.LookAt({0, 0, -14}, {});
        renderer().Materials = {Graphics::Current().Plain(BuiltInShader::Unlit)};
    }

    MeshRenderer& renderer() { return *ball.Get<MeshRenderer>(); }

    // Members are built in this order and destroyed in reverse, so the application exists before
    // the stage and the mesh and outlives both. The constructor's body runs after all of them.
    Application application{{{"display", "offscreen"}, {"size", "400x400"}}};
    Gallery::Stage stage;
    std::shared_ptr<SelectiveBloomFeature> feature = std::make_shared<SelectiveBloomFeature>();
    SceneObject& ball = stage.AddMesh(
        "Ball", Gallery::MakeBoxes("Ball", {{{-1, -1, -1}, {2, 2, 2}, Gallery::Plain({255, 170, 60})}}), {0, 0, 0});
};

TEST(Bloom, GlowsAroundItsSourcesAlone)
{
    for (const auto resolution : {SelectiveBloomSourceResolution::Quarter, SelectiveBloomSourceResolution::Eighth})
        for (const int levels : {1, 3, 9})
        {
            Night night;
            night.feature->SourceResolution = resolution;
            night.feature->BlurLevels = levels;
            // The picture without a source comes first; the same scene is then drawn again, so the
            // added source is the only difference between the two.
            const Picture plain = night.stage.Draw();
            night.ball.Add<SelectiveBloomSource>();
            const Picture glowing = night.stage.Draw();
            EXPECT_GT(glowing.Average(198, 230, 4, 4).r, plain.Average(198, 230, 4, 4).r + 0.03f) << levels;
            if (levels > 3) continue; // it reaches everywhere
            for (const IVec2 corner : {IVec2(0, 0), IVec2(380, 0), IVec2(0, 380), IVec2(380, 380)})
                EXPECT_EQ(glowing.Average(corner.x, corner.y, 20, 20), plain.Average(corner.x, corner.y, 20, 20));
        }
}

TEST(Bloom, CostsNothingWhereNothingGlows)
{
    const struct
    {
        const char* Name;
        void (*Prepare)(Night& night);
        bool Runs;
    } cases[] = {
        {"glowing", [](Night&) {}, true},
        {"behind the viewer", [](Night& night) { night.ball.GetTransform().SetPosition({0, 0, -30}); }, false},
        {"hidden", [](Night& night) { night.renderer().SetEnabled(false); }, false},
        {"switched off", [](Night&) { SelectiveBloomFeature::SetEnabled(false); }, false},
        {"in a studio", [](Night& night) { night.stage.camera.Kind = CameraKind::Preview; }, false},
        {"no source any more", [](Night& night) { night.ball.Get<SelectiveBloomSource>()->SetEnabled(false); }, false},
    };

    for (const auto& [name, prepare, runs] : cases)
    {
        Night night;
        // This shader has no pass the feature could use, so the complaint in the log tells that
        // the feature ran. The first case shows that the complaint does come; without it, silence
        // in the others would prove nothing.
        night.feature->Shader = std::make_shared<Shader>("Nothing", "vec4 Surface(Fragment f) { return vec4(0.0); }");
        night.ball.Add<SelectiveBloomSource>();
        // Runs after the source was added, because the last case looks it up, and before the log
        // is captured, so that only messages from drawing count.
        prepare(night);
        const LogCapture log;
        night.stage.Draw();
        EXPECT_EQ(log.Contains("There is no pass"), runs) << name;
    }
}

} // namespace
