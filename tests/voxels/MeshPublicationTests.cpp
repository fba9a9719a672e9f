#include "engine/core/Errors.h"
#include "engine/physics/BoxCollider.h"
#include "tests/voxels/VoxelWorld.h"
#include "voxels/mesh/VoxelQuad.h"

#include <gtest/gtest.h>

using namespace Cindrel;
using namespace Engine;

namespace
{

/// Plays a story of wishes for meshes and tells what became of them:
///
///     W  changes a cell                  S  stages a mesh      C  stages a clear
///     R  wants a mesh at once            D  replaces the grid  .  lets some frames pass
///     0  publishes the first staged one  a  cancels it         (1, b: the second …)
///
/// After each point come the staged ones: + ready or published, - cancelled, and then what is seen: "new" when it is
/// the present cells, "old", or "none".
std::string Play(std::string_view story)
{
    VoxelWorld world;
    VoxelsContainer& object = world.Make(world.MakeModel(TestGrids::House(8)));
    world.Run(3);
    std::vector<MeshRebuildPublication> staged;
    std::vector<Task<>> wanted;
    std::string result;
    for (const char act : story)
        switch (act)
        {
        case 'W':
            world.Clear(object, {1, 0, 1}, {1, 0, 1 + static_cast<int>(result.size()) % 6});
            break;
        case 'S':
            staged.push_back(object.StageMeshRebuild(false));
            break;
        case 'C':
            staged.push_back(object.StageMeshClear());
            break;
        case 'R':
            wanted.push_back(object.RebuildMesh(false));
            break;
        case 'D':
            wanted.push_back(object.Deserialize(object.Serialize(), false));
            break;
        case '.':
            world.Run(5);
            for (const MeshRebuildPublication& mesh : staged)
                result += !mesh.Readiness().IsDone() ? '?' : mesh.ValidateCanPublish() ? '+' : '-';
            result += !world.Shown(object) ? "none " : object.PublishedMeshMatchesData() ? "new " : "old ";
            EXPECT_EQ(object.PublishedMeshMatchesData(), world.Fits(world.Shown(object), object.Data, false));
            break;
        default:
            if (act >= 'a')
                staged[act - 'a'].Cancel();
            else if (!staged[act - '0'].Publish())
                result += "refused ";
        }
    for (const Task<>& task : wanted)
        EXPECT_TRUE(task.IsDone() || story.find('0') == std::string_view::npos);
    return result;
}

TEST(MeshPublication, FollowsTheWishes)
{
    const struct
    {
        const char *Story, *Result;
    } cases[] = {
        {"W.", "old "},
        {"WR.", "new "},
        {"WRWR.", "new "},       // both wait for the same end
        {"WS.0.", "+old +new "}, // staged: ready, held back, shown
        {"WS.a.0", "+old -old refused "},
        {"WRS.", "-new "},          // who wants it at once gets it, and takes it from the others
        {"WSR.0.", "+old +new "},   // but waits for what was staged before
        {"WSS.0.", "++old ++new "}, // both stand for one mesh
        {"WSS.a.1.", "++old -+old -+new "},
        {"WSS.ab.", "++old --old "},
        {"WS.S.", "+old -+old "}, // a newer one replaces one that is ready
        {"WSD.0", "-old refused "},
        {"WS.D.", "+old -old "},
        {"C.0.", "+new +none "},
        {"WRC.", "+new "}, // a clear waits for the mesh on its way
        {"C.S.1.", "+new -+new -+new "},
    };

    for (const auto& [story, result] : cases)
        EXPECT_EQ(Play(story), result) << story;
}

TEST(MeshPublication, FailsForAllWhoWaitWhenAMeshCantBeMade)
{
    VoxelWorld world;
    VoxelsContainer& object = world.MakeAsleep();
    object.Data = VoxelGrid(VoxelQuad::MaximumAxisSize + 1, 1, 1);
    const MeshRebuildPublication staged = object.StageMeshRebuild(false);
    const std::array waiting{object.RebuildMesh(false), object.RebuildMesh(true)};
    world.Run(3);
    EXPECT_THROW(staged.Publish(), InvalidOperationError);
    EXPECT_THROW(staged.Readiness().Result(), ArgumentError);
    for (const Task<>& task : waiting)
        EXPECT_THROW(task.Result(), ArgumentError);
    EXPECT_TRUE(object.IsReadyForVoxelMutation());

    const MeshRebuildPublication nothing;
    EXPECT_FALSE(nothing.Readiness().Result() || nothing.ValidateCanPublish() || nothing.Publish());
    nothing.Cancel();
}

TEST(VoxelColliders, FollowALittleLaterUnlessItIsUrgent)
{
    VoxelWorld world;
    VoxelsContainer& object = world.Make(world.MakeModel(TestGrids::House(8)));
    world.Run(3);
    const auto change = [&](int cell) {
        world.Clear(object, {cell, 0, 0}, {cell, 0, 0});
        world.application.Finish(object.RebuildMesh(false));
    };
    const auto isInStep = [&] { return world.Fits(world.Solid(object), object.Data, true); };
    change(0);
    EXPECT_FALSE(isInStep());
    world.Run(5);
    change(1); // doesn't start the time anew
    world.Run(8);
    EXPECT_TRUE(isInStep());
    change(2);
    EXPECT_FALSE(isInStep());
    world.Clear(object, {3, 0, 0}, {3, 0, 0});
    const Task<> urgent = object.RebuildMesh(true);
    world.Run(1);
    EXPECT_TRUE(urgent.IsDone() && isInStep());
}

TEST(VoxelColliders, CanBeBoxesOrNothing)
{
    VoxelWorld world;
    VoxelsContainer &box = world.MakeAsleep(), &ghost = world.MakeAsleep();
    box.SetColliderGenerationMode(VoxelColliderGenerationMode::BoundingBox);
    ghost.SetColliderGenerationMode(VoxelColliderGenerationMode::None);
    VoxelGrid grid(4, 6, 8);
    grid(1, 2, 3) = grid(2, 2, 5) = TestGrids::Tone(0);
    for (VoxelsContainer* object : {&box, &ghost})
        world.application.Finish(object->InitializeRuntimeDataAsync(grid.Copy()));
    const BoxCollider* collider = box.Get<BoxCollider>();
    EXPECT_EQ(collider->Center(), Vec3(2, 2.5f, 4.5f));
    EXPECT_EQ(collider->Size(), Vec3(2, 1, 3));
    EXPECT_EQ(ghost.Get<Collider>(), nullptr);
    world.application.Finish(box.ResetRuntimeDataAsync());
    EXPECT_FALSE(collider->IsEnabled());
}

} // namespace
