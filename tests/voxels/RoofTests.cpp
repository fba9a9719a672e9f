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
        Random random(5);
        SceneObject& ground = world.scene.Create("Ground");
        ground.GetTransform().SetPosition({50, -1, 40});
        ground.Add<BoxCollider>().SetSize({200, 2, 200});
        std::vector<const RigidBody*> crates;
        for (int i = 0; i < 20; i++)
        {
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
        for (const RigidBody* crate : crates)
            EXPECT_GT(crate->Position().y, size * 0.45f) << "fell through";
    }
}

} // namespace
