/*
 * Carries a grid from one container to another in guarded steps. The target claims the data and
 * reports itself prepared, the source commit moves ownership to Escrow, and the target commit ends
 * it at Target; Cancel can end it at any point before that. Each commit validates first and
 * changes state only afterwards. Termination is set once, by whichever end comes first.
 */
#include "voxels/VoxelRuntimeStateTransfer.h"

#include "engine/core/Errors.h"
#include "engine/core/ProfileScope.h"
#include "engine/render/MeshRenderer.h"
#include "voxels/VoxelsContainer.h"

namespace Cindrel
{

using namespace Engine;

namespace
{

constexpr const char* NotPrepared = "The target must remain prepared until transfer ownership is committed.";

} // namespace

VoxelRuntimeStateTransfer::VoxelRuntimeStateTransfer(VoxelsContainer& source, GeneratedMeshes meshes,
                                                     std::shared_ptr<VoxelObserverCallbackQueue> observerCallbacks)
    : source(source), meshes(std::move(meshes)), observerCallbacks(std::move(observerCallbacks))
{}

void VoxelRuntimeStateTransfer::CheckDisposed() const
{
    if (isDisposed) throw ObjectDisposedError("The VoxelRuntimeStateTransfer has been disposed.");
}

VoxelGrid VoxelRuntimeStateTransfer::ClaimData(VoxelsContainer& targetContainer)
{
    CheckDisposed();
    if (IsOver()) throw Cancelled();
    // Only one target can ever claim; a second claim fails even for the same container.
    if (!target.IsEmpty()) throw InvalidOperationError("The transferred voxel data has already been claimed.");
    if (source.Get() == &targetContainer)
        throw InvalidOperationError("A runtime-state transfer requires different source and target containers.");
    target = targetContainer;
    return source->Data;
}

void VoxelRuntimeStateTransfer::MarkTargetPrepared(const VoxelsContainer& targetContainer)
{
    if (IsOver() || target.Get() != &targetContainer) throw Cancelled();
    targetPrepared = true;
}

void VoxelRuntimeStateTransfer::ValidateSourceCommit() const
{
    CheckDisposed();
    // Once in escrow the source has already let go, so the checks below no longer apply, and a
    // repeated commit does nothing.
    if (ownership == TransferOwnership::Escrow) return;
    if (IsOver() || !targetPrepared || !target)
        throw InvalidOperationError("The target must remain prepared until source ownership is committed.");
    if (!source) throw InvalidOperationError("The source container is no longer available.");
    if (source->outgoingTransfer.get() != this || !source->Data.IsCreated())
        throw InvalidOperationError("The source no longer owns the transferred voxel data.");
}

void VoxelRuntimeStateTransfer::MarkSourceCommitted()
{
    ValidateSourceCommit();
    if (ownership == TransferOwnership::Escrow) return;
    const ProfileScope scope("Cindrel.RuntimeStateTransfer.Commit");
    // Set before the containers are called, so that whatever they ask of the transfer meanwhile
    // sees the new owner.
    ownership = TransferOwnership::Escrow;
    source->GiveDataAway(*target);
}

void VoxelRuntimeStateTransfer::ValidateTargetPreparation(const VoxelsContainer& targetContainer) const
{
    CheckDisposed();
    if (IsOver() || !targetPrepared || target.Get() != &targetContainer) throw InvalidOperationError(NotPrepared);
    if (target->incomingTransfer.get() != this || !target->Data.IsCreated())
        throw InvalidOperationError("The target no longer owns the prepared runtime-state transfer.");
    // Without a render mesh in the transfer there is nothing to compare, and the target may show
    // any mesh.
    if (meshes.Render && target->MeshFilter().Mesh != meshes.Render)
        throw InvalidOperationError("The target no longer references the transferred dynamic mesh.");
}

void VoxelRuntimeStateTransfer::CommitTarget()
{
    CheckDisposed();
    if (!target) throw InvalidOperationError(NotPrepared);
    ValidateTargetPreparation(*target);
    if (ownership != TransferOwnership::Escrow)
        throw InvalidOperationError(
            "The source detach and target preparation must complete before transfer ownership is committed.");
    const ProfileScope scope("Cindrel.RuntimeStateTransfer.Commit");
    // Taking the data may drop the last other reference, yet the termination is still to be set.
    // The transfer must be held by a shared_ptr for this to work.
    const auto self = shared_from_this(); // both sides let go of it
    ownership = TransferOwnership::Target;
    target->TakeTransferredData();
    termination.TrySetResult(true);
}

void VoxelRuntimeStateTransfer::Dispose()
{
    // After a finished hand-over this only sets the flag, as Cancel returns at once and the target
    // keeps the cells.
    isDisposed = true;
    Cancel();
}

void VoxelRuntimeStateTransfer::Cancel()
{
    if (IsOver()) return;
    const auto self = shared_from_this();
    // Comes before the calls to both sides: should one of them cancel again, IsOver stops it.
    // Whoever awaits the termination hears of it only after both have been told.
    ownership = TransferOwnership::Cancelled;
    if (source) source->ForgetTransfer(*this);
    if (target) target->ForgetTransfer(*this);
    termination.TrySetResult(false);
}

} // namespace Cindrel
