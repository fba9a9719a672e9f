#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Task.h"
#include "engine/core/Ref.h"
#include "engine/jobs/NativeList.h"
#include "voxels/damage/VoxelDestructionEffect.h"

#include <memory>
#include <optional>
#include <span>
#include <vector>

namespace Cindrel
{

class DestructibleVoxels;
class VoxelsContainer;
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

/// What one batch of damage may change: an object alone, or a structure whose members hold each other. It belongs to
/// the batch from beginning to end. The errors of its members fail the batch.
class IDamageGroup
{
public:
    virtual ~IDamageGroup() = default;

    /// Something falls when it has lost what held it.
    virtual bool CollapsesHangingParts() const = 0;

    /// Some of the cells that hold the objects are spared.
    virtual bool HasSupportDestructionRestrictions() const = 0;

    /// Takes a request whose own object can't be damaged any more: a hole that goes through several doesn't need that
    /// one. Null when nobody can.
    virtual DestructibleVoxels* FindOtherTarget(const VoxelDamageRequest& request) = 0;

    /// The objects in which a request at the target may change cells.
    virtual std::vector<VoxelsContainer*> FindReached(DestructibleVoxels& target,
                                                      const VoxelDamageRequest& request) = 0;

    /// Gives all objects cells of their own.
    virtual void MakeWritable() = 0;

    /// Remembers what holds the objects.
    virtual Engine::Task<> CaptureSupport() = 0;

    /// Changes the cells that one request reaches, and tells everybody who looks at them. The answer is good until the
    /// next call.
    virtual std::span<const OwnerMutation> Damage(DestructibleVoxels& target, const VoxelDamageRequest& request) = 0;

    /// Nothing was removed: what only this batch has captured is of no use.
    virtual void ForgetCapture() = 0;

    /// Empties the cells that nothing holds any more, and tells as above.
    virtual Engine::Task<std::span<const FallenPiece>> Collapse() = 0;

    /// Those whose meshes have to change, in the order in which they are shown.
    virtual std::span<const ChangedObject> Changed() const = 0;

    /// For objects that fall whole. The first throws when that isn't possible (any more).
    virtual void ValidateDetach(const ChangedObject& changed) = 0;
    virtual void CommitDetach(const ChangedObject& changed) = 0;

    /// Nobody needs the lists of removed cells any longer.
    virtual void ForgetRemovedVoxels() = 0;

    /// Ends all waits.
    virtual Engine::Token Lifetime() const = 0;
};

} // namespace Cindrel
