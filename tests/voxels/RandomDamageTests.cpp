#include "engine/async/Combine.h"
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/jobs/NativeMemory.h"
#include "tests/voxels/DebrisWorld.h"
#include "voxels/attachments/Structure.h"
#include "voxels/damage/DamageQueue.h"
#include "voxels/mesh/VoxelQuad.h"

#include <cstdlib>
#include <gtest/gtest.h>
#include <thread>

using namespace Cindrel;
using namespace Engine;

namespace
{

/// A few objects under fire, while everything else happens to them that can: in any frame, and inside every callback.
class Battlefield
{
public:
    explicit Battlefield(unsigned seed) : random(seed)
    {
        effect->Make = [this](std::shared_ptr<TestEffect::Made> made) { return MakeEffect(std::move(made)); };
    }

    void Run(int frames)
    {
        for (int frame = 0; frame < frames; frame++)
        {
            for (unsigned i = Choose(4); i > 0; i--)
                DoSomething();
            AnswerEffect();
            world.Run(1);
        }
    }

    /// Whatever has happened: everybody was answered once, and all objects are as they look.
    void ExpectOrder()
    {
        isQuiet = true;
        for (const MeshRebuildPublication& mesh : staged)
            mesh.Cancel();
        staged.clear();
        while (!readiness.empty() || !completions.empty())
        {
            AnswerEffect();
            world.Run(1);
        }
        for (const Ref<VoxelsContainer>& container : containers)
            if (container && container->Data.SizeX > VoxelQuad::MaximumAxisSize) Forget(Settle(container->Reload()));
        world.Run(40);
        EXPECT_EQ(*answered, asked);
        EXPECT_EQ(debris.RentedCount(), 0u);
        for (const PersistentVoxelFragment* ruin : PersistentVoxelFragment::Awake())
        {
            EXPECT_TRUE(world.ShowsItsCells(ruin->VoxelsContainer()));
            ExpectOrderOf(*ruin->Get<DestructibleVoxels>());
        }
        for (const Ref<VoxelsContainer>& container : containers)
            if (container && container->Data.IsCreated()) EXPECT_TRUE(world.ShowsItsCells(*container));
        for (const Ref<DestructibleVoxels>& object : objects)
            if (object) ExpectOrderOf(*object);
        for (const Ref<VoxelAttachmentGraph>& graph : graphs)
            if (graph && graph->Tables()) ExpectOrderOf(*graph->Tables());
        isQuiet = false;
    }

    void End()
    {
        isQuiet = true;
        for (const Ref<VoxelsContainer>& container : containers)
            if (container) Destroy(container->Object());
        for (const Ref<VoxelAttachmentGraph>& graph : structures)
            if (graph) Destroy(graph->Object());
        for (const PersistentVoxelFragment* ruin : PersistentVoxelFragment::Awake())
            Destroy(ruin->Object());
        world.Run(10);
        EXPECT_EQ(*answered, asked);
    }

private:
    static void ExpectOrderOf(DestructibleVoxels& object)
    {
        EXPECT_TRUE(object.Queue().IsResting());
        if (!object.HasCapturedSupportSnapshot())
            EXPECT_NO_THROW(object.SetSupportConfiguration(object.SupportFaces(), {}));
    }

    /// A contact is alive exactly when both its cells are solid and both members stand.
    static void ExpectOrderOf(Structure tables)
    {
        tables.Refresh(); // as every batch begins
        const auto isSolid = [&](int member, int contactCell) {
            const Structure::Member& owner = tables.Members[member];
            return owner.Stands && owner.Object->VoxelsContainer()->Data.NativeArray[owner.ContactCells[contactCell]];
        };
        for (const Structure::Link& link : tables.Links)
        {
            int alive = 0;
            for (int i = link.FirstContact; i < link.FirstContact + link.ContactCount; i++)
            {
                const Structure::Contact& contact = tables.Contacts[i];
                ASSERT_EQ(contact.IsAlive, isSolid(link.A, contact.CellA) && isSolid(link.B, contact.CellB));
                alive += contact.IsAlive;
            }
            ASSERT_EQ(link.AliveCount, alive);
        }
    }

    unsigned Choose(std::size_t count) { return static_cast<unsigned>(random() % count); }

    void DoSomething()
    {
        if (isQuiet) return;
        std::erase_if(objects, [](const auto& object) { return !object; });
        std::erase_if(graphs, [](const auto& graph) { return !graph; });
        if (objects.size() < 4 && Choose(3) == 0) return Choose(2) ? Create() : CreateStructure();
        if (Choose(10) == 0) return ActOnDebris();
        if (!graphs.empty() && Choose(12) == 0) return Act(*graphs[Choose(static_cast<unsigned>(graphs.size()))]);
        if (!objects.empty()) Act(*objects[Choose(static_cast<unsigned>(objects.size()))]);
    }

