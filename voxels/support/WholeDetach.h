#pragma once

#include "engine/core/Ref.h"
#include "voxels/grid/VoxelQueries.h"

#include <memory>

namespace Cindrel
{

class DestructibleVoxels;
class VoxelObserverCallbackQueue;
class VoxelRuntimeStateTransfer;

/// One object that breaks off whole. Its cells aren't removed one by one: whoever shows the fall may take them over as
/// they are, or else they just go.
class WholeDetach
{
public:
    explicit WholeDetach(DestructibleVoxels& owner);

    const RemovedVoxelSummary& Summary() const { return summary; }

    /// The hand-over to the effect, begun at the first call.
    std::shared_ptr<VoxelRuntimeStateTransfer>
    CreateRuntimeStateTransfer(std::shared_ptr<VoxelObserverCallbackQueue> observerCallbacks);

    /// Throws when the object can't give up its cells.
    void Validate() const;

    /// The cells go. The mesh follows when it is published.
    void Commit();

private:
    bool IsTaken() const; // somebody is ready to have the cells

    Engine::Ref<DestructibleVoxels> owner;
    RemovedVoxelSummary summary;
    std::shared_ptr<VoxelRuntimeStateTransfer> transfer;
    bool isCommitted = false;
};

} // namespace Cindrel
