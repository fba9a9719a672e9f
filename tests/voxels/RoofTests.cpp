/*
 * Drops crates and tower pieces onto voxel models and checks that physics brings them to rest, or
 * at least keeps them above the ground. Each case gets a VoxelWorld of its own, so nothing carries
 * over from one size, height or lean to the next, while the built models are reused. Falling
 * towers are made asleep, then given their pose, convex collider, body and cells, and only then
 * set active. The checks follow a fixed run of the world.
 */
#include "engine/core/Random.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/RigidBody.h"
#include "engine/scene/Transform.h"
#include "tests/voxels/VoxelWorld.h"
#include "voxels/recipes/ModelBuilder.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace
{

/// A roof of voxels is a stair of steps, smaller than what falls on it.
TEST(Roofs, LetCratesSleep)
{
    const auto model = VoxelWorld::MakeModel(Cindrel::ModelBuilder("assets").Build("Models/House"));
    for (const float size : {2.4f, 1.2f, 0.5f})
    {
        VoxelWorld world;
        // Made anew for each size, so that the three sizes fall on the same spots of the roofs.
        Random random(5);
        SceneObject& ground = world.scene.Create("Ground");
        // The box is 2 high and centred at -1, which puts its top at 0, where the houses stand.
        ground.GetTransform().SetPosition({50, -1, 40});
        ground.Add<BoxCollider>().SetSize({200, 2, 200});
        std::vector<const RigidBody*> crates;
        for (int i = 0; i < 20; i++)
        {
            // Five columns by four rows, 20 apart: i = 7 gives the corner (40, 0, 20).
            const Vec3 corner(20 * static_cast<float>(i % 5), 0, 20 * static_cast<float>(i / 5));
            Transform& house = world.Make(model).GetTransform();
            house.SetLocalScale(Vec3(0.2f));
            house.SetPosition(corner);
            SceneObject& crate = world.scene.Create("Crate");
            const float x = 1 + 8 * random.Value(), z = 1 + 6 * random.Value();
            crate.GetTransform().SetPosition(corner + Vec3(x, 13, z));
            crate.Add<BoxCollider>().SetSize(Vec3(size));
            crates.push_back(&crate.Add<RigidBody>());
        }
        world.Run(30 * 50);
        EXPECT_EQ(std::ranges::count_if(crates, &RigidBody::IsSleeping), 20) << size;
        // A crate lying flat on the ground has its middle at half its size. For 2.4 that is 1.2,
        // and the limit of 1.08 leaves a little room for sinking in.
        for (const RigidBody* crate : crates)
            EXPECT_GT(crate->Position().y, size * 0.45f) << "fell through";
    }
}

/// The hull of a tower's top closes over the hollow that it falls into.
TEST(Roofs, LetATowerLeanInItsOwnFoot)
{
    const Cindrel::VoxelGrid tower = Cindrel::ModelBuilder("assets").Build("Models/Tower");
    // Copies the layers from one height up to, but without, another, and moves them down so that
    // the piece starts at its own y = 0.
    const auto layers = [&](int from, int to) {
        const Cindrel::VoxelGrid part(tower.SizeX, to - from, tower.SizeZ);
        for (int z = 0; z < tower.SizeZ; z++)
            for (int y = from; y < to; y++)
                for (int x = 0; x < tower.SizeX; x++)
                    part(x, y - from, z) = tower(x, y, z);
        return VoxelWorld::MakeModel(part);
    };
    for (const int height : {8, 12})
    {
        VoxelWorld world;
        SceneObject& ground = world.scene.Create("Ground");
        ground.GetTransform().SetPosition({0, -1, 0});
        ground.Add<BoxCollider>().SetSize({100, 2, 100});
        world.Make(layers(0, height)).GetTransform().SetLocalScale(Vec3(0.2f));
        world.Run(10);

        Cindrel::VoxelsContainer& top = world.MakeAsleep();
        top.GetTransform().SetLocalScale(Vec3(0.2f));
        // Layer 27 at a scale of 0.2 lies at 5.4, so the top starts where it was in the tower. The
        // foot ends at 1.6 or 2.4, and the top falls through the gap.
        top.GetTransform().SetPosition({0, 5.4f, 0});
        top.Object().Add<MeshCollider>().SetConvex(true);
        RigidBody& body = top.Object().Add<RigidBody>();
        body.SetAngularDamping(1.5f);
        world.application.Finish(top.InitializeRuntimeDataAsync(layers(27, tower.SizeY)->CreateData()));
        top.Object().SetActive(true);
        // A slight spin about two axes, so that the top comes down leaning and not flat.
        body.SetAngularVelocity({0.3f, 0, 0.2f});
        world.Run(75);
        // Follows the middle of the grid, not its corner, which could rise just because the piece
        // tips over.
        const auto place = [&] { return top.GetTransform().ToWorldPoint(Vec3(top.Data.Size()) / 2).y; };
        const float landed = place();
        for (int i = 0; i < 8 && !body.IsSleeping(); i++)
        {
            world.Run(50);
            // The bound stays at the height of landing, so a piece pushed up slowly, a little in
            // each round, is caught as well.
            EXPECT_LT(place(), landed + 0.3f);
        }
        EXPECT_TRUE(body.IsSleeping());
    }
}

/// However fast they come, and though only their own way in tells how deep they may be.
TEST(Roofs, StopLargePiecesFromAnyHeight)
{
    Cindrel::ModelBuilder models("assets");
    const auto meadow = VoxelWorld::MakeModel(models.Build("Models/GroundHills"));
    const Cindrel::VoxelGrid tower = models.Build("Models/Tower");
    for (const float height : {10.f, 20.f, 35.f, 60.f})
        for (const float lean : {0.f, 80.f})
        {
            VoxelWorld world;
            world.Make(meadow).GetTransform().SetLocalScale(Vec3(0.4f));
            world.Run(10);
            Cindrel::VoxelsContainer& top = world.MakeAsleep();
            top.GetTransform().SetLocalScale(Vec3(0.2f));
            // The lean of 80 degrees lays the tower almost flat, so it strikes with its long side
            // instead of its foot.
            top.GetTransform().SetPose({9, height, 9}, AngleAxis(lean, Axis::Right));
            top.Object().Add<MeshCollider>().SetConvex(true);
            const RigidBody& body = top.Object().Add<RigidBody>();
            // The tower serves eight worlds, so each is given a copy.
            world.application.Finish(top.InitializeRuntimeDataAsync(tower.Copy()));
            top.Object().SetActive(true);
            world.Run(300);
            // No box lies under the meadow here, so a piece that gets through goes on falling and
            // ends below zero.
            EXPECT_GT(body.Position().y, 0) << height << " m, " << lean;
        }
}

} // namespace
