/*
 * Builds small structures from recipe text and checks both what holds them up and what is reported
 * when they can't stand. Workshop writes the models and the recipe to a temporary folder and lets
 * StructureBuilder read them from there. The first test follows a good recipe all the way: built,
 * saved as a template, loaded as a scene object and shot at. The second expects a single fault,
 * with its line, for each bad recipe.
 */
#include "engine/core/Files.h"
#include "engine/data/DataTypes.h"
#include "engine/data/TypeRegistry.h"
#include "engine/host/Folders.h"
#include "engine/physics/PhysicsTypes.h"
#include "engine/render/RenderTypes.h"
#include "engine/scene/SceneTypes.h"
#include "engine/scene/Template.h"
#include "tests/voxels/DamageWorld.h"
#include "voxels/VoxelTypes.h"
#include "voxels/attachments/VoxelAttachmentGraph.h"
#include "voxels/recipes/StructureBuilder.h"

#include <gtest/gtest.h>

using namespace Cindrel;
using namespace Engine;

namespace
{

struct Workshop
{
    Workshop()
    {
        // The box is larger than both models and is cut to their size, which leaves 8 * 1 * 8 = 64
        // cells in the slab and 2 * 6 * 2 = 24 in the post.
        for (const auto& [name, size] : {std::pair("Slab", "[8, 1, 8]"), {"Post", "[2, 6, 2]"}})
            WriteFile(Folder.Path() / "Models" / (std::string(name) + ".model"),
                      std::string(R"({ "Colors": { "stone": "#808080" }, "Size": )") + size +
                          R"(, "Steps": [{ "Box": [0, 0, 0, 8, 8, 8], "Color": "stone" }] })");
    }

    std::optional<BuiltStructure> Build(const std::string& parts)
    {
        WriteFile(Folder.Path() / "Structures/Table.structure", "{ \"Parts\": {\n" + parts + "} }");
        return Builder.Build("Structures/Table");
    }

    // Has to stay above Builder, which takes its path from it.
    TemporaryFolder Folder;
    StructureBuilder Builder{Folder.Path()};
};

// The post reaches from y 1 to 7, where the top lies. The crooked one is only 6 * 0.5 = 3 high, so
// it ends at 4 and holds nothing.
constexpr const char* Table = R"(
    "Ground": { "Model": "Models/Slab", "At": [0, 0, 0], "OnGround": true },
    "Post": { "Model": "Models/Post", "At": [1, 1, 1] },
    "Crooked post": { "Model": "Models/Post", "At": [5, 1, 5], "Turn": 12, "Scale": 0.5 },
    "Top": { "Model": "Models/Slab", "At": [0, 7, 0], "Needs": ["Post"] })";

TEST(StructureRecipes, BecomeTemplatesThatHoldTogether)
{
    Workshop workshop;
    const std::optional<BuiltStructure> built = workshop.Build(Table);
    ASSERT_TRUE(built) << workshop.Builder.Faults().at(0).ToText();
    // Parts are numbered in the order of the recipe, and -1 takes none away. Without the ground
    // all others fall; without the post just the top does.
    EXPECT_EQ(built->FindFallenWithout(-1), std::vector<int>());
    EXPECT_EQ(built->FindFallenWithout(0), (std::vector{1, 2, 3}));
    EXPECT_EQ(built->FindFallenWithout(1), std::vector{3});
    EXPECT_EQ(built->FindFallenWithout(2), std::vector<int>());
    WriteFile(workshop.Folder.Path() / "Structures/Table.json", built->Template);
    // The template is loaded through Assets, so the models are stored beside it as files first.
    for (const std::string name : {"Slab", "Post"})
    {
        VoxModelAsset model(name);
        model.SetData(ModelBuilder(workshop.Folder.Path()).Build("Models/" + name), VoxDataCompression::GZip);
        WriteFile(workshop.Folder.Path() / "Models" / (name + ".voxels"), model.ToFile());
    }

    DamageWorld world;
    TypeRegistry types;
    RegisterDataTypes(types);
    RegisterSceneTypes(types);
    RegisterRenderTypes(types);
    RegisterPhysicsTypes(types);
    RegisterVoxelTypes(types);
    Assets assets(types, {workshop.Folder.Path()});
    AddVoxelDecoders(assets);
    const auto table = Instantiate(assets.Load<VoxelAttachmentGraph>("Structures/Table"));
    world.Run(5);
    ASSERT_TRUE(table->Tables());
    DestructibleVoxels& post = *table->Nodes()[1].Destructible();
    const VoxelDamageReport report = world.Finish(post.DamageAsync(world.Hit({2, 4, 2}, 9)));
    // The blast of radius 9 spans the ground and the crooked post as well, but only the 24 cells
    // of the post that was hit are counted. The top then falls with all its 64.
    EXPECT_EQ(report.DirectRemovedVoxels, 24);
    EXPECT_EQ(report.BatchCollapsedVoxels, 64);
    EXPECT_TRUE(table->Nodes()[3].Destructible()->IsWholeContainerDetached());
}

TEST(StructureRecipes, TellWhatCantStand)
{
    // Parts without a place stand at the origin. In the fourth case the post ends at x 2 and the
    // slab starts at 3, so they don't touch. In the last one they share just the cell (1, 0, 1),
    // and the later part gets the blame.
    const std::pair<const char*, const char*> cases[] = {
        {R"("Post": { "Model": "Models/Pots" })", "2 Parts.Post.Model: There is no good model \"Models/Pots\""},
        {R"("Post": { "Model": "Models/Post" })", "2 Parts.Post: Nothing holds it, or a piece of it"},
        {R"("Post": { "Model": "Models/Post", "OnGround": true, "Needs": ["Slab"] })",
         "2 Parts.Post.Needs: There is no part \"Slab\""},
        {R"("Post": { "Model": "Models/Post", "OnGround": true, "Needs": ["Slab"] },
            "Slab": { "Model": "Models/Slab", "At": [3, 0, 0], "OnGround": true })",
         "2 Parts.Post.Needs: It doesn't touch \"Slab\""},
        {R"("Post": { "Model": "Models/Post", "OnGround": true },
            "Slab": { "Model": "Models/Slab", "At": [1, 0, 1], "OnGround": true })",
         "3 Parts.Slab: 1 of its cells lie inside \"Post\""}};
    for (const auto& [parts, expected] : cases)
    {
        Workshop workshop;
        EXPECT_FALSE(workshop.Build(parts));
        const std::vector<AssetFault> faults = workshop.Builder.Faults();
        // Stops here unless there is exactly one fault, as the next line reads the first.
        ASSERT_EQ(faults.size(), 1u) << expected;
        EXPECT_EQ(std::to_string(faults[0].Line) + " " + faults[0].Where + ": " + faults[0].Message, expected);
    }
}

} // namespace
