/*
 * Warms a small recorded collection of graphics states in an offscreen application and judges the
 * outcome by the single line it logs. The entry point of the warmup itself is done at once;
 * whoever needs the states waits on the barrier. A second test reads the recorded list among the
 * game's assets as plain text and looks in it for the name of each shader file.
 */
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/host/Application.h"
#include "engine/host/Folders.h"
#include "game/lighting/warmup/GraphicsStateWarmup.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

using namespace KV;

namespace
{

std::shared_ptr<GraphicsStateCollection> Recorded(std::string platform)
{
    // Two shaders make three states, which are the 3 of 3 in the expected lines. The interface is
    // the one in use, so that the platform alone decides whether the collection fits.
    const auto states = std::make_shared<GraphicsStateCollection>();
    states->Platform = std::move(platform);
    states->Interface = GraphicsStateCollection::InterfaceNow();
    const auto shader =
        std::make_shared<Shader>("Red", "vec4 Surface(Fragment f) { return vec4(1.0, 0.0, 0.0, 1.0); }");
    const auto copy = std::make_shared<Shader>(
        "Copy", "#pragma pass 0\nvec4 Pixel(vec2 coordinates) { return texture(_Source, coordinates); }");
    states->States = {{.Shader = shader, .Vertices = VertexKind::Mesh},
                      {.Shader = shader, .Vertices = VertexKind::Cubes},
                      {.Shader = copy, .Target = TextureFormat::Rgb11F, .Pass = 0, .HasDepth = false}};
    return states;
}

TEST(Warmup, EndsBeforeThePlayerComesIn)
{
    const struct
    {
        const char* Platform;
        bool IsLeft; // the game is quit while it runs
        std::string Logged;
    } cases[] = {
        {"Elsewhere", false, "[GraphicsStateWarmup] No collection for Linux OpenGL ES 3"},
        {"Linux", false, "[GraphicsStateWarmup] Warmed 3 of 3 states from "},
        {"Linux", true, "[GraphicsStateWarmup] Warmed 3 of 3 states from "},
    };

    for (const auto& [platform, isLeft, logged] : cases)
    {
        Application application({{"display", "offscreen"}});
        // Starts after the application is up, so the messages of its start don't count towards the
        // single entry expected below.
        const LogCapture log;
        const auto config = std::make_shared<GraphicsStateWarmupConfig>();
        config->Collections = {Recorded(platform)};
        const auto warmup = std::make_shared<GraphicsStateWarmup>(config);
        GraphicsStateWarmupBarrier barrier(*warmup);
        EXPECT_TRUE(warmup->OnEntryPointLoading().IsDone()) << "the level loads meanwhile";
        // Without this wait Dispose follows right after the start, and the line must still tell of
        // 3 of 3.
        if (!isLeft) application.Finish(barrier.OnEntryPointLoading());
        warmup->Dispose();
        application.Step(0.1);
        ASSERT_EQ(log.Entries().size(), 1u);
        EXPECT_TRUE(log.Entries()[0].Text.starts_with(logged)) << log.Entries()[0].Text;
    }
}

/// One that isn't there stops the picture in which it is first drawn.
TEST(Warmup, KnowsAllShadersOfTheGame)
{
    const std::filesystem::path authored = FindAssetFolders().back();
    const std::string states = ReadFile(authored / "Configs/GraphicsStates.json").value();
    for (const auto& file : std::filesystem::recursive_directory_iterator(authored))
    {
        // A file Textures/Red.shader would be sought as "Shader":"Textures/Red", so the list must
        // have no space after the colon.
        const std::string name = relative(file.path(), authored).replace_extension().string();
        if (file.path().extension() == ".shader")
            EXPECT_TRUE(states.contains(fmt::format("\"Shader\":\"{}\"", name)))
                << name << " is missing: meet it in a run with --record-states";
    }
}

} // namespace
