#pragma once

#include "engine/async/CompletionSource.h"
#include "engine/core/Ref.h"
#include "voxels/grid/NativeArray3d.h"
#include "voxels/mesh/GeneratedMeshes.h"

#include <memory>

namespace Cindrel
{

class VoxelObserverCallbackQueue;
class VoxelsContainer;

/// The live cells of one voxel object on their way to another, as when a tower breaks off whole. Nothing is copied:
///
///     auto transfer = tower.CreateRuntimeStateTransfer(true);
///     co_await debris.InitializeRuntimeStateTransferAsync(transfer);     // an inactive object; it shows the same mesh
///     transfer->MarkSourceCommitted();                                   // the tower has no cells any more
///     …                                                                  // its mesh goes
///     transfer->CommitTarget();                                          // the debris can wake, and be shot at
///
/// Nobody writes the cells meanwhile. Whoever gives up calls Dispose: then the source keeps them, unless it has
/// committed. The end of either object does the same.
class VoxelRuntimeStateTransfer : public std::enable_shared_from_this<VoxelRuntimeStateTransfer>
{
public:
    enum class TransferOwnership
    {
        Source,
        Escrow,
        Target,
        Cancelled
    };

    VoxelRuntimeStateTransfer(VoxelsContainer& source, GeneratedMeshes meshes,
                              std::shared_ptr<VoxelObserverCallbackQueue> observerCallbacks);

    // Null when gone:
    VoxelsContainer* Source() const { return source.Get(); }

    VoxelsContainer* Target() const { return target.Get(); }

    TransferOwnership Ownership() const { return ownership; }

    /// The target shows the cells and could take them over now.
    bool TargetPrepared() const { return targetPrepared; }

    bool IsDisposed() const { return isDisposed; }

    /// True when the target has taken over, false when the hand-over has come to nothing.
    Engine::Task<bool> Termination() const { return termination.GetTask(); }

    // These throw when the step isn't possible (any more), and leave everything as it was:
    void ValidateSourceCommit() const;
    void MarkSourceCommitted();
    void ValidateTargetPreparation(const VoxelsContainer& targetContainer) const;
    void CommitTarget();

    void Dispose();

private:
    friend class VoxelsContainer;

    VoxelGrid ClaimData(VoxelsContainer& targetContainer);
    void MarkTargetPrepared(const VoxelsContainer& targetContainer);
    void Cancel();
    void CheckDisposed() const;

    bool IsOver() const { return ownership >= TransferOwnership::Target; }

    Engine::Ref<VoxelsContainer> source, target;
    GeneratedMeshes meshes; // of exactly these cells, or none
    std::shared_ptr<VoxelObserverCallbackQueue> observerCallbacks;
    TransferOwnership ownership = TransferOwnership::Source;
    bool targetPrepared = false, isDisposed = false;
    Engine::CompletionSource<bool> termination;
};

} // namespace Cindrel
