/*
 * Hits breakable objects with real debris effects and compares the debris with the damage report.
 * A request carries its effect into DamageAsync; the tests then run frames or finish the task, and
 * look at the particle systems, fragments and ruins that are there. BrokenWorld joins the
 * structure world with one Debris set, and its CountDebris turns all kinds into one number. Other
 * tests cover pools that are too small, effects that lack a part, and a ruin that is broken again
 * while it falls.
 */
#include "engine/core/Errors.h"
#include "engine/physics/RigidBody.h"
#include "tests/voxels/DebrisWorld.h"

#include <gtest/gtest.h>

using namespace Cindrel;
using namespace Engine;

namespace
{

struct BrokenWorld : StructureWorld
{
    /// Cells that are in the air or lie about.
    int CountDebris() const
    {
        // Two pools are enough for four effects, as both kinds of cubes share one prefab, and
        // lumps and pieces another. Ruins are in neither pool and are counted from their own list.
        // A particle counts as one whatever its size, a fragment or ruin by its cells.
        int count = 0;
        for (const ISharedPooledItem* item : SharedPools::Current().Get(*Kinds.Cubes->Prefab).ActiveItems())
            count += static_cast<const VoxelParticlesSystem*>(item)->Particles().ParticleCount();
        // A fragment can be rented and still be switched off, before it is published. It must not
        // count until it is seen.
        for (const ISharedPooledItem* item : SharedPools::Current().Get(*Kinds.Lumps->Prefab).ActiveItems())
            if (const auto* lump = static_cast<const PooledVoxelFragment*>(item); lump->IsActive())
                count += lump->VoxelsContainer().VoxelsCount();
        for (const PersistentVoxelFragment* ruin : PersistentVoxelFragment::Awake())
            count += ruin->VoxelsContainer().VoxelsCount();
        return count;
    }