    void Create()
    {
        VoxelsContainer& container = world.Make(models[Choose(2)]);
        Prepare(container.Object().Add<DestructibleVoxels>());
    }

    /// A few blocks on top of each other.
    void CreateStructure()
    {
        VoxelAttachmentGraph& graph = world.MakeGraph();
        for (unsigned i = 0, count = 3 + Choose(6); i < count; i++)
        {
            const Vec3 place(IVec3(static_cast<int>(5 * (i % 2)), static_cast<int>(4 * (i / 2)), 0));
            DestructibleVoxels& part = world.AddPart(graph, world.Block(5, 4, 5, static_cast<int>(Choose(3))), place);
            Prepare(part);
            if (i < 2) part.SetSupportConfiguration(VoxelSupportFaces::NegativeY, {});
        }
        world.Link(graph, [this](int, int) { return static_cast<VoxelAttachmentRequirements>(Choose(4)); });
        graph.WholeContainerCollapseEffectOverride = Choose(3) ? nullptr : ChooseEffect();
        graphs.emplace_back(graph);
        structures.emplace_back(graph);
    }

    std::shared_ptr<VoxelDestructionEffectDefinition> ChooseEffect()
    {
        return Choose(3) ? debris.All()[Choose(5)] : effect;
    }

    /// Somebody takes it back, destroys it, or shoots at it.
    void ActOnDebris()
    {
        if (Choose(8) == 0) return SharedPools::Current().ReleaseAll();
        const auto& items = SharedPools::Current().Get(*debris.Lumps->Prefab).ActiveItems();
        if (!items.empty() && Choose(2)) return Destroy(ComponentPart(*items[Choose(items.size())]).Object());
        const std::vector<PersistentVoxelFragment*> ruins = PersistentVoxelFragment::Awake();
        if (ruins.empty()) return;
        PersistentVoxelFragment& ruin = *ruins[Choose(ruins.size())];
        if (Choose(4))
            Hit(*ruin.Get<DestructibleVoxels>());
        else
            Destroy(ruin.Object());
    }

    void Act(VoxelAttachmentGraph& graph)
    {
        if (Choose(6) == 0) return Choose(2) ? Destroy(graph) : Destroy(graph.Object());
        graph.Object().SetActive(!graph.Object().IsActive());
    }

    void Prepare(DestructibleVoxels& object)
    {
        VoxelsContainer& container = *object.VoxelsContainer();
        object.CollapseHangingParts = Choose(3);
        object.HangingPartsEffect = Choose(4) ? ChooseEffect() : nullptr;
        object.SetDestroySupportVoxels(static_cast<VoxelSupportDestructionFlags>(Choose(4)));
        object.SetRemainingVoxelsCollapseThresholdPercent(Choose(2) ? 60 : 0);
        objects.emplace_back(object);
        containers.emplace_back(container);
        listeners.push_back(container.VoxelDataMutated.Subscribe([this](auto&&...) {
            if (Choose(4) == 0) DoSomething();
        }));
    }

    void Act(DestructibleVoxels& object)
    {
        VoxelsContainer& container = *object.VoxelsContainer();
        switch (Choose(24))
        {
        case 0:
            return Destroy(object.Object());
        case 1:
            return Choose(4) ? void() : Destroy(object); // the voxels stay
        case 2:
            return object.Object().SetActive(false);
        case 3:
        case 4:
            return object.Object().SetActive(true);
        case 5:
        case 6:
            return object.Recover();
        case 7:
            container.CompleteVoxelDataReadDependencies();
            container.Data = VoxelGrid(VoxelQuad::MaximumAxisSize + 1, 1, 1); // nobody can mesh this
            std::ranges::fill(container.Data.NativeArray.Span(), TestGrids::Tone(0));
            return container.MarkVoxelDataMutated();
        case 8:
            return Forget(Settle(container.Reload()));
        case 9:
            return Forget(Settle(container.RebuildMesh(Choose(2))));
        case 10:
            return staged.push_back(container.StageMeshRebuild(Choose(2))); // in the place of another
        case 11:
            return token.Cancel();
        default:
            return Hit(object);
        }
    }

    void Hit(DestructibleVoxels& object)
    {
        const auto along = [&] { return static_cast<float>(Choose(140)) / 10 - 1; };
        VoxelDamageRequest hit = world.Hit({along(), along(), along()}, 0.5f * static_cast<float>(Choose(8)));
        if (Choose(3) == 0)
            hit.Shape = DamageShape::Sphere(hit.Shape.WorldCenter, 3, 0.5f * static_cast<float>(Choose(5)));
        if (Choose(2)) hit.ColorFill = {{30, 20, 10, 255}, 2};
        if (Choose(4)) hit.Effect = ChooseEffect();
        if (token.IsCancelled()) token = CancellationSource();
        asked++;
        Forget(Count(object.DamageAsync(hit, Choose(4) ? Token() : token.GetToken()), answered, [this] {
            if (Choose(5) == 0) DoSomething();
        }));
    }

