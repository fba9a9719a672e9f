#include "engine/async/Combine.h"
#include "engine/jobs/NativeMemory.h"
#include "tests/voxels/VoxelWorld.h"
#include "voxels/VoxelRuntimeStateTransfer.h"

#include <gtest/gtest.h>
#include <thread>

using namespace Cindrel;
using namespace Engine;

namespace
{

/// Looks at all cells twice: nobody may write them in between.
struct WatchCellsJob
{
    VoxelGrid Grid;
    std::shared_ptr<std::atomic<int>> Surprises;

    std::uint64_t Sum() const
    {
        std::uint64_t sum = 0;
        for (const std::uint32_t cell : Grid.NativeArray)
            sum = sum * 31 + cell;
        return sum;
    }

    void Execute() const
    {
        const std::uint64_t before = Sum();
        std::this_thread::sleep_for(std::chrono::microseconds(200));
        if (Sum() != before) ++*Surprises;
    }
};

/// Does anything to a few voxel objects, at any time.
class Lives
{
public:
    explicit Lives(unsigned seed) : random(seed)
    {
        for (const int size : {6, 11, 20})
            models.push_back(VoxelWorld::MakeModel(TestGrids::House(size)));
    }

    void Run(int frames)
    {
        for (int frame = 0; frame < frames; frame++)
        {
            for (int i = 0; i < 3; i++)
                DoSomething();
            world.Run(1);
        }
    }

    /// Lets everything come to rest, and looks at what is there.
    void ExpectOrder()
    {
        for (MeshRebuildPublication& mesh : staged)
            mesh.Cancel();
        for (const auto& transfer : transfers)
            transfer->Dispose();
        world.Run(30);
        EXPECT_EQ(started, *answered);
        EXPECT_EQ(*surprises, 0);
        for (const MeshRebuildPublication& mesh : staged)
            EXPECT_TRUE(mesh.Readiness().IsDone());
        for (const Ref<VoxelsContainer>& object : objects)
        {
            if (!object) continue;
            EXPECT_TRUE(object->IsReadyForVoxelMutation());
            if (!object->PublishedMeshMatchesData()) Refresh(*object);
            EXPECT_TRUE(world.ShowsItsCells(*object))
                << "data " << object->Data.IsCreated() << " shown " << (void*)world.Shown(*object) << " solid "
                << (void*)world.Solid(*object) << " fits " << world.Fits(world.Shown(*object), object->Data, false)
                << " initialized " << object->IsInitialized() << " shared " << object->IsDataShared() << " matches "
                << object->PublishedMeshMatchesData() << (world.Solid(*object) ? world.Solid(*object)->Name() : "")
                << " active " << object->IsActive() << " baseline " << object->HasRuntimeBaseline() << " asset "
                << (object->Asset() != nullptr);
        }
        staged.clear();
        transfers.clear();
    }

    /// What damage does when it has failed, and whoever takes an object's cells away.
    void Refresh(VoxelsContainer& object)
    {
        MeshRebuildPublication mesh = object.Data.IsCreated() ? object.StageMeshRebuild(true) : object.StageMeshClear();
        EXPECT_TRUE(world.application.Finish(mesh.Readiness()));
        EXPECT_TRUE(mesh.Publish());
    }

    void EndAll()
    {
        for (const Ref<VoxelsContainer>& object : objects)
            if (object) Destroy(object->Object());
        world.Run(10);
        for (const auto& model : models)
            EXPECT_EQ(model->SharedDataUsers(), 0);
    }

private:
    unsigned Choose(unsigned count) { return static_cast<unsigned>(random() % count); }

    /// Counts that somebody who waits is answered, once.
    void Expect(Task<> task)
    {
        started++;
        Forget(Count(std::move(task), answered));
    }

    static Task<> Count(Task<> task, std::shared_ptr<int> answered)
    {
        co_await Settle(std::move(task));
        ++*answered;
    }

    VoxelsContainer* Any()
    {
        if (objects.empty()) return nullptr;
        const std::size_t place = Choose(objects.size());
        if (objects[place]) return objects[place].Get();
        objects.erase(objects.begin() + place);
        return nullptr;
    }

    void DoSomething()
    {
        VoxelsContainer* object = Any();
        if (objects.size() < 8 && Choose(4) == 0)
            Create();
        else if (object)
            Act(*object);
    }

    void Create()
    {
        VoxelsContainer& object = world.MakeAsleep();
        objects.emplace_back(object);
        if (Choose(3) == 0)
            Expect(object.InitializeRuntimeDataAsync(TestGrids::Terrain(9, 7, 8)));
        else
        {
            object.SetAsset(models[Choose(models.size())]);
            object.Object().SetActive(true);
        }
    }

