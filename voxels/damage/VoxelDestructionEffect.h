#pragma once

#include "engine/async/Task.h"
#include "engine/core/Ref.h"
#include "engine/data/Asset.h"
#include "engine/physics/RigidBody.h"
#include "engine/render/Material.h"
#include "engine/scene/Scene.h"
#include "voxels/damage/VoxelDamageRequest.h"
#include "voxels/grid/RemovedVoxel.h"
#include "voxels/grid/VoxelQueries.h"

#include <memory>
#include <optional>

// What becomes of removed cells: dust, flying pieces, a tower that falls whole. An effect is an asset that makes
// processors; a processor makes one operation for each hole or fallen island, out of sight; the operation is shown in
// the same moment as the object's new mesh, or never.

namespace Cindrel
{

class DestructibleVoxels;
class VoxelRuntimeStateTransfer;

enum class VoxelRemovalReason : std::uint8_t
{
    DirectDamage,
    DetachedIsland // it has lost its support
};

/// What an operation needs from the object that the cells come from.
enum class VoxelDestructionEffectRequirements : std::uint8_t
{
    None,
    CurrentSourceCollider // its collider changes in the same moment as its mesh, so that nothing appears inside it
};

struct VoxelDestructionEffectResult
{
    int SpawnedObjects = 0;  // put into the scene
    int DroppedElements = 0; // not shown, as when a pool was empty
    bool EffectFailed = false;

    friend VoxelDestructionEffectResult operator+(const VoxelDestructionEffectResult& a,
                                                  const VoxelDestructionEffectResult& b)
    {
        return {a.SpawnedObjects + b.SpawnedObjects, a.DroppedElements + b.DroppedElements,
                a.EffectFailed || b.EffectFailed};
    }

    bool operator==(const VoxelDestructionEffectResult&) const = default;
};

/// Where removed cells come from, and why, as it was at the moment of removal. Cell (x, y, z) is the unit cube that
/// begins there in the object's own space.
struct VoxelDestructionEffectContext
{
    VoxelDestructionEffectContext(DestructibleVoxels& source, const DamageShape& shape, const DamageImpact& impact,
                                  std::shared_ptr<VoxelScatterProfileDefinition> scatterProfileOverride,
                                  VoxelRemovalReason reason, std::int64_t requestId, std::int64_t batchId,
                                  std::optional<Engine::Vec3> detachPivotWorld = {});

    Engine::Matrix4 LocalToWorldMatrix;
    Engine::Quaternion WorldRotation;
    Engine::Vec3 WorldScale;
    std::shared_ptr<Engine::Material> Material; // of the object; null for the default one
    int Layer = 0;
    Cindrel::DamageShape DamageShape;
    DamageImpact Impact; // without strength for an island
    std::shared_ptr<VoxelScatterProfileDefinition> ScatterProfileOverride;
    VoxelRemovalReason Reason;
    std::optional<Engine::Vec3> DetachPivotWorld; // around which an island tips over
    std::int64_t RequestId, BatchId;
    Engine::Ref<DestructibleVoxels> Source;
    Engine::Ref<Engine::RigidBody> SourceRigidbody; // on the object or the nearest above it
    Engine::Scene SourceScene;
};

/// What an effect has prepared, and the moments in which it is asked about it. After Publish or Cancel nothing more is
/// called.
class VoxelDestructionEffectPublication
{
public:
    virtual ~VoxelDestructionEffectPublication() = default;

    /// False when the prepared state can't be shown any more. Asked after the readiness only.
    virtual bool ValidateCanPublish() { return true; }

    /// Final, but still out of sight.
    virtual void CommitPreparedState() {}

    virtual void Publish() = 0;

    /// Lets go of everything, and ends the completion.
    virtual void Cancel() = 0;
};

/// One effect on its way to being seen. Copies are the same operation; a default one has nothing to show.
class VoxelDestructionEffectOperation
{
public:
    using Result = VoxelDestructionEffectResult;
    using Requirements = VoxelDestructionEffectRequirements;

    enum class OperationPhase : std::uint8_t
    {
        Prepared,
        Committed,
        Published,
        Cancelled
    };

    VoxelDestructionEffectOperation() = default;

    explicit VoxelDestructionEffectOperation(Engine::Task<Result> completion,
                                             std::shared_ptr<VoxelDestructionEffectPublication> publication = {},
                                             Requirements requirements = Requirements::None)
        : VoxelDestructionEffectOperation(true, std::move(completion), std::move(publication), requirements)
    {}

    /// `readiness` says when it can be published, or with false that it can't.
    VoxelDestructionEffectOperation(Engine::Task<bool> readiness, Engine::Task<Result> completion,
                                    std::shared_ptr<VoxelDestructionEffectPublication> publication,
                                    Requirements requirements);

    /// For processors that find nothing to show.
    static VoxelDestructionEffectOperation Completed(Result result) { return VoxelDestructionEffectOperation(result); }

    Engine::Task<bool> Readiness() const;

    /// Ends once the effect knows what has become of it.
    Engine::Task<Result> Completion() const;

    bool Requires(Requirements requirement) const;

    // Each step comes once, whoever calls it how often. An error leaves the phase as it was.
    bool ValidateCanPublish() const;
    void CommitPreparedState() const;
    void Publish() const;
    void Cancel() const;

    /// Nothing while it isn't complete.
    Result GetCompletedResultOrDefault() const;

    /// Everything in one go, for an effect that belongs to no damage.
    Engine::Task<Result> ExecuteAsync() const { return Execute(*this); }

private:
    static Engine::Task<Result> Execute(VoxelDestructionEffectOperation operation);

    struct OperationState
    {
        Engine::Task<bool> Readiness;
        Engine::Task<Result> Completion;
        std::shared_ptr<VoxelDestructionEffectPublication> Publication;
        Requirements Needs;
        OperationPhase Phase = OperationPhase::Prepared;
    };

    std::shared_ptr<OperationState> state;
};

/// Makes operations for one voxel object, of one definition.
class IVoxelDestructionEffectProcessor
{
public:
    virtual ~IVoxelDestructionEffectProcessor() = default;

    /// Must not show anything, nor take long. Slow work goes into the readiness.
    virtual VoxelDestructionEffectOperation Prepare(const VoxelDestructionEffectContext& context,
                                                    RemovedVoxelBuffer removedVoxels) = 0;
};

/// A processor that can also take over an object that falls whole, cells, mesh and all, instead of a list of cells.
class IWholeContainerStateTransferEffectProcessor
{
public:
    virtual ~IWholeContainerStateTransferEffectProcessor() = default;

    virtual VoxelDestructionEffectOperation
    PrepareTransferred(const VoxelDestructionEffectContext& context, const RemovedVoxelSummary& summary,
                       std::shared_ptr<VoxelRuntimeStateTransfer> runtimeStateTransfer) = 0;
};

/// The authored side of an effect.
class VoxelDestructionEffectDefinition : public Engine::Asset
{
public:
    using Asset::Asset;

    /// Its processors are IWholeContainerStateTransferEffectProcessor as well.
    virtual bool SupportsWholeContainerStateTransfer() const { return false; }

    /// Throws InvalidOperationError, beginning with the asset's name, when something in it is missing.
    virtual std::unique_ptr<IVoxelDestructionEffectProcessor> CreateProcessor() = 0;

private:
    BOOST_DESCRIBE_CLASS(VoxelDestructionEffectDefinition, (Asset), (), (), ())
};

} // namespace Cindrel
