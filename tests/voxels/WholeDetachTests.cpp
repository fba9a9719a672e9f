/*
 * Checks how an object that loses its support is handed over whole to a new container, and how it
 * stays as it was when that is refused. Tower sets one part on another and shoots the lower one
 * away. The upper one's effect, TakeOver, prepares a sleeping container with the transferred
 * state; its publication then either commits the transfer and wakes the debris, or disposes of the
 * transfer.
 */
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/physics/BoxCollider.h"
#include "tests/voxels/StructureWorld.h"
#include "voxels/VoxelRuntimeStateTransfer.h"

#include <gtest/gtest.h>

using namespace Cindrel;
using namespace Engine;

namespace
{

/// Takes an object that falls whole over into a new one.
struct TakeOver : VoxelDestructionEffectDefinition
{
    explicit TakeOver(VoxelWorld& world) : World(world) {}

    struct Publication : VoxelDestructionEffectPublication
    {
        void Publish() override
        {
            // The target has to own the state before the debris wakes up, or it would start
            // without cells.
            Transfer->CommitTarget();
            Transfer->Target();
            Debris->Object().SetActive(true);
        }

        void Cancel() override { Transfer->Dispose(); }

        std::shared_ptr<VoxelRuntimeStateTransfer> Transfer;
        Ref<VoxelsContainer> Debris;
    };

    struct Processor : IVoxelDestructionEffectProcessor, IWholeContainerStateTransferEffectProcessor
    {
        explicit Processor(TakeOver& effect) : Effect(effect) {}

        // This effect has no way to deal with loose voxels, so a test fails if the object isn't
        // transferred as a whole.
        VoxelDestructionEffectOperation Prepare(const VoxelDestructionEffectContext&, RemovedVoxelBuffer) override
        {
            throw InvalidOperationError("Only whole objects can be taken over.");
        }

        VoxelDestructionEffectOperation PrepareTransferred(const VoxelDestructionEffectContext&,
                                                           const RemovedVoxelSummary& summary,
                                                           std::shared_ptr<VoxelRuntimeStateTransfer> transfer) override
        {
            // Kept in the effect, as the processor may be gone when the test looks at it.
            Effect.Summary = summary;
            const auto publication = std::make_shared<Publication>();
            publication->Transfer = transfer;
            publication->Debris = Effect.Debris = Effect.World.MakeAsleep();
            return {IsPrepared(Effect.Debris->InitializeRuntimeStateTransferAsync(transfer)),
                    VoxelDestructionEffectResult{1, 0, false}, publication, VoxelDestructionEffectRequirements::None};
        }

        // The operation wants a Task<bool>. The task is taken by value so that it lives on in the
        // coroutine, and an exception from it passes through to whoever awaits the result.
        static Task<bool> IsPrepared(Task<> prepared)
        {
            co_await std::move(prepared);
            co_return true;
        }

        TakeOver& Effect;
    };

    bool SupportsWholeContainerStateTransfer() const override { return true; }

    std::unique_ptr<IVoxelDestructionEffectProcessor> CreateProcessor() override
    {
        return std::make_unique<Processor>(*this);
    }

    VoxelWorld& World;
    RemovedVoxelSummary Summary;
    Ref<VoxelsContainer> Debris;
};

/// One object that stands on another.
struct Tower : StructureWorld
{
    Tower()
    {
        // The foot is held at its lower side, and the top through its link to the foot.
        Foot.SetSupportConfiguration(VoxelSupportFaces::NegativeY, {});
        Top.HangingPartsEffect = Effect;
        Top.Object().Add<BoxCollider>();
        // One collider on and one off, so that recovery has to bring back the state of each and
        // not just enable them all.
        Top.Object().Add<BoxCollider>().SetEnabled(false);
        Link(Graph);
        Run(10);
    }

    Report ShootFootAway() { return Finish(Foot.DamageAsync(Hit({5, 5, 5}, 20))); }

