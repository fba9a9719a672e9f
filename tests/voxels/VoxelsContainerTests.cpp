#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/Physics.h"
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
    EXPECT_NE(second.Data(1, 1, 1), 0u);

    MeshRebuildPublication mesh = first.StageMeshRebuild(true);
    EXPECT_THROW(mesh.Publish(), InvalidOperationError);
    EXPECT_TRUE(world.application.Finish(mesh.Readiness()));
    EXPECT_EQ(world.Shown(first), world.Shown(second));
    EXPECT_TRUE(mesh.ValidateCanPublish() && mesh.Publish() && mesh.Publish());
    EXPECT_TRUE(world.ShowsItsCells(first));
    EXPECT_TRUE(world.ShowsItsCells(second));

    Destroy(second.Object());
    world.Run(1);
    EXPECT_FALSE(model->HasSharedData());
}

} // namespace
