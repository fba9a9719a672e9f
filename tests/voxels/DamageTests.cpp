/*
 * Plays damage through the calls of a breakable object and checks what comes of it. A test builds
 * a DamageWorld, asks for damage and gets a task at once; frames then run, mostly through Finish,
 * until the task holds a report. The report is compared with the cells, the shown mesh and what
 * the effects recorded. Holes appear in the cells before the mesh, and requests made while another
 * is at work wait for a later batch, so the order of calls and frames within a test matters.
 */
#include "engine/async/Combine.h"
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/scene/Transform.h"
#include "tests/voxels/DamageWorld.h"
#include "tests/voxels/Lamp.h"
#include "voxels/damage/DamageQueue.h"

#include <gtest/gtest.h>

using namespace Cindrel;
using namespace Engine;
using Status = VoxelDamageStatus;

namespace
{

TEST(Damage, MakesHolesThatAreSeenAndFeltTogether)
{
    DamageWorld world;
    DestructibleVoxels& house = world.MakeBreakable(TestGrids::House(20));
    VoxelsContainer& container = *house.VoxelsContainer();
    const Mesh* const whole = world.Shown(container);
    const auto effect = std::make_shared<TestEffect>();

    const Task<VoxelDamageReport> answer = house.DamageAsync(world.Hit({0.5f, 1.5f, 0.5f}, 3, effect));
    // The cells are gone as soon as the call returns, while the mesh stays the old one until the
    // work is done.
    EXPECT_EQ(container.Data(0, 1, 0), 0u);
    EXPECT_EQ(world.Shown(container), whole);
    const VoxelDamageReport report = world.Finish(answer);
    EXPECT_EQ(report, (VoxelDamageReport{Status::Completed, 1, 1, report.DirectRemovedVoxels, 0, 1}));
    EXPECT_TRUE(world.ShowsItsCellsSoon(house));
    ASSERT_EQ(effect->All.size(), 1u);
    EXPECT_EQ(effect->All[0]->Steps, "vmp");
    EXPECT_EQ(static_cast<int>(effect->All[0]->Voxels.size()), report.DirectRemovedVoxels);
}

TEST(Damage, IsTheSameHoweverTheObjectIsTurned)
{
    DamageWorld world;
    VoxelGrid block(20, 20, 20);
    std::ranges::fill(block.NativeArray.Span(), TestGrids::Tone(0));
    // The base-4 digits of turn are the quarter turns for the three angles, so 64 rounds cover
    // every combination: turn 27 gives 3, 2 and 1.
    for (int turn = 0; turn < 64; turn++)
    {
        DestructibleVoxels& object = world.MakeBreakable(block);
        const float cell = turn % 2 ? 1 : 0.2f;
        object.GetTransform().SetLocalScale(Vec3(cell));
        object.GetTransform().SetRotation(FromEuler(90 * Vec3(IVec3(turn % 4, turn / 4 % 4, turn / 16))));
        // The shape is given in world units, so place, radius and depth are scaled along with the
        // cells.
        const auto take = [&](Vec3 place, float depth) {
            const DamageShape shape =
                DamageShape::Sphere(object.GetTransform().ToWorldPoint(place), 4 * cell, depth * cell);
            return world.Finish(object.DamageAsync({.Shape = shape})).DirectRemovedVoxels;
        };
        // The centre of a cell is hit and the depth equals the radius, so this counts the
        // whole-number offsets with a squared length up to 16. The three holes lie in different
        // layers, so one doesn't change the count of the next.
        EXPECT_EQ(take({10.5f, 10.5f, 10.5f}, 4), 257) << turn;
        EXPECT_EQ(take({10.5f, 20, 10.5f}, 1), 37) << turn;
        EXPECT_EQ(take({10.5f, 0, 10.5f}, 0.5f), 1) << turn; // as deep as the middle of a cell
    }
}

TEST(Damage, LetsFallWhatHangsInTheAir)
{
    DamageWorld world;
    DestructibleVoxels& gallows = world.MakeBreakable(world.Gallows());
    const auto effect = std::make_shared<TestEffect>();
    gallows.CollapseHangingParts = true;
    gallows.HangingPartsEffect = effect;
    const VoxelDamageReport report = world.Finish(gallows.DamageAsync(world.Hit({1.5f, 5.5f, 1.5f}, 1)));
    EXPECT_EQ(report.DirectRemovedVoxels, 3);
    // Voxels that fall are counted apart from those the hit removes, and go to the object's own
    // effect, as the hit brings none.
    EXPECT_EQ(report.BatchCollapsedVoxels, 13);
    ASSERT_EQ(effect->All.size(), 1u);
    EXPECT_EQ(effect->All[0]->Voxels.size(), 13u);
    EXPECT_EQ(effect->All[0]->Context.Reason, VoxelRemovalReason::DetachedIsland);
    // A fall isn't a blow of its own: its strength is 0, and its pivot is where the hit landed.
    EXPECT_EQ(effect->All[0]->Context.Impact.Strength, 0);
    EXPECT_EQ(effect->All[0]->Context.DetachPivotWorld, Vec3(1.5f, 5.5f, 1.5f));
    EXPECT_TRUE(world.ShowsItsCellsSoon(gallows));
}

// Runs Before, asks for damage, and runs After before any further frame, so After can still catch
// a request that waits.
TEST(Damage, IsAnsweredInEverySituation)
{
    struct Situation
    {
        const char* Name;
        std::function<void(DamageWorld&, DestructibleVoxels&, CancellationSource&)> Before, After;
        Vec3 At;
        Status Expected;
        // This is 0 where the request never got a batch, and 2 where a hit before it took the
        // first.
        std::int64_t Batch;
    };

    constexpr Vec3 wall(0.5f, 1.5f, 0.5f), sky(30);
    const auto nothing = [](auto&...) {};
    const auto cancel = [](DamageWorld&, DestructibleVoxels&, CancellationSource& token) { token.Cancel(); };
    const auto hide = [](DamageWorld&, DestructibleVoxels& object, auto&) { object.Object().SetActive(false); };
    const auto busy = [](DamageWorld& world, DestructibleVoxels& object, auto&) {
        (void)object.DamageAsync(world.Hit({5, 1, 5}, 1));
    };
    const auto recover = [](DamageWorld&, DestructibleVoxels& object, auto&) { object.Recover(); };
    // The recovery has to wait for the hit at work, so it is still pending when the next request
    // comes.
    const auto recoverAtWork = [=](DamageWorld& world, DestructibleVoxels& object, auto& token) {
        busy(world, object, token);
        object.Recover();
    };
    const auto full = [](DamageWorld& world, DestructibleVoxels& object, auto&) {
        // One more than the capacity is accepted, as the first goes to work without waiting.
        for (int i = 0; i <= DamageQueue::Capacity; i++)
            EXPECT_FALSE(object.DamageAsync(world.Hit({5, 1, 5}, 1)).IsDone());
    };
    const std::vector<Situation> situations{
        {"a hit", nothing, nothing, wall, Status::Completed, 1},
        {"a miss", nothing, nothing, sky, Status::NoVoxelsRemoved, 1},
        {"nowhere", nothing, nothing, Vec3(NAN), Status::NoVoxelsRemoved, 1},
        {"cancelled before", cancel, nothing, wall, Status::Cancelled, 0},
        {"cancelled while it waits", busy, cancel, wall, Status::Cancelled, 2},
        {"inactive", hide, nothing, wall, Status::NotReady, 0},
        {"inactive while it waits", busy, hide, wall, Status::NotReady, 2},
        {"recovering", recoverAtWork, nothing, wall, Status::NotReady, 0},
        {"recovered while it waits", busy, recover, wall, Status::Cancelled, 0},
        {"one too many", full, nothing, wall, Status::QueueFull, 0},
    };
    for (const Situation& situation : situations)
    {
        SCOPED_TRACE(situation.Name);
        DamageWorld world;
        DestructibleVoxels& house = world.MakeBreakable(TestGrids::House(10));
        CancellationSource token;
        situation.Before(world, house, token);
        const Task<VoxelDamageReport> answer = house.DamageAsync(world.Hit(situation.At, 1), token.GetToken());
        situation.After(world, house, token);
        const VoxelDamageReport report = world.Finish(answer);
        EXPECT_EQ(report.Status, situation.Expected);
        EXPECT_EQ(report.BatchId, situation.Batch);
        // Removals and the status have to agree both ways: voxels are gone exactly when the hit is
        // completed.
        EXPECT_EQ(report.DirectRemovedVoxels > 0, report.Status == Status::Completed);
        world.Run(5);
    }
}

TEST(Damage, EndsWithItsObject)
{
    DamageWorld world;
    DestructibleVoxels& house = world.MakeBreakable(TestGrids::House(10));
    const auto effect = std::make_shared<TestEffect>();
    // This task never ends, so the first hit stays at work on its effect until the object is
    // destroyed.
    CompletionSource<bool> never;
    effect->Make = [&](auto made) {
        return TestEffect::Operation(never.GetTask(), VoxelDestructionEffectResult(),
                                     std::make_shared<TestEffect::Publication>(made), {});
    };
    const Task<VoxelDamageReport> atWork = house.DamageAsync(world.Hit({0, 1, 0}, 1, effect));
    world.Run(5);
    const Task<VoxelDamageReport> waiting = house.DamageAsync(world.Hit({0, 1, 9}, 1, effect));
    Destroy(house); // the voxels stay, with one hole
    const Ref<VoxelsContainer> container = house.VoxelsContainer();
    EXPECT_EQ(world.Finish(atWork).Status, Status::Destroyed);
    // The waiting request needs no frames of its own: it is answered by the time the first one is.
    EXPECT_EQ(waiting.Result(), (VoxelDamageReport{Status::Destroyed, 2, 0}));
    EXPECT_EQ(effect->All.at(0)->Steps, "c");
    // The object is gone, but its container still has to show the hole of the first hit.
    world.Run(15);
    EXPECT_TRUE(world.ShowsItsCells(*container));
}

TEST(Damage, LeavesASharedGridAloneWhenItMisses)
{
    DamageWorld world;
    DestructibleVoxels& house = world.MakeBreakable(TestGrids::House(20));
    // There is no voxel within reach of the middle of the house, so the hit is answered at once
    // and makes no copy of the shared grid.
    EXPECT_TRUE(house.DamageAsync(world.Hit({10, 10, 10}, 2)).IsDone());
    EXPECT_TRUE(house.VoxelsContainer()->IsDataShared());
    house.CollapseHangingParts = true;
    // After a miss, all that hits in the same frame goes together.
    const Task<VoxelDamageReport> first = house.DamageAsync(world.Hit({0, 1, 0}, 1));
    const Task<VoxelDamageReport> second = house.DamageAsync(world.Hit({0, 1, 9}, 1));
    EXPECT_EQ(world.Finish(second).BatchId, 2);
    EXPECT_EQ(first.Result().BatchId, 2);
}

TEST(Damage, TakesManyHitsOfOneFrameInTwoBatches)
{
    DamageWorld world;
    DestructibleVoxels& house = world.MakeBreakable(TestGrids::House(20));
    house.CollapseHangingParts = true;
    std::vector<Task<VoxelDamageReport>> answers;
    // Spreads the hits over the side x = 0. The first goes to work at once as batch 1; the other
    // 59 wait and go together as batch 2, which needs a queue that holds them all.
    for (int i = 0; i < 60; i++)
        answers.push_back(house.DamageAsync(world.Hit({0, static_cast<float>(i % 20), static_cast<float>(i / 3)}, 1)));
    const std::vector<VoxelDamageReport> reports = world.application.Finish(WhenAll(answers));
    for (std::size_t i = 0; i < reports.size(); i++)
        EXPECT_EQ(reports[i].BatchId, i == 0 ? 1 : 2);
    EXPECT_TRUE(world.ShowsItsCellsSoon(house));
}

TEST(Damage, DoesNoHarmToOthersWhenAnEffectFails)
{
    // An effect can fail by throwing when it is made, by a task that ends with false, or by a
    // result that carries the failure.
    const std::pair<const char*, std::function<TestEffect::Operation(std::shared_ptr<TestEffect::Made>)>> faults[] = {
        {"can't be prepared", [](auto) -> TestEffect::Operation { throw InvalidOperationError("No effect."); }},
        {"isn't ready",
         [](auto made) {
             return TestEffect::Operation(false, VoxelDestructionEffectResult(),
                                          std::make_shared<TestEffect::Publication>(made), {});
         }},
        {"says so itself", [](auto) { return TestEffect::Operation::Completed({2, 1, true}); }},
    };
    for (const auto& [name, fault] : faults)
    {
        SCOPED_TRACE(name);
        DamageWorld world;
        DestructibleVoxels& house = world.MakeBreakable(TestGrids::House(12));
        const auto good = std::make_shared<TestEffect>(), bad = std::make_shared<TestEffect>();
        bad->Make = fault;
        house.CollapseHangingParts = true; // so that both go together
        const LogCapture capture;
        (void)house.DamageAsync(world.Hit({0, 1, 0}, 1));
        // The hit before this one is at work, so this one and the next wait and share a batch. The
        // bad effect is thus tried next to the good one.
        const Task<VoxelDamageReport> failed = house.DamageAsync(world.Hit({0, 1, 9}, 1, bad));
        const VoxelDamageReport fine = world.Finish(house.DamageAsync(world.Hit({0, 8, 0}, 1, good)));
        // A failed effect doesn't undo the hit: it stays completed, and only the flag tells.
        EXPECT_EQ(failed.Result().Status, Status::Completed);
        EXPECT_TRUE(failed.Result().EffectFailed);
        EXPECT_EQ(fine.SpawnedEffectObjects, 1);
        EXPECT_FALSE(fine.EffectFailed);
        EXPECT_TRUE(world.ShowsItsCellsSoon(house));
    }
}

TEST(Damage, ShowsItsHolesEvenWhenItFails)
{
    DamageWorld world;
    DestructibleVoxels& house = world.MakeBreakable(TestGrids::House(12));
    const auto effect = std::make_shared<TestEffect>();
    const Task<VoxelDamageReport> answer = house.DamageAsync(world.Hit({0, 1, 0}, 2, effect));
    house.VoxelsContainer()->StageMeshClear().Cancel(); // takes the place of the mesh that was staged
    EXPECT_EQ(world.Finish(answer).Status, Status::Failed);
    EXPECT_EQ(effect->All.at(0)->Steps, "c");
    // The holes are in the cells already, so the request fails but the mesh still has to catch up
    // with them.
    EXPECT_TRUE(world.ShowsItsCells(*house.VoxelsContainer()));
}

TEST(Damage, HasNoEffectWhenItsObjectGetsOtherCellsMeanwhile)
{
    DamageWorld world;
    DestructibleVoxels& house = world.MakeBreakable(TestGrids::House(12));
    house.CollapseHangingParts = true;
    const LogCapture capture;
    const Task<VoxelDamageReport> answer = house.DamageAsync(world.Hit({0, 1, 0}, 2));
    // Swaps the grid between the request and the end of the support check, whose findings belong
    // to the old cells.
    house.VoxelsContainer()->Data = TestGrids::House(12);
    const VoxelDamageReport report = world.Finish(answer);
    EXPECT_EQ(report.Status, Status::Failed);
    EXPECT_TRUE(report.EffectFailed);
    EXPECT_TRUE(capture.Contains("got another grid while its support was being examined."));
}

TEST(Damage, IsUndoneByARecovery)
{
    DamageWorld world;
    DestructibleVoxels& house = world.MakeBreakable(TestGrids::House(12));
    const int cells = house.VoxelsContainer()->VoxelsCount();
    const Task<VoxelDamageReport> atWork = house.DamageAsync(world.Hit({0, 1, 0}, 2));
    // The recovery lets the hit at work finish first, so that one is still completed. It then
    // brings back the shared grid, and with it the count of cells from before.
    const Task<> recovered = house.RecoverAsync();
    EXPECT_TRUE(house.RecoverAsync().IsDone()); // there is one already
    world.application.Finish(recovered);
    EXPECT_EQ(atWork.Result().Status, Status::Completed);
    EXPECT_EQ(house.VoxelsContainer()->VoxelsCount(), cells);
    EXPECT_TRUE(house.VoxelsContainer()->IsDataShared());
    EXPECT_TRUE(world.ShowsItsCellsSoon(house));
}

TEST(Damage, TellsWhatHangsOnItsCellsOnceAllIsSeen)
{
    for (const int anchors : {1, 12}) // few are looked through, many looked up
    {
        DamageWorld world;
        DestructibleVoxels& gallows = world.MakeBreakable(world.Gallows());
        gallows.CollapseHangingParts = true;
        const auto lamp = std::make_shared<Lamp>();
        VoxelObserverCallbackQueue queue;
        // This anchor sits where the hit lands, and the one at {8, 10, 1} falls with its part;
        // those at y = 0 stay. That makes two lost.
        gallows.VoxelsContainer()->Anchors().Register(*lamp, {1, 5, 1}, queue);
        for (int x = 0; x < anchors; x++)
            gallows.VoxelsContainer()->Anchors().Register(*lamp, {x, 0, 0}, queue);
        gallows.VoxelsContainer()->Anchors().Register(*lamp, {8, 10, 1}, queue); // falls
        const Task<VoxelDamageReport> answer = gallows.DamageAsync(world.Hit({1.5f, 5.5f, 1.5f}, 1));
        world.Run(1);
        // The observer hears of it in the frame that answers the request, not before.
        EXPECT_EQ(lamp->Calls, answer.IsDone());
        (void)world.Finish(answer);
        EXPECT_EQ(lamp->Lost, 2);
        // Both losses come in a single call.
        EXPECT_EQ(lamp->Calls, 1);
    }
}

// ---- Support

TEST(DamageSupport, DecidesWhatStands)
{
    struct Settings
    {
        VoxelSupportDestructionFlags Destroys;
        float Threshold;
        int Direct, Collapsed;
    };

    // The foot is shot away where the pillar stands; the plate below holds everything.
    using enum VoxelSupportDestructionFlags;
    // Sparing the supports leaves 1 voxel for the hit instead of 6. The threshold of 80 brings
    // down 49 voxels instead of 18 only in the row with All; with None or OnDamage alone it
    // changes nothing.
    for (const auto& [destroys, threshold, direct, collapsed] :
         {Settings{All, 0, 6, 18}, Settings{All, 80, 6, 49}, Settings{None, 0, 1, 18}, Settings{None, 80, 1, 18},
          Settings{OnDamage, 80, 6, 18}, Settings{OnCollapse, 0, 1, 18}})
    {
        SCOPED_TRACE(static_cast<int>(destroys) + threshold);
        DamageWorld world;
        DestructibleVoxels& gallows = world.MakeBreakable(world.Gallows());
        gallows.CollapseHangingParts = true;
        gallows.SetDestroySupportVoxels(destroys);
        gallows.SetRemainingVoxelsCollapseThresholdPercent(threshold);
        const VoxelDamageReport report = world.Finish(gallows.DamageAsync(world.Hit({1.5f, 0.5f, 1.5f}, 1)));
        EXPECT_EQ(report.DirectRemovedVoxels, direct);
        EXPECT_EQ(report.BatchCollapsedVoxels, collapsed);
    }
}

TEST(DamageSupport, CanOnlyChangeBeforeTheFirstDamageOrAfterARecovery)
{
    DamageWorld world;
    DestructibleVoxels& house = world.MakeBreakable(TestGrids::House(12));
    house.CollapseHangingParts = true;
    EXPECT_THROW(house.SetDestroySupportVoxels(VoxelSupportDestructionFlags(4)), ArgumentOutOfRangeError);
    EXPECT_THROW(house.SetSupportConfiguration(VoxelSupportFaces(64), {}), ArgumentOutOfRangeError);
    EXPECT_THROW(house.SetSupportConfiguration(VoxelSupportFaces::All, {VoxelSupportBox()}), ArgumentError);
    EXPECT_EQ(house.SupportFaces(), VoxelSupportFaces::NegativeY);

    const Task<VoxelDamageReport> answer = house.DamageAsync(world.Hit({0, 1, 0}, 1));
    EXPECT_THROW(house.SetSupportConfiguration(VoxelSupportFaces::All, {}), InvalidOperationError);
    house.SetDestroySupportVoxels(VoxelSupportDestructionFlags::All); // is no change
    (void)world.Finish(answer);
    world.Run(1);
    // The end of the work doesn't unlock the settings; the recovery below does.
    EXPECT_THROW(house.SetSupportConfiguration(VoxelSupportFaces::All, {}), InvalidOperationError);
    world.application.Finish(house.RecoverAsync());
    house.SetSupportConfiguration(VoxelSupportFaces::All, {});
    EXPECT_EQ(house.SupportFaces(), VoxelSupportFaces::All);
}

TEST(DamageSupport, GoesWithAPieceThatIsCutOut)
{
    DamageWorld world;
    DestructibleVoxels& source = world.MakeBreakable(TestGrids::House(4));
    source.SetSupportConfiguration(VoxelSupportFaces::PositiveX, {{{12, 0, 0}, {10, 2, 2}}, {{30, 0, 0}, {1, 1, 1}}});
    source.SetDestroySupportVoxels(VoxelSupportDestructionFlags::None);
    source.SetRemainingVoxelsCollapseThresholdPercent(150);
    DestructibleVoxels& piece = world.MakeBreakable(TestGrids::House(4));
    piece.CopyRuntimeConfigurationFrom(source, {10, 0, 0}, IVec3(8));
    EXPECT_EQ(piece.SupportFaces(), VoxelSupportFaces::PositiveX);
    // The box is moved by the corner of the cut and clipped to its size: 12 to 22 becomes 2 to 12
    // and ends at 8, so 6 are left. The second box would start at 20, outside the piece, and is
    // dropped.
    EXPECT_EQ(piece.SupportBoxes(), (std::vector<VoxelSupportBox>{{{2, 0, 0}, {6, 2, 2}}}));
    // This setting isn't taken over from the source, which has None.
    EXPECT_EQ(piece.DestroySupportVoxels(), VoxelSupportDestructionFlags::All);
    EXPECT_EQ(piece.RemainingVoxelsCollapseThresholdPercent(), 100);
    piece.CopyRuntimeConfigurationFrom(source, {10, 0, 0});
    // Without a size nothing is clipped, so the box keeps its length of 10.
    EXPECT_EQ(piece.SupportBoxes().front(), VoxelSupportBox({2, 0, 0}, {10, 2, 2}));
}

} // namespace