    /// Of the top's own colliders, in their order.
    std::string Colliders() const
    {
        std::vector<Collider*> found;
        Top.Object().GetAll<Collider>(found);
        std::string states;
        for (const Collider* collider : found)
            states += collider->IsEnabled() ? '+' : '-';
        return states;
    }

    // These are set up in order before the constructor's body runs: both parts need the graph. The
    // top starts at y 10, right above a foot of 10 cells.
    VoxelAttachmentGraph& Graph = MakeGraph();
    DestructibleVoxels& Foot = AddPart(Graph, TestGrids::House(10), {0, 0, 0});
    DestructibleVoxels& Top = AddPart(Graph, TestGrids::House(8), {0, 10, 0});
    const std::shared_ptr<TakeOver> Effect = std::make_shared<TakeOver>(*this);
};

TEST(WholeDetach, HandsAnObjectOverAsItIs)
{
    Tower tower;
    VoxelsContainer& top = *tower.Top.VoxelsContainer();
    const int cells = top.VoxelsCount();
    const Mesh* const mesh = tower.Shown(top);
    EXPECT_EQ(tower.Colliders(), "+-+");

    const VoxelDamageReport report = tower.ShootFootAway();
    EXPECT_EQ(report.Status, VoxelDamageStatus::Completed);
    EXPECT_EQ(report.BatchCollapsedVoxels, cells);
    EXPECT_EQ(report.SpawnedEffectObjects, 1);
    EXPECT_EQ(tower.Effect->Summary.Count, cells);
    EXPECT_EQ(tower.Effect->Summary.BoundsSize, IVec3(8));
    EXPECT_EQ(tower.Colliders(), "---");
    EXPECT_FALSE(top.Data.IsCreated());
    EXPECT_EQ(tower.Shown(top), nullptr);
    EXPECT_EQ(tower.Effect->Debris->VoxelsCount(), cells);
    // The same pointer shows that the mesh was moved over, and not built again.
    EXPECT_EQ(tower.Shown(*tower.Effect->Debris), mesh);
    // With its cells gone, the top can't take damage until it has recovered.
    EXPECT_EQ(tower.Finish(tower.Top.DamageAsync(tower.Hit({1, 11, 1}, 2))).Status, VoxelDamageStatus::NotReady);

    tower.application.Finish(tower.Top.RecoverAsync());
    EXPECT_FALSE(tower.Top.IsWholeContainerDetached());
    EXPECT_EQ(tower.Colliders(), "+-+");
    EXPECT_EQ(top.VoxelsCount(), cells);
}

/// What can't fall now falls with the next batch.
TEST(WholeDetach, LeavesEverythingWhenItIsRefused)
{
    Tower tower;
    const LogCapture capture;
    const auto other = tower.Top.VoxelsContainer()->CreateRuntimeStateTransfer(false); // somebody else wants the cells
    EXPECT_EQ(tower.ShootFootAway().Status, VoxelDamageStatus::Failed);
    EXPECT_TRUE(capture.Contains("The whole detach does not match the pending runtime-state transfer."));
    EXPECT_FALSE(tower.Top.IsWholeContainerDetached());
    // The failed attempt must leave the colliders as they were, since the top still stands there.
    EXPECT_EQ(tower.Colliders(), "+-+");
    EXPECT_TRUE(tower.ShowsItsCellsSoon(tower.Top));
    EXPECT_TRUE(tower.ShowsItsCellsSoon(tower.Foot)); // the hole is there all the same

    // Disposing of the other transfer frees the cells, and a small hit is enough to start a new
    // batch.
    other->Dispose();
    EXPECT_GT(tower.Finish(tower.Top.DamageAsync(tower.Hit({1, 11, 1}, 1))).BatchCollapsedVoxels, 0);
    EXPECT_TRUE(tower.Top.IsWholeContainerDetached());
}

} // namespace