    static Task<> Count(Task<VoxelDamageReport> report, std::shared_ptr<int> answered, std::function<void()> then)
    {
        const VoxelDamageReport found = co_await std::move(report);
        ++*answered;
        EXPECT_EQ(found.Status == VoxelDamageStatus::Completed && found.DirectRemovedVoxels == 0, false);
        then();
    }

    // ---- Effects that take their time, fail, or do more than they should

    struct Publication : TestEffect::Publication
    {
        Publication(std::shared_ptr<TestEffect::Made> made, Battlefield& field)
            : TestEffect::Publication(std::move(made)), Field(field)
        {}

        bool ValidateCanPublish() override { return Field.Misbehave() != 1; }

        void CommitPreparedState() override { Field.Misbehave(); }

        void Publish() override { Field.Misbehave(); }

        void Cancel() override { Field.Misbehave(); }

        Battlefield& Field;
    };

    unsigned Misbehave()
    {
        if (isQuiet) return 0;
        const unsigned choice = Choose(12);
        if (choice == 0) throw InvalidOperationError("An effect has failed.");
        if (choice < 4) DoSomething();
        return choice;
    }

    TestEffect::Operation MakeEffect(std::shared_ptr<TestEffect::Made> made)
    {
        Misbehave();
        Task<bool> ready = true;
        Task<VoxelDestructionEffectResult> completion = VoxelDestructionEffectResult{1, 0, false};
        if (Choose(2) && !isQuiet) ready = readiness.emplace_back().GetTask();
        if (Choose(2) && !isQuiet) completion = completions.emplace_back().GetTask();
        return {ready, completion, std::make_shared<Publication>(std::move(made), *this),
                static_cast<VoxelDestructionEffectRequirements>(Choose(2))};
    }

    void AnswerEffect()
    {
        if (!readiness.empty() && (isQuiet || Choose(3) == 0))
        {
            CompletionSource<bool> next = std::move(readiness.back());
            readiness.pop_back();
            if (Choose(5) == 0)
                next.TrySetFailed(std::make_exception_ptr(InvalidOperationError("An effect can't be prepared.")));
            else
                next.TrySetResult(Choose(5) > 0);
        }
        if (!completions.empty() && (isQuiet || Choose(3) == 0))
        {
            CompletionSource<VoxelDestructionEffectResult> next = std::move(completions.back());
            completions.pop_back();
            next.TrySetResult(VoxelDestructionEffectResult{2, 1, false});
        }
    }

    StructureWorld world;
    const Debris debris{6};
    std::mt19937 random;
    const std::vector<std::shared_ptr<VoxModelAsset>> models{world.MakeModel(TestGrids::House(12)),
                                                             world.MakeModel(DamageWorld::Gallows())};
    const std::shared_ptr<TestEffect> effect = std::make_shared<TestEffect>();
    std::vector<CompletionSource<bool>> readiness;
    std::vector<CompletionSource<VoxelDestructionEffectResult>> completions;
    std::vector<Ref<DestructibleVoxels>> objects;
    std::vector<Ref<VoxelAttachmentGraph>> graphs, structures; // those that live, and all
    std::vector<Ref<VoxelsContainer>> containers;              // some have lost the component that breaks them
    std::vector<Subscription> listeners;
    std::vector<MeshRebuildPublication> staged; // by others
    CancellationSource token;
    bool isQuiet = false;
    int asked = 0;
    std::shared_ptr<int> answered = std::make_shared<int>(0);
};

TEST(Damage, SurvivesWhateverHappensMeanwhile)
{
    const std::int64_t blocks = NativeMemory::LiveBlocks();
    int living = 0;
    const char* const wish = std::getenv("SEEDS"); // SEEDS=500 for a long run
    for (int seed = 1; seed <= (wish ? std::atoi(wish) : 30) && !testing::Test::HasFailure(); seed++)
    {
        SCOPED_TRACE("seed " + std::to_string(seed));
        if (seed == 3) living = Living::Count(); // types that were copied keep an object with their initial values
        const LogCapture capture;                // effects and meshes fail
        Battlefield field(static_cast<unsigned>(seed));
        for (int round = 0; round < 6; round++)
        {
            field.Run(60);
            field.ExpectOrder();
        }
        field.End();
    }
    for (int i = 0; i < 1000 && NativeMemory::LiveBlocks() != blocks; i++)
        std::this_thread::sleep_for(std::chrono::milliseconds(1)); // the last jobs hold the last cells
    EXPECT_EQ(NativeMemory::LiveBlocks(), blocks);
    EXPECT_EQ(Living::Count(), living);
}

} // namespace
