/*
 * Leads the fragments of one hole or island through preparation and launch, and counts those shown
 * and those lost. Begin makes the batch the publication of its operation, with WaitForPieces as
 * the readiness. Validation, commit and publishing go through Advance, which takes out a failing
 * piece while the others go on.
 */
#include "voxels/effects/FragmentBatch.h"

#include "engine/async/Combine.h"
#include "engine/core/Log.h"

namespace Cindrel
{

using namespace Engine;

void FragmentBatch::Drop(const std::exception_ptr& error, const Living* context)
{
    if (error) Log::Exception(error, context);
    result.DroppedElements++;
    result.EffectFailed = true;
}

VoxelDestructionEffectOperation FragmentBatch::Begin(std::shared_ptr<FragmentBatch> batch)
{
    if (batch->pieces.empty()) return VoxelDestructionEffectOperation::Completed(batch->result);
    return {WaitForPieces(batch), batch->completion.GetTask(), batch,
            VoxelDestructionEffectRequirements::CurrentSourceCollider};
}

Task<bool> FragmentBatch::WaitForPieces(std::shared_ptr<FragmentBatch> batch)
{
    for (Piece& piece : batch->pieces)
    {
        // Settle makes a failure into an outcome, so one bad piece doesn't end the wait. The
        // reference to the piece lives across it, so nothing may be added to the vector meanwhile.
        const Outcome<> prepared = co_await Settle(piece.Preparation);
        if (batch->isCancelled) co_return false;
        piece.IsPrepared = prepared.HasValue();
        if (piece.IsPrepared) continue;
        batch->Drop(prepared.Failure(), piece.Fragment.Get());
        if (piece.Fragment) piece.Fragment->GiveUp();
    }
    co_return true;
}

template <class Step>
void FragmentBatch::Advance(Step step)
{
    for (Piece& piece : pieces)
    {
        if (!piece.IsPrepared) continue;
        try
        {
            if (!piece.Fragment) throw ObjectDisposedError("A voxel fragment was destroyed before it was published.");
            step(piece);
        }
        catch (...)
        {
            // Later steps then pass over the piece, and it is counted once. Of three pieces with
            // one failing in validation, Publish reports two spawned and one dropped.
            piece.IsPrepared = false;
            Drop(std::current_exception(), piece.Fragment.Get());
            if (piece.Fragment) piece.Fragment->GiveUp();
        }
    }
}

bool FragmentBatch::ValidateCanPublish()
{
    Advance([](const Piece& piece) { piece.Fragment->ValidatePreparedSpawn(); });
    return !isCancelled;
}

void FragmentBatch::CommitPreparedState()
{
    Advance([](const Piece& piece) { piece.Fragment->CommitPreparedState(); });
}

void FragmentBatch::Publish()
{
    Advance([this](const Piece& piece) {
        piece.Fragment->PublishPreparedSpawn(piece.Launch);
        result.SpawnedObjects++;
    });
    completion.TrySetResult(result);
}

void FragmentBatch::Cancel()
{
    // Set before the fragments are given up, so that WaitForPieces stops when it resumes and
    // doesn't count them as dropped.
    isCancelled = true;
    for (const Piece& piece : pieces)
        if (piece.Fragment) piece.Fragment->GiveUp();
    completion.TrySetResult(result);
}

} // namespace Cindrel
