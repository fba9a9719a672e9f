/*
 * Hands voxel cells and their mesh from one container to another and checks who owns them at the
 * end. The fixture opens the transfer at the source and prepares the target. A test then commits
 * the source and after it the target, which leaves the cells with the target, or it disposes the
 * transfer, or destroys or resets one side, which ends in Cancelled. Jobs registered with one side
 * must be waited for by the other.
 */
#include "engine/async/Combine.h"
#include "engine/core/Errors.h"
#include "tests/voxels/VoxelWorld.h"
#include "voxels/VoxelRuntimeStateTransfer.h"

#include <gtest/gtest.h>
#include <thread>

using namespace Cindrel;
using namespace Engine;

namespace
{

using Ownership = VoxelRuntimeStateTransfer::TransferOwnership;

/// A tower that breaks off, and the piece that takes its cells over.
struct HandOver : VoxelWorld
{
    // The members below are set before this body runs, so both containers exist by now. The second
    // run of frames lets the preparation of the piece end, which the tests rely on.
    HandOver()
    {
        Run(3);
        transfer = tower.CreateRuntimeStateTransfer(true);
        prepared = piece.InitializeRuntimeStateTransferAsync(transfer);
        Run(3);
    }

    VoxelsContainer& tower = Make(MakeModel(TestGrids::House(12)));
    VoxelsContainer& piece = MakeAsleep();
    std::shared_ptr<VoxelRuntimeStateTransfer> transfer;
    Task<> prepared;
};

TEST(HandOvers, MoveCellsAndMeshWithoutACopy)
{
    HandOver test;
    // Another handle on the same cells, kept for SameBuffer at the end, because the tower's own
    // Data is gone after the source commit.
    const VoxelGrid cells = test.tower.Data;
    const Mesh* mesh = test.Shown(test.tower);
    ASSERT_TRUE(test.prepared.IsDone() && test.transfer->TargetPrepared());
    // The target can't commit before the source has, and the tower can't open a second transfer
    // while this one is running.
    EXPECT_THROW(test.transfer->CommitTarget(), InvalidOperationError);
    EXPECT_THROW(test.tower.CreateRuntimeStateTransfer(true), InvalidOperationError);

    // The clear is staged while the tower still has its cells, and published only once they are
    // given away.
    const MeshRebuildPublication clear = test.tower.StageMeshClear();
    EXPECT_TRUE(test.application.Finish(clear.Readiness()));
    test.transfer->MarkSourceCommitted();
    EXPECT_FALSE(test.tower.Data.IsCreated() || test.tower.IsInitialized());
    EXPECT_TRUE(clear.Publish());
    test.transfer->CommitTarget();
    test.transfer->Dispose();
    EXPECT_TRUE(test.transfer->Termination().Result());
    EXPECT_EQ(test.transfer->Ownership(), Ownership::Target);

    EXPECT_TRUE(test.piece.Data.SameBuffer(cells));
    EXPECT_EQ(test.Shown(test.piece), mesh);
    EXPECT_EQ(test.Shown(test.tower), nullptr);
    test.piece.Object().SetActive(true);
    test.Clear(test.piece, {0, 0, 0}, {3, 3, 3});
    test.application.Finish(test.piece.RebuildMesh(true));
    EXPECT_TRUE(test.ShowsItsCells(test.piece));
}

TEST(HandOvers, EndWithWhateverHappensToOneSide)
{
    const auto play = [](auto happens, bool isCommitted) {
        HandOver test;
        // Some stories destroy an object, so the checks at the end ask these first instead of
        // using the fixture's references.
        const Ref tower(test.tower), piece(test.piece);
        if (isCommitted) test.transfer->MarkSourceCommitted();
        happens(test);
        test.Run(5);
        EXPECT_EQ(test.transfer->Ownership(), Ownership::Cancelled);
        EXPECT_FALSE(test.transfer->Termination().Result());
        EXPECT_THROW(test.transfer->CommitTarget(), InvalidOperationError);
        EXPECT_FALSE(piece && piece->Data.IsCreated());
        return tower && tower->Data.IsCreated();
    };
    const auto giveUp = [](HandOver& test) { test.transfer->Dispose(); };
    const auto losePiece = [](HandOver& test) { Destroy(test.piece.Object()); };
    const auto resetPiece = [](HandOver& test) { Forget(test.piece.ResetRuntimeDataAsync()); };
    const auto loseTower = [](HandOver& test) { Destroy(test.tower.Object()); };
    const auto resetTower = [](HandOver& test) { Forget(test.tower.ResetRuntimeDataAsync()); };
    // The tower keeps its cells if it hasn't given them away.
    EXPECT_TRUE(play(giveUp, false) && play(losePiece, false) && play(resetPiece, false));
    EXPECT_FALSE(play(giveUp, true) || play(losePiece, true) || play(resetPiece, true));
    EXPECT_FALSE(play(loseTower, false) || play(resetTower, false));
}

TEST(HandOvers, WaitForJobsThatTheOtherSideKnows)
{
    struct Linger
    {
        VoxelGrid Cells;
        std::shared_ptr<std::atomic<bool>> IsOver;

        void Execute() const
        {
            // Long enough that the job is most likely still running when the tower is asked to
            // wait.
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
            *IsOver = true;
        }
    };

    HandOver test;
    const auto isOver = std::make_shared<std::atomic<bool>>(false);
    test.piece.RegisterVoxelDataReadDependency(Jobs::Schedule(Linger{test.piece.Data, isOver}));
    test.transfer->Dispose();
    test.tower.CompleteVoxelDataReadDependencies(); // the piece's job reads the same cells
    EXPECT_TRUE(*isOver);
}

} // namespace
