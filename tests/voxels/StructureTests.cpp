/*
 * Shoots at small linked structures and checks which parts stay up, which fall, and how requests
 * are answered. Most tests use Hut, whose parts hold each other only through the graph; a shot
 * goes to one part, the graph's work runs with the frames of the world, and Standing then tells
 * what is left. Other tests overlap two parts or compare the hut with a single solid object. The
 * last one leaves the graph aside and follows things fixed to cells of a wall.
 */
#include "engine/async/Combine.h"
#include "engine/core/Log.h"
#include "tests/voxels/StructureWorld.h"
#include "voxels/attachments/VoxelsAttachment.h"

#include <gtest/gtest.h>

using namespace Cindrel;
using namespace Engine;
using Status = VoxelDamageStatus;
using Requirements = VoxelAttachmentRequirements;

namespace
{

/// A foundation, two walls on it, and a roof on both.
struct Hut : StructureWorld
{
    // Only the foundation gets support of its own, as AddPart gives none. The callback sees nodes
    // by index, 1 for the left wall and 3 for the roof, with the smaller one as A; so RequiredForB
    // on this link means that the roof needs the wall. Linking comes last because it wakes the
    // graph.
    explicit Hut(Requirements roofNeedsLeft = Requirements::None)
    {
        Base.SetSupportConfiguration(VoxelSupportFaces::NegativeY, {});
        for (DestructibleVoxels* part : All())
            part->HangingPartsEffect = Effect;
        Link(Graph, [=](int a, int b) { return a == 1 && b == 3 ? roofNeedsLeft : Requirements::None; });
        Run(5);
    }

    std::vector<DestructibleVoxels*> All() { return {&Base, &Left, &Right, &Roof}; }

    /// A letter for each part that has cells.
    std::string Standing()
    {
        // Gives falling parts and what is shown of them time to catch up with the cells.
        Run(15);
        std::string standing;
        for (DestructibleVoxels* part : All())
        {
            const VoxelsContainer& container = *part->VoxelsContainer();
            EXPECT_TRUE(ShowsItsCells(container)) << part->Name();
            EXPECT_EQ(container.Data.IsCreated(), !part->IsWholeContainerDetached());
            // The roof counts as T, since its part is named Top.
            if (container.Data.IsCreated() && container.VoxelsCount() > 0) standing += part->Name()[0];
        }
        return standing;
    }

    Report Shoot(DestructibleVoxels& part, Vec3 at, float radius, std::shared_ptr<TestEffect> effect = {})
    {
        return Finish(part.DamageAsync(Hit(at, radius, std::move(effect))));
    }

