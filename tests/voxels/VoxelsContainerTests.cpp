/*
 * Follows voxel containers through their life: sharing a model's data, breaking away from it on a
 * write, reloading, resetting, failing and being reused. Each test has a VoxelWorld of its own
 * and, where time has to pass, moves it on with Run for a number of frames or with Finish for a
 * task. Most then compare the meshes with the cells through ShowsItsCells.
 */
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/scene/Transform.h"
#include "tests/voxels/VoxelWorld.h"

#include <gtest/gtest.h>

using namespace Cindrel;
using namespace Engine;

namespace
{

TEST(VoxelObjects, ShareTheirModelUntilTheyAreWritten)
{
    VoxelWorld world;
    const auto model = world.MakeModel(TestGrids::House(24));
    VoxelsContainer &first = world.Make(model), &second = world.Make(model);
    world.Run(3);
    ASSERT_TRUE(first.IsInitialized());
    EXPECT_TRUE(first.IsDataShared() && second.IsDataShared());
    EXPECT_EQ(model->SharedDataUsers(), 2);
    EXPECT_EQ(world.Shown(first), world.Shown(second));
    EXPECT_TRUE(world.ShowsItsCells(first));
    EXPECT_TRUE(first.PublishedMeshMatchesData());

    world.Clear(first, {0, 0, 0}, {5, 5, 5});
    EXPECT_EQ(model->SharedDataUsers(), 1);
    EXPECT_FALSE(first.IsDataShared() || first.PublishedMeshMatchesData());
    EXPECT_TRUE(second.IsDataShared() && second.PublishedMeshMatchesData());
    // This cell lies in the box that was cleared in first, and must still be filled here.
    EXPECT_NE(second.Data(1, 1, 1), 0u);
    world.application.Finish(first.RebuildMesh(true));
    EXPECT_TRUE(world.ShowsItsCells(first) && world.ShowsItsCells(second));

    // By now first has its own cells, so second is the last user, and the shared data goes with
    // it.
    Destroy(second.Object());
    world.Run(1);
    EXPECT_FALSE(model->HasSharedData());
}

TEST(VoxelObjects, GoBackToTheirBaselineOrTheirModel)
{
    VoxelWorld world;
    VoxelsContainer& object = world.Make(world.MakeModel(TestGrids::House(8)));
    world.Run(3);
    std::vector<std::pair<IVec3, IVec3>> heard;
    const Subscription listener = object.VoxelDataMutated.Subscribe(
        [&](VoxelsContainer&, IVec3 min, IVec3 max) { heard.emplace_back(min, max); });
    const int whole = object.VoxelsCount();
    EXPECT_EQ(object.InitialOccupiedVoxelCountHint(), whole);

    // Takes the bottom layer away and makes what is left the baseline. Clearing everything
    // afterwards shows that Reload goes back to this state and not to the whole model.
    world.Clear(object, {0, 0, 0}, {7, 0, 7});
    object.CaptureRuntimeBaseline();
    const int less = object.VoxelsCount();
    world.Clear(object, {0, 0, 0}, {7, 7, 7});
    const std::uint64_t version = object.DataReplacementVersion();
    world.application.Finish(object.Reload());
    EXPECT_EQ(object.VoxelsCount(), less);
    EXPECT_EQ(object.DataReplacementVersion(), version + 1);
    EXPECT_TRUE(world.ShowsItsCells(object));

    world.application.Finish(object.ResetRuntimeDataAsync());
    EXPECT_FALSE(object.IsInitialized() || object.Data.IsCreated() || object.HasRuntimeBaseline());
    EXPECT_EQ(world.Shown(object), nullptr);
    // The reset has dropped the baseline, so this time the cells come from the model.
    world.application.Finish(object.Reload());
    EXPECT_EQ(object.VoxelsCount(), whole);
    EXPECT_TRUE(object.IsInitialized());
    // Two cleared boxes come first, then the two reloads, which report the whole grid from corner
    // to corner.
    const std::vector<std::pair<IVec3, IVec3>> expected = {{{0, 0, 0}, {7, 0, 7}},
                                                           {{0, 0, 0}, {7, 7, 7}},
                                                           {{0, 0, 0}, {7, 7, 7}},
                                                           {{0, 0, 0}, {7, 7, 7}}}; // the reset raises nothing
    EXPECT_EQ(heard, expected);
}

TEST(VoxelObjects, KeepWhatWasAskedForLast)
{
    VoxelWorld world;
    // The big house takes longer to load than the small data, so the older request may well finish
    // last.
    const auto quick = world.MakeModel(TestGrids::House(8)), slow = world.MakeModel(TestGrids::House(64));
    const std::string small = VoxDataCodec::Encode(TestGrids::House(6), VoxDataCompression::None);
    VoxelsContainer &filled = world.Make(quick), &emptied = world.Make(quick);
    world.Run(3);
    filled.SetAsset(slow);
    emptied.SetAsset(slow);
    const Task<> older = filled.Reload(), newer = filled.Deserialize(small, true);
    const Task<> lost = emptied.Reload(), reset = emptied.ResetRuntimeDataAsync();
    // Overtaken requests must come to an end too. The five frames after that give a late result
    // the chance to overwrite the newer one.
    for (const Task<>& task : {older, newer, lost, reset})
        world.application.Finish(task);
    world.Run(5);
    EXPECT_EQ(filled.Data.SizeX, 6);
    EXPECT_TRUE(filled.IsInitialized() && world.ShowsItsCells(filled));
    EXPECT_FALSE(emptied.Data.IsCreated() || emptied.IsInitialized());
}

TEST(VoxelObjects, KeepTheMeshThatTheyWereGiven)
{
    VoxelWorld world;
    const auto authored = std::make_shared<Mesh>("Authored", [] {
        auto data = std::make_shared<MeshData>();
        VoxelMeshGenerationJob{TestGrids::House(4), data}.Execute();
        return data;
    }());
    // It has to sleep until the mesh is in place, as Make would switch it on before.
    VoxelsContainer& object = world.MakeAsleep();
    object.SetAsset(world.MakeModel(TestGrids::House(8)));
    object.MeshFilter().Mesh = authored;
    object.Object().SetActive(true);
    world.Run(3);
    EXPECT_TRUE(object.IsInitialized());
    EXPECT_EQ(world.Shown(object), authored.get());
    EXPECT_EQ(world.Solid(object), authored.get());
}

TEST(VoxelObjects, SurviveBadDataAndBadListeners)
{
    VoxelWorld world;
    const auto broken = world.MakeModel(TestGrids::House(8)), fine = world.MakeModel(TestGrids::House(8));
    const std::string file = broken->ToFile();
    // Without its last 20 bytes the file can still be opened, but its compressed cells break off.
    const auto damaged = VoxModelAsset::FromFile("Damaged", file.substr(0, file.size() - 20));
    LogCapture log;
    // All three start together: the two that fail must not keep the good one from its cells.
    VoxelsContainer &bad = world.Make(damaged), &none = world.Make(nullptr), &good = world.Make(fine);
    world.Run(3);
    EXPECT_FALSE(bad.IsInitialized() || none.IsInitialized());
    EXPECT_TRUE(good.IsInitialized());
    EXPECT_TRUE(log.Contains("VoxelsContainer on Wall has no voxels: The GZip data ends too early."));
    EXPECT_TRUE(log.Contains("VoxelsContainer on Wall requires a VoxModelAsset."));
    EXPECT_EQ(damaged->SharedDataUsers(), 0);

    const std::uint64_t version = good.DataReplacementVersion();
    EXPECT_THROW(good.Deserialize("CNXD", true).Result(), InvalidDataError);
    EXPECT_EQ(good.DataReplacementVersion(), version);

    log.Clear();
    const Subscription listener = good.VoxelDataMutated.Subscribe(
        [](VoxelsContainer&, IVec3, IVec3) { throw InvalidOperationError("This listener is a bad one."); });
    // The listener throws in here. The error must end up in the log, and stop neither the write
    // nor the rebuilding.
    world.Clear(good, {0, 0, 0}, {3, 3, 3});
    world.application.Finish(good.RebuildMesh(true));
    EXPECT_TRUE(world.ShowsItsCells(good));
    EXPECT_TRUE(log.Contains("This listener is a bad one."));
}

TEST(VoxelObjects, ComeFromPoolsWhileTheySleep)
{
    VoxelWorld world;
    VoxelsContainer& piece = world.MakeAsleep();
    for (const int size : {6, 9})
    {
        world.application.Finish(piece.InitializeRuntimeDataAsync(TestGrids::House(size)));
        EXPECT_TRUE(piece.IsInitialized() && world.ShowsItsCells(piece));
    }
    piece.Object().SetActive(true);
    world.Run(1);
    EXPECT_THROW(piece.InitializeRuntimeDataAsync(TestGrids::House(4)).Result(), InvalidOperationError);
    EXPECT_EQ(piece.Data.SizeX, 9);
    // The piece is still active, so the empty grid has to be noticed before the state of the
    // object.
    EXPECT_THROW(piece.InitializeRuntimeDataAsync({}).Result(), ArgumentError);

    // The second reset starts while the first may still run; both tasks have to finish.
    const Task<> first = piece.ResetRuntimeDataAsync(), second = piece.ResetRuntimeDataAsync();
    world.Run(3);
    EXPECT_TRUE(first.IsDone() && second.IsDone());
    EXPECT_FALSE(piece.Data.IsCreated());
}

TEST(VoxelObjects, AreFoundInTheWorld)
{
    VoxelWorld world;
    VoxelsContainer& object = world.MakeAsleep();
    VoxelGrid grid(4, 4, 4);
    grid(1, 1, 1) = TestGrids::Tone(0);
    object.Data = grid;
    object.GetTransform().SetPosition({10, 0, 0});
    object.GetTransform().SetLocalScale(Vec3(0.5f));
    // Cell 1 goes from 1 to 2 in the grid, which is 10.5 to 11 in the world at half scale. The
    // point at 12 is thus 1 away, within a reach of 2 but not of 0.9.
    EXPECT_EQ(object.TryGetClosestVoxelPoint({12, 0.75f, 0.75f}, 2), Vec3(11, 0.75f, 0.75f));
    for (const float reach : {0.9f, -1.f, std::nanf("")})
        EXPECT_FALSE(object.TryGetClosestVoxelPoint({12, 0.75f, 0.75f}, reach));
    EXPECT_FALSE(object.IsVoxelInner(1, 1, 1));
    // The object shares these cells, so it sees them change. Cell 1, 1, 1 now has neighbours on
    // all sides, while 0, 1, 1 lies at the edge of the grid.
    for (std::uint32_t& cell : grid.NativeArray)
        cell = TestGrids::Tone(0);
    EXPECT_TRUE(object.IsVoxelInner(1, 1, 1));
    EXPECT_FALSE(object.IsVoxelInner(0, 1, 1));
}

} // namespace