    // Room enough that no effect in these tests has to drop anything.
    Debris Kinds{1000};
};

TEST(Debris, IsEachCellOnceInTheFrameOfItsHole)
{
    BrokenWorld world;
    for (const auto& effect : world.Kinds.All())
    {
        SCOPED_TRACE(effect->Name());
        DestructibleVoxels& house = world.MakeBreakable(TestGrids::House(12));
        // Kept only to be compared: another mesh pointer shows the frame in which the hole
        // appears.
        const Mesh* const whole = world.Shown(*house.VoxelsContainer());
        VoxelDamageRequest hit = world.Hit({2, 2, 2}, 3);
        hit.Effect = effect;
        const Task<VoxelDamageReport> report = house.DamageAsync(hit);
        while (world.Shown(*house.VoxelsContainer()) == whole)
        {
            // Debris that came before the hole would show the same cells twice.
            EXPECT_EQ(world.CountDebris(), 0);
            world.Run(1);
        }
        // Small cubes have half the edge of a cell, so 2 * 2 * 2 = 8 of them replace one.
        const int expected = report.Result().DirectRemovedVoxels * (effect == world.Kinds.SmallCubes ? 8 : 1);
        // More than 50 is more than one particle system can hold, so the cubes also have to be
        // spread over several systems without loss.
        EXPECT_GT(expected, 50);
        EXPECT_EQ(world.CountDebris(), expected);
        EXPECT_FALSE(report.Result().EffectFailed);
        EXPECT_EQ(report.Result().DroppedEffectElements, 0);
        EXPECT_TRUE(world.Fits(world.Shown(*house.VoxelsContainer()), house.VoxelsContainer()->Data, false));

        // RentedCount does not look at ruins, and they are no pooled debris that runs out, so they
        // are removed by hand.
        for (PersistentVoxelFragment* ruin : PersistentVoxelFragment::Awake())
            Destroy(ruin->Object());
        Destroy(house.Object());
        // Debris lives for half a second at most. Once these frames have passed, both pools must
        // have everything back, though the house is gone.
        world.Run(40);
        EXPECT_EQ(world.Kinds.RentedCount(), 0u);
    }
}

TEST(Debris, CountsWhatThePoolsCannotShow)
{
    // A pool size of one leaves a single particle system and a single fragment for all effects.
    struct World : DamageWorld
    {
        Debris Kinds{1};
    } world;

    DestructibleVoxels& house = world.MakeBreakable(TestGrids::House(12));
    const auto hit = [&](const std::shared_ptr<VoxelDestructionEffectDefinition>& effect, float height) {
        VoxelDamageRequest request = world.Hit({2, height, 2}, 3);
        request.Effect = effect;
        return world.Finish(house.DamageAsync(request));
    };
    // The one system takes 50 cells and the rest are reported as dropped: of 120 removed cells it
    // would be 70.
    const VoxelDamageReport cubes = hit(world.Kinds.Cubes, 2);
    EXPECT_EQ(cubes.SpawnedEffectObjects, 1);
    EXPECT_EQ(cubes.DroppedEffectElements, cubes.DirectRemovedVoxels - 50); // that is the system's room
    // Hits at height 9, where the ball spans 6 to 12 and so misses the first hole, which ends at
    // 5.
    const VoxelDamageReport lumps = hit(world.Kinds.Lumps, 9);
    EXPECT_EQ(lumps.SpawnedEffectObjects, 1);
    // How the cells are split into lumps is random, so there is only a lower bound. A lack of room
    // counts as dropped elements and not as a failed effect.
    EXPECT_GT(lumps.DroppedEffectElements, 5);
    EXPECT_FALSE(lumps.EffectFailed);
}

TEST(Debris, RefusesWhatLacksSomething)
{
    // Faults are left in place and pile up, so the order of the checks matters: each new fault has
    // to be found before the older ones of the same effect. The world is const, but the effects
    // behind its pointers can still be changed.
    const BrokenWorld world;
    const Debris& kinds = world.Kinds;
    const auto fault = [](VoxelDestructionEffectDefinition& effect) -> std::string {
        try
        {
            (void)effect.CreateProcessor();
            return "";
        }
        catch (const InvalidOperationError& error)
        {
            return error.what();
        }
    };
    // Lumps are refused here because they split what they are given, while Piece takes it over
    // whole.
    kinds.Ruin->SmallPieces = kinds.Lumps;
    EXPECT_EQ(fault(*kinds.Ruin), "Ruin requires SmallPieces that can take over whole objects and pass nothing on.");
    kinds.Ruin->Prefab->Get<MeshCollider>()->SetConvex(false);
    EXPECT_EQ(fault(*kinds.Ruin), "Ruin uses mesh collider generation and requires a convex MeshCollider.");
    kinds.Ruin->Prefab = nullptr;
    EXPECT_EQ(fault(*kinds.Ruin), "Ruin requires a PersistentVoxelFragment prefab.");
    // The profile is shared with Piece and Ruin, so they lose their default as well. It has no
    // name, which is why the message begins with a space.
    kinds.Lumps->MotionProfile->DefaultScatterProfile = nullptr;
    EXPECT_EQ(fault(*kinds.Lumps), " requires a default VoxelScatterProfileDefinition.");
    kinds.Lumps->MotionProfile = nullptr;
    EXPECT_EQ(fault(*kinds.Lumps), "Lumps requires a PhysicalFragmentMotionProfileDefinition.");
    kinds.Piece->Prefab = nullptr;
    EXPECT_EQ(fault(*kinds.Piece), "Piece requires a PooledVoxelFragment prefab.");
    kinds.SmallCubes->ParticleVoxelSize = std::nanf("");
    EXPECT_EQ(fault(*kinds.SmallCubes), "Small cubes requires a finite positive particleVoxelSize.");
    // Small cubes check their source before their own size, so the fault of Cubes is reported
    // although the size is still not a number.
    kinds.Cubes->ScatterProfile = nullptr;
    EXPECT_EQ(fault(*kinds.SmallCubes), "Cubes requires a VoxelScatterProfileDefinition.");
    kinds.Cubes->Prefab = nullptr;
    EXPECT_EQ(fault(*kinds.Cubes), "Cubes requires a VoxelParticlesSystem prefab.");
    kinds.SmallCubes->SourceEffect = nullptr;
    EXPECT_EQ(fault(*kinds.SmallCubes), "Small cubes requires a ParticleDestructionEffectDefinition.");
}

/// A block on a foot that is shot away, first as a part of one object, then as an object of its own.
TEST(Debris, FallsAndBreaksAgain)
{
    for (const bool isWhole : {false, true})
    {
        SCOPED_TRACE(isWhole);
        BrokenWorld world;
        DestructibleVoxels* foot = nullptr;
        int cells = 4 * 4 * 9;
        if (isWhole)
        {
            // Two linked objects make up the same pillar of 4 by 12 by 4 cells as the single block
            // below. Only the foot is supported, so the top hangs on it and needs the effect
            // itself.
            VoxelAttachmentGraph& graph = world.MakeGraph();
            foot = &world.AddPart(graph, world.Block(4, 3, 4), {});
            foot->SetSupportConfiguration(VoxelSupportFaces::NegativeY, {});
            DestructibleVoxels& top = world.AddPart(graph, world.Block(4, 9, 4), {0, 3, 0});
            top.HangingPartsEffect = world.Kinds.Ruin;
            world.Link(graph);
            world.Run(10);
        }
        else
        {
            foot = &world.MakeBreakable(world.Block(4, 12, 4));
            foot->CollapseHangingParts = true;
            foot->HangingPartsEffect = world.Kinds.Ruin;
        }
        VoxelDamageRequest hit = world.Hit({2, 1, 2}, 0);
        hit.Shape.Radius = 2.9f; // the lower three layers
        const VoxelDamageReport report = world.Finish(foot->DamageAsync(hit));
        cells = report.BatchCollapsedVoxels;
        // The upper block has 4 * 4 * 9 = 144 cells; the bound leaves room for those that the ball
        // takes from it.
        EXPECT_GT(cells, 100);
        EXPECT_EQ(report.SpawnedEffectObjects, 1);
        // Stops the test when there is no ruin, as front() of an empty list is undefined.
        ASSERT_EQ(PersistentVoxelFragment::Awake().size(), 1u);
        PersistentVoxelFragment& ruin = *PersistentVoxelFragment::Awake().front();
        EXPECT_EQ(ruin.VoxelsContainer().VoxelsCount(), cells);

        world.Run(10);
        auto& breakable = *ruin.Get<DestructibleVoxels>();
        // The size in cells, read as a local point, is the far corner. It goes through the
        // transform because the ruin has moved and may have turned.
        const Vec3 corner = ruin.GetTransform().ToWorldPoint(Vec3(ruin.VoxelsContainer().Data.Size()));
        const VoxelDamageReport scratch = world.Finish(breakable.DamageAsync(world.Hit(corner, 2)));
        EXPECT_GT(scratch.DirectRemovedVoxels, 0);
        // A bite out of the corner leaves the rest connected, so nothing may break off.
        EXPECT_EQ(scratch.BatchCollapsedVoxels, 0);
        // Worked out anew, since the ruin went on falling while the scratch was finished.
        const Vec3 middle = ruin.GetTransform().ToWorldPoint(Vec3(ruin.VoxelsContainer().Data.Size()) / 2);
        EXPECT_LT(ruin.Body().Velocity().y, -1);
        // From the middle to an edge of the 4 by 4 section it is about 2.83, so a ball of radius 3
        // cuts right through and leaves separate parts.
        const VoxelDamageReport again = world.Finish(breakable.DamageAsync(world.Hit(middle, 3)));
        EXPECT_GT(again.BatchCollapsedVoxels, 10);
        EXPECT_GE(PersistentVoxelFragment::Awake().size(), 2u);
    }
}

} // namespace