    void Act(VoxelsContainer& object)
    {
        switch (Choose(16))
        {
        case 0:
            Destroy(object.Object());
            break;
        case 1:
            Expect(object.RebuildMesh(Choose(2)));
            break;
        case 2:
            Expect(object.ResetRuntimeDataAsync());
            break;
        case 3:
            if (object.Asset() || object.HasRuntimeBaseline()) Expect(object.Reload());
            break;
        case 4:
            if (object.Data.IsCreated()) Expect(object.Deserialize(object.Serialize(), Choose(2)));
            break;
        case 5:
            if (object.Data.IsCreated()) object.CaptureRuntimeBaseline();
            break;
        case 6:
            HandOver(object);
            break;
        case 7:
            Proceed();
            break;
        case 8:
            staged.push_back(object.StageMeshClear());
            break;
        case 9:
        case 10:
            staged.push_back(object.StageMeshRebuild(Choose(2)));
            break;
        case 11:
        case 12:
            Answer();
            break;
        case 13:
            if (object.Data.IsCreated())
                object.RegisterVoxelDataReadDependency(Jobs::Schedule(WatchCellsJob{object.Data, surprises}));
            break;
        default:
            Write(object);
        }
    }

    /// Its cells are on their way to or from another object.
    bool IsHandingOver(const VoxelsContainer& object) const
    {
        return std::ranges::any_of(transfers, [&](const auto& transfer) {
            return !transfer->Termination().IsDone() &&
                   (transfer->Source() == &object || transfer->Target() == &object);
        });
    }

    void Write(VoxelsContainer& object)
    {
        if (!object.Data.IsCreated() || !object.IsReadyForVoxelMutation() || IsHandingOver(object)) return;
        const auto along = [&](int size) { return static_cast<int>(Choose(size)); };
        const IVec3 min(along(object.Data.SizeX), along(object.Data.SizeY), along(object.Data.SizeZ));
        const IVec3 last(object.Data.SizeX - 1, object.Data.SizeY - 1, object.Data.SizeZ - 1);
        VoxelWorld::Clear(object, min, Min(min + IVec3(2), last));
    }

    /// Publishes or cancels one of the staged meshes, ready or not.
    void Answer()
    {
        if (staged.empty()) return;
        const MeshRebuildPublication mesh = staged[Choose(staged.size())];
        if (Choose(3) == 0)
            mesh.Cancel();
        else if (mesh.Readiness().IsDone() && !mesh.Readiness().IsFailed())
            EXPECT_EQ(mesh.ValidateCanPublish(), mesh.Publish());
    }

    void HandOver(VoxelsContainer& source)
    {
        try
        {
            transfers.push_back(source.CreateRuntimeStateTransfer(source.PublishedMeshMatchesData()));
        }
        catch (const InvalidOperationError&)
        {
            return; // it has nothing to give, or gives or takes already
        }
        VoxelsContainer& target = world.MakeAsleep();
        objects.emplace_back(target);
        Expect(target.InitializeRuntimeStateTransferAsync(transfers.back()));
    }

    /// Takes a hand-over one step further.
    void Proceed()
    {
        if (transfers.empty()) return;
        const auto transfer = transfers[Choose(transfers.size())];
        if (Choose(4) == 0) transfer->Dispose();
        if (transfer->IsDisposed() || !transfer->TargetPrepared()) return;
        try
        {
            transfer->MarkSourceCommitted();
            transfer->CommitTarget();
        }
        catch (const InvalidOperationError&)
        {
            // One of the two has gone another way meanwhile.
        }
    }

    VoxelWorld world;
    std::mt19937 random;
    std::vector<std::shared_ptr<VoxModelAsset>> models;
    std::vector<Ref<VoxelsContainer>> objects;
    std::vector<MeshRebuildPublication> staged;
    std::vector<std::shared_ptr<VoxelRuntimeStateTransfer>> transfers;
    std::shared_ptr<std::atomic<int>> surprises = std::make_shared<std::atomic<int>>(0);
    int started = 0;
    std::shared_ptr<int> answered = std::make_shared<int>(0);
};

TEST(VoxelObjects, SurviveWhateverHappensToThem)
{
    const std::int64_t blocks = NativeMemory::LiveBlocks();
    for (unsigned seed = 1; seed <= 20 && !testing::Test::HasFailure(); seed++)
    {
        SCOPED_TRACE("seed " + std::to_string(seed));
        Lives lives(seed);
        for (int round = 0; round < 5; round++)
        {
            lives.Run(60);
            lives.ExpectOrder();
        }
        lives.EndAll();
    }
    for (int i = 0; i < 1000 && NativeMemory::LiveBlocks() != blocks; i++)
        std::this_thread::sleep_for(std::chrono::milliseconds(1)); // the last jobs hold the last cells
    EXPECT_EQ(NativeMemory::LiveBlocks(), blocks);
}

} // namespace
