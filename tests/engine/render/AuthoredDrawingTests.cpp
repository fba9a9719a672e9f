/*
 * Checks that materials, effects and recorded graphics states read from files end up in what is
 * drawn. The fixture ties an offscreen application, the registered types and the asset folder
 * together; the tests load by path without an ending and then look at pixels, particles or
 * reported faults. The last test needs two applications one after the other, so it builds its own
 * instead of using the fixture.
 */
#include "engine/data/Assets.h"
#include "engine/data/DataTypes.h"
#include "engine/data/TypeRegistry.h"
#include "engine/render/RenderTypes.h"
#include "engine/render/particles/ParticleRenderer.h"
#include "engine/render/shader/GraphicsStates.h"
#include "engine/render/shader/Shader.h"
#include "engine/render/shader/ShaderText.h"
#include "engine/scene/SceneTypes.h"
#include "engine/scene/Template.h"
#include "tools/gallery/Stage.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace
{

struct Types : TypeRegistry
{
    Types()
    {
        RegisterDataTypes(*this);
        RegisterSceneTypes(*this);
        RegisterRenderTypes(*this);
    }
};

class AuthoredDrawingTests : public testing::Test
{
protected:
    // Runs after the members below are made, so the assets exist by now. They need these decoders
    // before the first load of something to be drawn.
    AuthoredDrawingTests() { AddRenderDecoders(assets); }

    // The order matters: the assets are made from the types.
    Application application{{{"display", "offscreen"}, {"size", "100x100"}}};
    Types types;
    Assets assets{types, {"tests/engine/render/Sample"}};
};

TEST_F(AuthoredDrawingTests, MaterialsBringTheirShaderTheirPictureAndTheirLight)
{
    Gallery::Stage stage;
    stage.AddMesh("Wall", Gallery::MakeBoxes("Wall", {{{-1, -1, 0}, {2, 2, 1}, Gallery::Plain({255, 255, 255})}}))
        .Get<MeshRenderer>()
        ->Materials = {assets.Load<Material>("Materials/Cave")};
    stage.LookAt({0, 0, -3}, {});
    // Half of the green light on a gray of one fifth, in linear light.
    const Color32 expected = ToColor32(FromLinear({0, ToLinear(128 / 255.f) / 2, 0}));
    const Color32 seen = stage.Draw().At(50, 50);
    EXPECT_EQ(seen.r, 0);
    EXPECT_NEAR(seen.g, expected.g, 1);
}

TEST_F(AuthoredDrawingTests, TemplatesMakeParticles)
{
    const std::shared_ptr<ParticleRenderer> authored = assets.Load<ParticleRenderer>("Effects/Fountain");
    // An ASSERT, because the second material is reached into below.
    ASSERT_EQ(authored->Materials.size(), 2u);
    EXPECT_EQ(authored->Settings.SortingOrder, 3);
    EXPECT_TRUE(authored->Materials[1]->Shader->Text().Find(ShaderId("_BaseColor")));

    ParticleSystem& fountain = *Instantiate(assets.Load<ParticleSystem>("Effects/Fountain"));
    application.Step(0.1);
    EXPECT_GE(fountain.ParticleCount(), 5);
    EXPECT_LE(fountain.ParticleCount(), 7);
    for (const Particle& particle : fountain.Particles())
    {
        EXPECT_GT(particle.Velocity.y, 7.5f);
        // The particle keeps the colour it began with; its present size and colour are asked of
        // the system, and the alpha is already down to about 250.
        EXPECT_EQ(particle.Color, Color32(128, 192, 255));
        EXPECT_NEAR(fountain.SizeOf(particle), 0.98f, 1e-3f);
        EXPECT_NEAR(fountain.ColorOf(particle).a, 250, 1);
    }
}

TEST_F(AuthoredDrawingTests, FaultsInFilesAreToldWithTheirPlace)
{
    std::vector<std::string> faults;
    assets.OnFault = [&](const AssetFault& fault) { faults.push_back(fault.ToText()); };
    assets.CheckAll();
    // Comparing the whole list also proves that no other file in the folder has a fault.
    EXPECT_EQ(faults, std::vector<std::string>{
                          "tests/engine/render/Sample/Materials/Misspelt.json:1:51: the shader Unlit has no value "
                          "\"_BaseColour\"; did you mean \"_BaseColor\"?"});
}

TEST(GraphicsStates, WhatOneRunHasDrawnIsCompiledInTheNextBesideTheFrame)
{
    const Types types;
    const TemporaryFolder folder;
    {
        // Lives in a block of its own, so that this application is gone before the next one starts
        // and reads the file it was told to record.
        Application recorded({{"display", "offscreen"}, {"record-states", (folder.Path() / "States.json").string()}});
        Assets recordedAssets(types, {"tests/engine/render/Sample"});
        AddRenderDecoders(recordedAssets);
        Gallery::Stage stage;
        stage.AddMesh("Wall", Gallery::MakeBoxes("Wall", {{{-1, -1, 0}, {2, 2, 1}, Gallery::Plain({255, 255, 255})}}))
            .Get<MeshRenderer>()
            ->Materials = {recordedAssets.Load<Material>("Materials/Cave")};
        stage.LookAt({0, 0, -3}, {});
        stage.Draw();
        recorded.Quit();
    }
    Application later({{"display", "offscreen"}});
    // The temporary folder is a second root, which is why the recording is found simply as
    // "States".
    Assets laterAssets(types, {"tests/engine/render/Sample", folder.Path()});
    AddRenderDecoders(laterAssets);
    const auto states = laterAssets.Load<GraphicsStateCollection>("States");
    ASSERT_EQ(states->States.size(), 1u);
    // The same object, not just an equal one: the collection and a direct load share the shader.
    EXPECT_EQ(states->States[0].Shader, laterAssets.Load<Shader>("Shaders/Cave"));
    EXPECT_EQ(states->States[0].Vertices, VertexKind::Voxels);
    EXPECT_TRUE(states->FitsDevice());
    // Waits for the compiling to end; only then is the count settled.
    states->WarmUp().Complete();
    EXPECT_EQ(states->WarmedCount(), 1);
}

} // namespace
