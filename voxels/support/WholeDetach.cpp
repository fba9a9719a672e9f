/*
 * Gives up all cells of one object in a single step, either to a transfer whose target is prepared
 * or through the container alone. The summary is taken at construction, and a transfer has to be
 * requested before Commit, which goes through only once.
 */
#include "voxels/support/WholeDetach.h"

#include "engine/core/Errors.h"
#include "voxels/DestructibleVoxels.h"
#include "voxels/VoxelRuntimeStateTransfer.h"
#include "voxels/VoxelsContainer.h"
#include "voxels/damage/IDamageGroup.h"

namespace Cindrel
{

using namespace Engine;

int FallenPiece::CellCount() const
{
    return Whole ? Whole->Summary().Count : Cells.Count;
}

WholeDetach::WholeDetach(DestructibleVoxels& owner)
    : owner(owner), summary(RemovedVoxelReductions::Summarize(owner.VoxelsContainer()->Data))
{}

std::shared_ptr<VoxelRuntimeStateTransfer>
WholeDetach::CreateRuntimeStateTransfer(std::shared_ptr<VoxelObserverCallbackQueue> observerCallbacks)
{
    // Later calls get the same transfer, and the callbacks they pass are ignored.
    if (transfer) return transfer;
    if (isCommitted) throw InvalidOperationError("The detached source state has already been committed.");
    VoxelsContainer& container = *owner->VoxelsContainer();
    transfer = container.CreateRuntimeStateTransfer(container.PublishedMeshMatchesData(), std::move(observerCallbacks));
    return transfer;
}

bool WholeDetach::IsTaken() const
{
    return transfer && !transfer->IsDisposed() && transfer->TargetPrepared();
}

void WholeDetach::Validate() const
{
    if (isCommitted) throw InvalidOperationError("The detached source state has already been committed.");
    // Without a prepared target the container decides; the transfer it gets may be null, disposed
    // or merely unprepared.
    if (IsTaken())
        transfer->ValidateSourceCommit();
    else
        owner->VoxelsContainer()->ValidateWholeDetachWithoutTransfer(transfer.get());
}

void WholeDetach::Commit()
{
    Validate();
    // Set before the cells are given up, so a second Commit is refused even if a step below
    // throws.
    isCommitted = true;
    if (IsTaken())
        transfer->MarkSourceCommitted();
    else
        owner->VoxelsContainer()->CommitWholeDetachWithoutTransfer(transfer.get());
    owner->MarkWholeContainerLogicallyDetached();
}

} // namespace Cindrel
