#include "engine/core/Files.h"
#include "engine/data/DataTypes.h"
#include "engine/data/TypeRegistry.h"
#include "engine/host/Folders.h"
#include "voxels/VoxModelAsset.h"
#include "voxels/VoxelTypes.h"
#include "voxels/grid/Voxel.h"
#include "voxels/recipes/ModelBuilder.h"

#include <gtest/gtest.h>

using namespace Cindrel;
using namespace Engine;

namespace
{

constexpr const char* Tower = R"({
    "Size": [12, 20, 8], "Colors": { "stone": ["#808080", "#707070"], "roof": "#8c3b2e" },
    "Steps": [
        { "Box": [0, 0, 0, 12, 16, 8], "Wall": 2, "Color": "stone" },
        { "Box": [2, 6, 0, 2, 3, 2], "Color": "none", "Repeat": [2, 4, 0, 0], "Mirror": "z" },  // windows
        { "Cone": [6, 16, 4, 4, 9], "Color": "roof" } ] })";

TEST(ModelRecipes, GiveTheShapesThatTheyName)
{
    const TemporaryFolder folder;
    WriteFile(folder.Path() / "Models/Tower.model", Tower);
    WriteFile(folder.Path() / "Models/Town.model", R"({ "Size": [20, 20, 20], "Steps": [
        { "Model": "Models/Tower", "At": [1, 0, 2], "Turn": 90 } ] })");
    ModelBuilder builder(folder.Path());
    const VoxelGrid tower = builder.Build("Models/Tower"), town = builder.Build("Models/Town");
    ASSERT_TRUE(builder.Faults().empty()) << builder.Faults()[0].ToText();

    const auto isSolid = [&](int x, int y, int z) { return tower(x, y, z) != 0; };
    EXPECT_TRUE(isSolid(0, 0, 0) && isSolid(11, 15, 7) && isSolid(1, 8, 4));
    EXPECT_FALSE(isSolid(2, 2, 2) || isSolid(9, 13, 5)); // hollow
    for (const int z : {0, 1, 6, 7})
        EXPECT_FALSE(isSolid(2, 6, z) || isSolid(3, 8, z) || isSolid(6, 6, z));
    EXPECT_TRUE(isSolid(4, 6, 0) && isSolid(8, 6, 7));
    EXPECT_EQ(VoxelColor(tower(6, 17, 4)), (Color32{0x8c, 0x3b, 0x2e, 255}));
    EXPECT_FALSE(isSolid(0, 17, 0));

    // Turned clockwise: what looked forward now looks right.
    for (const IVec3 cell : {IVec3(0, 0, 0), IVec3(2, 6, 1), IVec3(6, 17, 4)})
        EXPECT_EQ(town(1 + cell.z, cell.y, 2 + 11 - cell.x), tower(cell.x, cell.y, cell.z));
    EXPECT_EQ(ModelBuilder(folder.Path()).Build("Models/Tower").ToArray(), tower.ToArray());
}

TEST(ModelRecipes, ReportAllFaultsAtOnce)
{
    const TemporaryFolder folder;
    WriteFile(folder.Path() / "Bad.model", R"({ "Size": [300, 4, 4],
        "Colors": { "stone": "#808080" },
        "Steps": [
            { "Box": [0, 0, 0, 1, 1, 1], "Colour": "stone" },
            { "Sphere": [0, 0, 0, 1], "Color": "stone" },
            { "Box": [0, 0, 0, 1, 1, 1], "Color": "stome" },
            { "Ball": [0, 0, 0, 1], "Box": [0, 0, 0, 1, 1, 1], "Color": "stone" },
            { "Model": "Nothing" } ] })");
    WriteFile(folder.Path() / "Circle.model", R"({ "Size": [4, 4, 4], "Steps": [{ "Model": "Circle" }] })");
    ModelBuilder builder(folder.Path());
    EXPECT_FALSE(builder.Build("Bad").IsCreated());
    EXPECT_FALSE(builder.Build("Circle").IsCreated());
    std::vector<std::string> found;
    for (const AssetFault& fault : builder.Faults())
        found.push_back(std::to_string(fault.Line) + " " + fault.Where + ": " + fault.Message);
    const std::vector<std::string> expected = {
        "4 Steps[0].Colour: There is no member \"Colour\"",
        "5 Steps[1].Sphere: There is no member \"Sphere\"",
        "1 Size: A model has 1 to 256 cells on each side",
        "4 Steps[0]: A step needs a colour",
        "5 Steps[1]: A step is exactly one of Box, Ball, Cylinder, Cone, Hills and Model",
        "6 Steps[2].Color: There is no colour \"stome\"",
        "7 Steps[3]: A step is exactly one of Box, Ball, Cylinder, Cone, Hills and Model",
        "8 Steps[4].Model: There is no recipe \"Nothing\"",
        "1 Steps[0].Model: A model can't contain itself",
    };
    EXPECT_EQ(found, expected);
}

TEST(ModelAssets, ComeFromFilesWithAllTheirNumbers)
{
    const TemporaryFolder folder;
    VoxModelAsset model("Dot");
    VoxelGrid grid(1, 1, 1);
    model.SetData(grid, VoxDataCompression::None);
    EXPECT_EQ(static_cast<std::uint64_t>(model.OccupancyHash()), 0xD0A6FC18672A1282);
    grid(0, 0, 0) = 0x11223340;
    model.SetData(grid, VoxDataCompression::GZip);
    model.SetSourceIds(1, 2, 3, 4);
    WriteFile(folder.Path() / "Models/Dot.voxels", model.ToFile());
    WriteFile(folder.Path() / "Models/Empty.voxels", VoxModelAsset("Empty").ToFile());

    TypeRegistry types;
    RegisterDataTypes(types);
    RegisterVoxelTypes(types);
    Assets assets(types, {folder.Path()});
    AddVoxelDecoders(assets);
    const auto loaded = assets.Load<VoxModelAsset>("Models/Dot");
    EXPECT_EQ(loaded->Name(), "Dot");
    EXPECT_EQ(static_cast<std::uint64_t>(loaded->OccupancyHash()), 0xB5D0DF774C7D72E6);
    EXPECT_EQ(loaded->VoxelCount(), 1);
    EXPECT_EQ(loaded->SourceReferenceIndex(), 4);
    EXPECT_EQ(loaded->CreateData()(0, 0, 0), 0x11223340u);

    loaded->AcquireSharedData();
    loaded->AcquireSharedData();
    loaded->ReleaseSharedData();
    EXPECT_TRUE(loaded->HasSharedData());
    loaded->ReleaseSharedData();
    EXPECT_FALSE(loaded->HasSharedData());
    EXPECT_THROW(loaded->ReleaseSharedData(), InvalidOperationError);
    const VoxelGrid held = loaded->AcquireSharedData();
    loaded->OnUnloaded();
    EXPECT_EQ(held(0, 0, 0), 0x11223340u); // its users keep their cells
    EXPECT_NO_THROW(loaded->ReleaseSharedData());
    EXPECT_THROW(assets.Load<VoxModelAsset>("Models/Empty")->CreateData(), InvalidOperationError);
}

} // namespace
