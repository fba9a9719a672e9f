#include "engine/async/Combine.h"
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/jobs/NativeMemory.h"
#include "tests/voxels/DamageWorld.h"
#include "voxels/VoxelQuad.h"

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
        for (const Ref<VoxelsContainer>& container : containers)
            if (container && container->Data.IsCreated()) EXPECT_TRUE(world.ShowsItsCells(*container));
        for (const Ref<DestructibleVoxels>& object : objects)
            if (object && !object->HasCapturedSupportSnapshot())
                EXPECT_NO_THROW(object->SetSupportConfiguration(VoxelSupportFaces::NegativeY, {})); // it rests
        isQuiet = false;
    }

    void End()
    {
        isQuiet = true;
        for (const Ref<VoxelsContainer>& container : containers)
            if (container) Destroy(container->Object());
        world.Run(10);
        EXPECT_EQ(*answered, asked);
    }

private:
    unsigned Choose(unsigned count) { return static_cast<unsigned>(random() % count); }

    void DoSomething()
    {
        if (isQuiet) return;
        std::erase_if(objects, [](const auto& object) { return !object; });
        if (objects.size() < 4 && Choose(3) == 0) return Create();
        if (!objects.empty()) Act(*objects[Choose(static_cast<unsigned>(objects.size()))]);
    }

    void Create()
    {
        VoxelsContainer& container = world.Make(models[Choose(2)]);
        auto& object = container.Object().Add<DestructibleVoxels>();
        object.CollapseHangingParts = Choose(3);
        object.HangingPartsEffect = Choose(2) ? effect : nullptr;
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
        if (Choose(2)) hit.Effect = effect;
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

    DamageWorld world;
    std::mt19937 random;
    const std::vector<std::shared_ptr<VoxModelAsset>> models{world.MakeModel(TestGrids::House(12)),
                                                             world.MakeModel(DamageWorld::Gallows())};
    const std::shared_ptr<TestEffect> effect = std::make_shared<TestEffect>();
    std::vector<CompletionSource<bool>> readiness;
    std::vector<CompletionSource<VoxelDestructionEffectResult>> completions;
    std::vector<Ref<DestructibleVoxels>> objects;
    std::vector<Ref<VoxelsContainer>> containers; // some have lost the component that breaks them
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
    const int living = Living::Count();
    for (unsigned seed = 1; seed <= 30 && !testing::Test::HasFailure(); seed++)
    {
        SCOPED_TRACE("seed " + std::to_string(seed));
        const LogCapture capture; // effects and meshes fail
        Battlefield field(seed);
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
