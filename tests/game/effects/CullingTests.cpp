/*
 * Builds a small level with a floor for falling debris, runs the culling system over it and checks
 * what is left. The tests rent particle systems and place their cubes by hand, or set up whole
 * ruins at a height, and then call Tick themselves. Afterwards they look at three things: the
 * particle counts, the leases that the pool still holds, and whether the reference to a ruin still
 * leads anywhere.
 */
#include "engine/data/Assets.h"
#include "engine/data/DataTypes.h"
#include "engine/host/Application.h"
#include "engine/physics/PhysicsTypes.h"
#include "engine/render/RenderTypes.h"
#include "engine/scene/SceneTypes.h"
#include "engine/scene/Scenes.h"
#include "game/effects/InstallEffects.h"
#include "game/effects/LevelVoxelParticleCullingSystem.h"
#include "voxels/VoxelTypes.h"
#include "voxels/VoxelsContainer.h"
#include "voxels/effects/PersistentVoxelFragment.h"
#include "voxels/effects/VoxelScatterProfileDefinition.h"

#include <gtest/gtest.h>

using namespace Cindrel;
using namespace KV;

namespace
{

struct DebrisTypes : TypeRegistry
{
    DebrisTypes()
    {
        RegisterDataTypes(*this);
        RegisterSceneTypes(*this);
        RegisterRenderTypes(*this);
        RegisterPhysicsTypes(*this);
        RegisterVoxelTypes(*this);
    }
};

/// A level whose world ends at a height of -6.
struct Level
{
    Level() { Height.GetTransform().SetPosition({0, -6, 0}); }

    /// A system with a cube in each of these heights.
    VoxelParticlesSystem& Show(std::vector<float> heights)
    {
        auto& system = *Cindrel::SharedPools::Current().Get(*Prefab).TryRent<VoxelParticlesSystem>();
        const std::vector<RemovedVoxel> cells(heights.size());
        const VoxelScatterProfileDefinition profile;
        system.Append(cells, 0, 1, {}, nullptr, {VoxelScatter(profile, {}, {})});
        // The heights go into a copy, which SetParticles then puts in place of the old list.
        // Append has to come first, since the loop indexes one particle for each height.
        std::vector<Particle> particles(system.Particles().Particles().begin(), system.Particles().Particles().end());
        for (std::size_t i = 0; i < heights.size(); i++)
            particles[i].Position.y = heights[i];
        system.Particles().SetParticles(particles);
        return system;
    }

    // The ruin is made inactive and switched on once its 2 by 2 by 2 grid has been set up, so it
    // doesn't become active without voxel data.
    Ref<PersistentVoxelFragment> MakeRuin(float height)
    {
        const auto prefab = Files.Load<PersistentVoxelFragment>("Debris/RuinTemplate");
        const Ref ruin = Instantiate(prefab, {.Active = false, .Position = Vec3(0, height, 0)});
        Program.Finish(ruin->VoxelsContainer().InitializeRuntimeDataAsync(VoxelGrid(2, 2, 2)));
        ruin->Object().SetActive(true);
        return ruin;
    }

    // The order of these members matters, because each is built from those above it: Files takes
    // Types, Pool takes Prefab, and Culling takes Pool and Height.
    DebrisTypes Types;
    Application Program;
    Assets Files{Types, FindAssetFolders()};
    const Template<VoxelParticlesSystem> Prefab = Files.Load<VoxelParticlesSystem>("Debris/SprayTemplate");
    VoxelParticlePool Pool{Prefab};
    VoxelParticleKillHeight& Height = Scenes::Current().Active().Create("End").Add<VoxelParticleKillHeight>();
    LevelVoxelParticleCullingSystem Culling{Pool, Height};
};

TEST(VoxelParticleCulling, EndsWhatFallsOffTheWorld)
{
    Level level;
    // The limit itself still counts as inside: -6 and 3 stay, while -6.001 and -20 go, which
    // leaves 2.
    const VoxelParticlesSystem& some = level.Show({-6, -6.001f, 3, -20});
    const VoxelParticlesSystem& none = level.Show({-7, -8});
    const VoxelParticlesSystem& all = level.Show({0});
    level.Culling.Tick();
    EXPECT_EQ(some.Particles().ParticleCount(), 2);
    // A system that loses its last cube gives up its lease, so two of the three remain active.
    EXPECT_FALSE(none.IsLeased());
    EXPECT_EQ(all.Particles().ParticleCount(), 1);
    EXPECT_EQ(level.Pool.ActiveItems().size(), 2u);

    const Ref<PersistentVoxelFragment> lying = level.MakeRuin(0), falling = level.MakeRuin(-7);
    level.Culling.Tick();
    // The step of zero seconds runs the application once before the references are read, without
    // moving time on.
    level.Program.Step(0);
    EXPECT_TRUE(lying);
    EXPECT_FALSE(falling);

    level.Pool.ReleaseAll();
    EXPECT_TRUE(level.Pool.ActiveItems().empty());
}

} // namespace
