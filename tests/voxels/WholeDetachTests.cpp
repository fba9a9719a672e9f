#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/physics/BoxCollider.h"
#include "tests/voxels/DamageWorld.h"
#include "voxels/DamageQueue.h"
#include "voxels/LocalDamage.h"
#include "voxels/VoxelRuntimeStateTransfer.h"
#include "voxels/WholeDetach.h"

#include <gtest/gtest.h>

using namespace Cindrel;
using namespace Engine;

namespace
{

/// Two objects of which the second stands on the first: whatever hits that one, the second falls as it is.
class TwoObjects : public Living, public IDamageGroup
{
public:
    TwoObjects(DestructibleVoxels& foot, DestructibleVoxels& top) : foot(foot), top(top) {}

    bool CollapsesHangingParts() const override { return true; }

    bool HasSupportDestructionRestrictions() const override { return false; }

    std::vector<VoxelsContainer*> FindReached(DestructibleVoxels& target, const VoxelDamageRequest&) override
    {
        return {target.VoxelsContainer()};
    }

    void MakeWritable() override { foot->VoxelsContainer()->EnsureExclusiveData(); }

    Task<> CaptureSupport() override { return {}; }

    std::span<const OwnerMutation> Damage(DestructibleVoxels&, const VoxelDamageRequest& request) override
    {
        const int start = foot->RemovedVoxels().Length();
        LocalDamage(*foot->VoxelsContainer(), request).Execute(foot->RemovedVoxels(), {});
        mutation = {foot, {foot->RemovedVoxels(), start, foot->RemovedVoxels().Length() - start}};
        ReportRemovedVoxels(*foot->VoxelsContainer(), mutation.Removed.Cells(), *foot->Queue().ObserverCallbacks());
        changed = {{foot, nullptr}};
        return {&mutation, 1};
    }

    void ForgetCapture() override {}

    Task<std::span<const FallenPiece>> Collapse() override
    {
        const auto whole = std::make_shared<WholeDetach>(*top);
        changed.push_back({top, whole});
        fallen = {top, {}, top->HangingPartsEffect, Vec3(1, 2, 3), whole};
        return std::span<const FallenPiece>(&fallen, 1);
    }

    std::span<const ChangedObject> Changed() const override { return changed; }

    void ValidateDetach(const ChangedObject& object) override
    {
        if (RefusesDetach) throw InvalidOperationError("The top holds.");
        object.Whole->Validate();
    }

    void CommitDetach(const ChangedObject& object) override { object.Whole->Commit(); }

    void ForgetRemovedVoxels() override { foot->ForgetRemovedVoxels(); }

    Token Lifetime() const override { return {}; }

    bool RefusesDetach = false;

private:
    Ref<DestructibleVoxels> foot, top;
    OwnerMutation mutation;
    FallenPiece fallen;
    std::vector<ChangedObject> changed;
};

/// Takes an object that falls whole over into a new one.
struct TakeOver : VoxelDestructionEffectDefinition
{
    explicit TakeOver(DamageWorld& world) : World(world) {}

    struct Publication : VoxelDestructionEffectPublication
    {
        void Publish() override
        {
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

        VoxelDestructionEffectOperation Prepare(const VoxelDestructionEffectContext&, RemovedVoxelBuffer) override
        {
            throw InvalidOperationError("Only whole objects can be taken over.");
        }

        VoxelDestructionEffectOperation PrepareTransferred(const VoxelDestructionEffectContext&,
                                                           const RemovedVoxelSummary& summary,
                                                           std::shared_ptr<VoxelRuntimeStateTransfer> transfer) override
        {
            Effect.Summary = summary;
            const auto publication = std::make_shared<Publication>();
            publication->Transfer = transfer;
            publication->Debris = Effect.Debris = Effect.World.MakeAsleep();
            return {IsPrepared(Effect.Debris->InitializeRuntimeStateTransferAsync(transfer)),
                    VoxelDestructionEffectResult{1, 0, false}, publication, VoxelDestructionEffectRequirements::None};
        }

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

    DamageWorld& World;
    RemovedVoxelSummary Summary;
    Ref<VoxelsContainer> Debris;
};

struct Tower : DamageWorld
{
    Tower()
    {
        const auto queue = std::make_shared<DamageQueue>([this](auto&) { return Group; });
        Foot.JoinStructure({}, queue);
        Top.JoinStructure({}, queue);
        Top.HangingPartsEffect = Effect;
        Top.Object().Add<BoxCollider>();
        Top.Object().Add<BoxCollider>().SetEnabled(false);
    }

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

    DestructibleVoxels& Foot = MakeBreakable(TestGrids::House(10));
    DestructibleVoxels& Top = MakeBreakable(TestGrids::House(8));
    const std::shared_ptr<TwoObjects> Group = std::make_shared<TwoObjects>(Foot, Top);
    const std::shared_ptr<TakeOver> Effect = std::make_shared<TakeOver>(*this);
};

TEST(WholeDetach, HandsAnObjectOverAsItIs)
{
    Tower tower;
    VoxelsContainer& top = *tower.Top.VoxelsContainer();
    const int cells = top.VoxelsCount();
    const Mesh* const mesh = tower.Shown(top);
    EXPECT_EQ(tower.Colliders(), "++-");

    const VoxelDamageReport report = tower.Finish(tower.Foot.DamageAsync(tower.Hit({1, 1, 1}, 2)));
    EXPECT_EQ(report.Status, VoxelDamageStatus::Completed);
    EXPECT_EQ(report.BatchCollapsedVoxels, cells);
    EXPECT_EQ(report.SpawnedEffectObjects, 1);
    EXPECT_EQ(tower.Effect->Summary.Count, cells);
    EXPECT_EQ(tower.Effect->Summary.BoundsSize, IVec3(8));
    EXPECT_EQ(tower.Colliders(), "---");
    EXPECT_FALSE(top.Data.IsCreated());
    EXPECT_EQ(tower.Shown(top), nullptr);
    EXPECT_EQ(tower.Effect->Debris->VoxelsCount(), cells);
    EXPECT_EQ(tower.Shown(*tower.Effect->Debris), mesh);
    EXPECT_EQ(tower.Finish(tower.Top.DamageAsync(tower.Hit({1, 1, 1}, 2))).Status, VoxelDamageStatus::NotReady);

    tower.application.Finish(tower.Top.RecoverAsync());
    EXPECT_FALSE(tower.Top.IsWholeContainerDetached());
    EXPECT_EQ(tower.Colliders(), "++-");
    EXPECT_EQ(top.VoxelsCount(), cells);
}

TEST(WholeDetach, LeavesEverythingWhenItIsRefused)
{
    Tower tower;
    tower.Group->RefusesDetach = true;
    const LogCapture capture;
    const VoxelDamageReport report = tower.Finish(tower.Foot.DamageAsync(tower.Hit({1, 1, 1}, 2)));
    EXPECT_EQ(report.Status, VoxelDamageStatus::Failed);
    EXPECT_TRUE(capture.Contains("The top holds."));
    EXPECT_FALSE(tower.Top.IsWholeContainerDetached());
    EXPECT_EQ(tower.Colliders(), "++-");
    EXPECT_TRUE(tower.ShowsItsCellsSoon(tower.Top));
    EXPECT_TRUE(tower.ShowsItsCellsSoon(tower.Foot)); // the hole is there all the same
}

} // namespace
