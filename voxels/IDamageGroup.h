#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Task.h"
#include "engine/core/Ref.h"
#include "engine/jobs/NativeList.h"
#include "voxels/VoxelDestructionEffect.h"

#include <memory>
#include <optional>
#include <span>

namespace Cindrel
{

class DestructibleVoxels;
class WholeDetach;

/// Some of the cells in a list that may grow and move in memory.
struct RemovedVoxelSlice
{
    Engine::NativeList<RemovedVoxel> List;
    int Start = 0, Count = 0;

    RemovedVoxelBuffer Cells() const
    {
        return RemovedVoxelBuffer(List).subspan(static_cast<std::size_t>(Start), static_cast<std::size_t>(Count));
    }
};

/// What one request did to one object. Without cells, only colours changed.
struct OwnerMutation
{
    Engine::Ref<DestructibleVoxels> Owner;
    RemovedVoxelSlice Removed;
};

/// What has lost its support: some cells, or a whole object as it is.
struct FallenPiece
{
    Engine::Ref<DestructibleVoxels> Owner;
    RemovedVoxelSlice Cells;
    std::shared_ptr<VoxelDestructionEffectDefinition> Effect;
    std::optional<Engine::Vec3> PivotWorld; // else the impact's point
    std::shared_ptr<WholeDetach> Whole;     // then cells are only listed for an effect that can't take the object

    int CellCount() const;
};

/// An object whose mesh has to change.
struct ChangedObject
{
    Engine::Ref<DestructibleVoxels> Owner;
    std::shared_ptr<WholeDetach> Whole; // set when its mesh just goes
};

/// What one batch of damage may change: an object alone, or all that are linked with each other. It belongs to the
/// batch from beginning to end, and ends its hold when it goes. The errors of its members fail the batch.
class IDamageGroup
{
public:
    virtual ~IDamageGroup() = default;

    /// Gives all objects cells of their own.
    virtual void MakeWritable() = 0;

    /// Remembers what holds the objects.
    virtual Engine::Task<> CaptureSupport() = 0;

    /// Changes the cells that one request reaches, and tells everybody who looks at them. The answer is good until the
    /// next call.
    virtual std::span<const OwnerMutation> Damage(const VoxelDamageRequest& request) = 0;

    /// Nothing was removed: what only this batch has captured is of no use.
    virtual void ForgetCapture() = 0;

    /// Empties the cells that nothing holds any more, and tells as above.
    virtual Engine::Task<std::span<const FallenPiece>> Collapse() = 0;

    /// Those whose meshes have to change, in the order in which they are shown.
    virtual std::span<const ChangedObject> Changed() const = 0;

    /// For objects that fall whole. The first throws when that isn't possible (any more).
    virtual void ValidateDetach(const ChangedObject& changed) = 0;
    virtual void CommitDetach(const ChangedObject& changed) = 0;

    /// A member has its first cells again.
    virtual void NotifyRecovered(DestructibleVoxels& owner) = 0;

    /// Ends all waits.
    virtual Engine::Token Lifetime() const = 0;
};

/// Links voxel objects that hold each other.
class IAttachmentGraph
{
public:
    virtual ~IAttachmentGraph() = default;

    /// Waits until nobody else has the group. Cancelled when the graph goes.
    virtual Engine::Task<std::shared_ptr<IDamageGroup>> LendGroup(DestructibleVoxels& leader) = 0;

    /// For damage that goes only skin-deep: the skin may belong to several members.
    virtual Engine::Task<VoxelDamageReport> RouteLimitedDamage(DestructibleVoxels& source, VoxelDamageRequest request,
                                                               Engine::Token token) = 0;

    virtual bool IsMutationInProgress() const = 0;

    /// True when a batch still needs what the destroyed member has: the graph calls its CompleteDestroyCleanup later.
    virtual bool TryDeferCleanup(DestructibleVoxels& destroyed) = 0;
};

} // namespace Cindrel