    const std::shared_ptr<TestEffect> Effect = std::make_shared<TestEffect>();
    VoxelAttachmentGraph& Graph = MakeGraph();
    // The order of these members is the order of the nodes, which the constructor relies on. The
    // base ends at y 2 where the walls start, and the walls end at 10 where the roof lies, so they
    // touch without overlapping.
    DestructibleVoxels& Base = AddPart(Graph, Block(12, 2, 12), {0, 0, 0}, "Base");
    DestructibleVoxels& Left = AddPart(Graph, Block(2, 8, 12), {0, 2, 0}, "Left");
    DestructibleVoxels& Right = AddPart(Graph, Block(2, 8, 12), {10, 2, 0}, "Right");
    DestructibleVoxels& Top = AddPart(Graph, Block(12, 2, 12), {0, 10, 0}, "Top");
    DestructibleVoxels& Roof = Top;
};

TEST(Structure, StandsAsLongAsSomethingHoldsIt)
{
    Hut hut;
    EXPECT_EQ(hut.Standing(), "BLRT");
    // Radius 20 is enough to clear the wall completely. The other parts lie within it too, but
    // such a shot takes cells only from the part it is sent to.
    const VoxelDamageReport left = hut.Shoot(hut.Left, {1, 3, 6}, 20);
    EXPECT_EQ(left.Status, Status::Completed);
    EXPECT_EQ(left.BatchCollapsedVoxels, 0);
    EXPECT_EQ(hut.Standing(), "BRT");
    // The whole roof, 12 * 2 * 12 cells.
    EXPECT_EQ(hut.Shoot(hut.Right, {11, 3, 6}, 20).BatchCollapsedVoxels, 288);
    EXPECT_EQ(hut.Standing(), "B");
    ASSERT_EQ(hut.Effect->All.size(), 1u);
    EXPECT_EQ(hut.Effect->All[0]->Voxels.size(), 288u);
    // This is the middle of the face between the right wall and the roof: x from 10 to 12, y 10, z
    // from 0 to 12.
    EXPECT_EQ(hut.Effect->All[0]->Context.DetachPivotWorld, Vec3(11, 10, 6)); // where it has lost its last hold

    // The right wall comes back before the roof, so that there is something to hold it. The left
    // one stays away.
    hut.application.Finish(hut.Right.RecoverAsync());
    hut.application.Finish(hut.Top.RecoverAsync());
    EXPECT_EQ(hut.Standing(), "BRT");
}

TEST(Structure, FallsWithItsFoundationInOneFrame)
{
    Hut hut;
    const Task<VoxelDamageReport> answer = hut.Base.DamageAsync(hut.Hit({6, 1, 6}, 20));
    while (!answer.IsDone())
    {
        // Looked at in each frame until the report is there. If the base vanished a frame before
        // the wall, or the wall before the roof, neither would be true.
        const bool isWhole = hut.Shown(*hut.Left.VoxelsContainer()) && hut.Shown(*hut.Base.VoxelsContainer());
        const bool isGone = !hut.Shown(*hut.Left.VoxelsContainer()) && !hut.Shown(*hut.Top.VoxelsContainer());
        EXPECT_TRUE(isWhole || isGone);
        hut.Run(1);
    }
    // Both walls with 2 * 8 * 12 = 192 cells each and the roof with 288. The foundation was shot
    // away, so it isn't counted here.
    EXPECT_EQ(answer.Result().BatchCollapsedVoxels, 2 * 192 + 288);
    EXPECT_EQ(hut.Standing(), "");
}

TEST(Structure, FailsPartsThatLoseWhatTheyNeed)
{
    // The right wall still stands and would be enough to hold the roof, but the roof can't do
    // without the left one.
    Hut hut(Requirements::RequiredForB);
    EXPECT_EQ(hut.Shoot(hut.Left, {1, 3, 6}, 20).BatchCollapsedVoxels, 288);
    EXPECT_EQ(hut.Standing(), "BR");
    EXPECT_EQ(hut.Effect->All.at(0)->Context.DetachPivotWorld, Vec3(1, 10, 6));
}

TEST(Structure, DigsOneHoleThroughAllThatItReaches)
{
    Hut hut;
    // Unlike the shots from Hit, this shape digs in each part it reaches. It lies at the left wall
    // and the base, far from the right wall that gets the request.
    VoxelDamageRequest hit{.Shape = DamageShape::Sphere({0, 2, 6}, 4, 2)};
    const VoxelDamageReport report = hut.Finish(hut.Right.DamageAsync(hit)); // whichever part was hit
    EXPECT_EQ(report.Status, Status::Completed);
    // The same hut in one piece, hollow between floor, walls and roof. Digging in it shows what
    // the hole has to look like when no seams are in the way.
    DestructibleVoxels& whole = hut.MakeBreakable([] {
        VoxelGrid grid(12, 12, 12);
        for (int z = 0; z < 12; z++)
            for (int y = 0; y < 12; y++)
                for (int x = 0; x < 12; x++)
                    grid(x, y, z) = y < 2 || y > 9 || x < 2 || x > 9 ? TestGrids::Tone(0) : 0;
        return grid;
    }());
    const VoxelDamageReport expected = hut.Finish(whole.DamageAsync(hit));
    EXPECT_EQ(report.DirectRemovedVoxels, expected.DirectRemovedVoxels);
    for (DestructibleVoxels* part : hut.All())
    {
        const VoxelGrid& grid = part->VoxelsContainer()->Data;
        const Vec3 place = part->GetTransform().Position();
        const IVec3 at(static_cast<int>(place.x), static_cast<int>(place.y), static_cast<int>(place.z));
        for (int i = 0; i < grid.NativeArray.Length(); i++)
        {
            // Cells are stored along x, then y, then z. In the left wall, which is 2 wide and 8
            // high, index 17 is the cell (1, 0, 1); moved by the wall's place (0, 2, 0) it is
            // compared with (1, 2, 1).
            const IVec3 cell(i % grid.SizeX, i / grid.SizeX % grid.SizeY, i / grid.SizeX / grid.SizeY);
            const IVec3 there = cell + at;
            ASSERT_EQ(grid.NativeArray[i], whole.VoxelsContainer()->Data(there.x, there.y, there.z));
        }
    }
}

/// Authors let parts overlap.
TEST(Structure, TakesCellsOfOnePartWhereAnotherProtectsItsOwn)
{
    // Both orders are tried, so that the result can't depend on which of the two was added first.
    for (const bool isProtectedFirst : {true, false})
    {
        SCOPED_TRACE(isProtectedFirst);
        StructureWorld world;
        VoxelAttachmentGraph& graph = world.MakeGraph();
        DestructibleVoxels& first = world.AddPart(graph, world.Block(8, 4, 8), {});
        DestructibleVoxels& second = world.AddPart(graph, world.Block(8, 4, 8), {});
        DestructibleVoxels &rock = isProtectedFirst ? first : second, &earth = isProtectedFirst ? second : first;
        rock.SetSupportConfiguration(VoxelSupportFaces::NegativeY, {});
        // The bottom layer is the rock's support and must not be destroyed, while the earth has
        // the same cells in the same place and no such protection.
        rock.SetDestroySupportVoxels(VoxelSupportDestructionFlags::None);
        // Otherwise cells could also go by falling, and the check below wouldn't show what the
        // blast did.
        earth.CollapseHangingParts = false;
        world.Link(graph);
        world.Run(5);
        (void)world.Finish(earth.DamageAsync({.Shape = DamageShape::Sphere({4, 0, 4}, 3, 2)}));
        EXPECT_NE(rock.VoxelsContainer()->Data(4, 0, 4), 0u);
        EXPECT_EQ(earth.VoxelsContainer()->Data(4, 0, 4), 0u);
    }
}

/// The roof goes while a blast waits that was meant for it and reaches the foundation, too.
TEST(Structure, DigsOnWhenThePartThatWasHitIsGone)
{
    for (const bool falls : {true, false})
    {
        SCOPED_TRACE(falls);
        Hut hut;
        (void)hut.Shoot(hut.Left, {1, 3, 6}, 20);
        (void)hut.Right.DamageAsync(hut.Hit({11, 3, 6}, falls ? 20 : 1));
        // It has to wait behind the shot at the right wall. By its turn the roof has either fallen
        // with that wall or been destroyed by the next line. The sphere reaches down to y -2, so
        // the foundation, from 0 to 2, must lose cells all the same.
        const Task<VoxelDamageReport> blast = hut.Top.DamageAsync({.Shape = DamageShape::Sphere({6, 4, 6}, 6, 2)});
        if (!falls) Destroy(hut.Top.Object());
        EXPECT_EQ(hut.Finish(blast).Status, Status::Completed);
        EXPECT_LT(hut.Base.VoxelsContainer()->VoxelsCount(), 12 * 2 * 12);
    }
}

TEST(Structure, TakesAllHitsOfAFrameInTwoBatches)
{
    Hut hut;
    std::vector<Task<VoxelDamageReport>> answers;
    for (DestructibleVoxels* part : hut.All())
        for (const float z : {2.f, 9.f})
            answers.push_back(part->DamageAsync(hut.Hit(part->GetTransform().ToWorldPoint({1, 1, z}), 1)));
    std::set<std::int64_t> ids;
    for (std::size_t i = 0; i < answers.size(); i++)
    {
        const VoxelDamageReport report = hut.Finish(answers[i]);
        EXPECT_EQ(report.Status, Status::Completed);
        // The first request starts a batch at once. The other seven come in while it is at work
        // and are taken together in the next.
        EXPECT_EQ(report.BatchId, i == 0 ? 1 : 2);
        ids.insert(report.RequestId);
    }
    EXPECT_EQ(ids.size(), answers.size());
}

/// Only the lost member is left out.
TEST(Structure, LosesMembersWithoutHarmToOthers)
{
    // One way to lose the right wall, and what the others should notice of it.
    struct Loss
    {
        const char* What;
        std::function<void(Hut&)> Lose;
        bool StillHolds; // the roof, alone
        Status Answer;
    };

    const Loss losses[] = {
        {"destroyed", [](Hut& hut) { Destroy(hut.Right.Object()); }, false, Status::Destroyed},
        {"switched off", [](Hut& hut) { hut.Right.Object().SetActive(false); }, true, Status::NotReady},
        {"with another model",
         [](Hut& hut) {
             hut.Right.VoxelsContainer()->SetAsset(hut.MakeModel(hut.Block(3, 8, 12)));
             Forget(hut.Right.VoxelsContainer()->Reload());
         },
         false, Status::Completed}};
    for (const auto& [what, lose, stillHolds, answer] : losses)
    {
        SCOPED_TRACE(what);
        Hut hut;
        const LogCapture log;
        // A reference that can be asked whether the wall still exists, which one of the cases
        // ends.
        const Ref<DestructibleVoxels> lost = hut.Right;
        lose(hut);
        hut.Run(5);
        if (lost) EXPECT_EQ(hut.Shoot(*lost, {11, 9, 1}, 1).Status, answer);
        EXPECT_EQ(hut.Shoot(hut.Base, {6, 1, 6}, 1).Status, Status::Completed);
        // With the left wall gone, the roof stays up only if the lost one still holds it. A wall
        // that is switched off does; one that is destroyed or has another model doesn't.
        EXPECT_EQ(hut.Shoot(hut.Left, {1, 3, 6}, 20).BatchCollapsedVoxels, stillHolds ? 0 : 288);
        // Only the wall with another model answers with Completed, so this expects the warning in
        // that case and in no other.
        EXPECT_EQ(log.Contains("Right no longer matches its baked attachment-node signature. Re-bake the graph."),
                  answer == Status::Completed);
    }
}

TEST(Structure, LetsItsMembersGoWhenItIsSwitchedOff)
{
    Hut hut;
    const Task<VoxelDamageReport> atWork = hut.Left.DamageAsync(hut.Hit({1, 9, 1}, 1));
    const Task<VoxelDamageReport> waiting = hut.Right.DamageAsync(hut.Hit({11, 9, 1}, 1));
    hut.Graph.Object().SetActive(false);
    // Read without running a frame: what still waits is cancelled at once, while the hit at work
    // may finish.
    EXPECT_EQ(waiting.Result().Status, Status::Cancelled);
    EXPECT_EQ(hut.Finish(atWork).Status, Status::Completed);
    hut.Run(1);
    EXPECT_FALSE(hut.Left.AttachmentGraph());
    EXPECT_EQ(hut.Shoot(hut.Right, {11, 3, 6}, 20).Status, Status::Completed); // each for itself
    EXPECT_EQ(hut.Standing(), "BLT");
    hut.Graph.Object().SetActive(true);
    EXPECT_TRUE(hut.Left.AttachmentGraph());
    // The right wall was shot while the graph was off. Back on, the graph must know of that loss,
    // or the roof would seem to have a second hold.
    EXPECT_EQ(hut.Shoot(hut.Left, {1, 3, 6}, 20).BatchCollapsedVoxels, 288);
}

// ---- Things on cells

TEST(VoxelsAttachment, ComesOffWithTheLastOfItsCells)
{
    struct Case
    {
        const char* What;
        std::vector<VoxelsAttachmentBinding> Bindings;
        int AtFirst, AfterOneHit;
    };

    DamageWorld world;
    DestructibleVoxels& wall = world.MakeBreakable(StructureWorld::Block(8, 8, 2));
    VoxelsContainer* const container = wall.VoxelsContainer();
    // A cell counts once however often it is named. The box starts at x -1 and is 3 wide, so only
    // x 0 and 1 lie in the wall, which makes 2 * 2 * 1 = 4 cells. The cell (7, 7, 0) is too far
    // away for both hits, so that lamp stays on.
    const Case cases[] = {
        {"nothing", {}, 0, 0},
        {"a cell named twice", {{container, {{1, 1, 0}, {1, 1, 0}}, {}}, {container, {{1, 1, 0}}, {}}}, 1, 0},
        {"a box that reaches out", {{container, {}, {{-1, 0, 0, 3, 2, 1}}}}, 4, 0},
        {"cells on both sides", {{container, {{1, 1, 0}, {7, 7, 0}}, {}}}, 2, 1},
        {"no object", {{nullptr, {{1, 1, 0}}, {}}}, 0, 0}};
    for (const auto& [what, bindings, atFirst, afterOneHit] : cases)
    {
        SCOPED_TRACE(what);
        auto& lamp = world.scene.Create("Lamp").Add<VoxelsAttachment>();
        lamp.Bindings = bindings;
        int fallen = 0;
        const Subscription listener = lamp.OnDetach.Subscribe([&] { fallen++; });
        EXPECT_EQ(lamp.TryRecover(), atFirst > 0);
        EXPECT_EQ(lamp.RemainingAnchors(), atFirst);
        // Without bindings there is nothing to come off from. With bindings that lead to no cell,
        // the lamp comes off right away.
        EXPECT_EQ(fallen, !bindings.empty() && atFirst == 0);
        (void)world.Finish(wall.DamageAsync(world.Hit({1, 1, 0}, 2)));
        EXPECT_EQ(lamp.RemainingAnchors(), afterOneHit);
        EXPECT_EQ(lamp.IsDetached(), !bindings.empty() && afterOneHit == 0);
        (void)world.Finish(wall.DamageAsync(world.Hit({1, 1, 0}, 4)));
        EXPECT_EQ(fallen, lamp.IsDetached()); // once
        // The wall has to be whole again before the lamp can find its cells, and before the next
        // case uses it.
        world.application.Finish(wall.RecoverAsync());
        EXPECT_EQ(lamp.TryRecover(), atFirst > 0);
        EXPECT_EQ(lamp.RemainingAnchors(), atFirst);
        Destroy(lamp.Object());
        world.Run(1);
    }
}

} // namespace
