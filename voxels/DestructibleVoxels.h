#pragma once

#include "engine/async/Task.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Component.h"
#include "voxels/damage/VoxelDamageRequest.h"
#include "voxels/damage/VoxelDestructionEffect.h"
#include "voxels/support/VoxelCollapseRuntime.h"
#include "voxels/support/VoxelSupportSettings.h"

#include <memory>
#include <vector>

namespace Cindrel
{

class DamageQueue;
class VoxelAttachmentGraph;
class VoxelsContainer;

/// Makes the voxel object beside it breakable:
///
///     VoxelDamageReport report = co_await wall.DamageAsync({.Shape = DamageShape::Sphere(point, 0.8f)});
///
/// Requests that come while others are at work wait, and then go together: sixty hits in one frame are two new meshes.
/// Holes, meshes and effects appear in the same moment, a few frames later; colliders follow within a fifth of a
/// second. Several objects become one structure by a VoxelAttachmentGraph.
class DestructibleVoxels : public Engine::Component
{
public:
    DestructibleVoxels();
    ~DestructibleVoxels() override;

    /// Takes cells away. Each request has exactly one report, which says what became of it; nothing is thrown. It may
    /// come before the call returns.
    Engine::Task<VoxelDamageReport> DamageAsync(VoxelDamageRequest request, Engine::Token token = {});

    /// Gives the object its first cells back. Requests that wait are cancelled, those at work are finished first.
    Engine::Task<> RecoverAsync();
    void Recover();

    /// Another one than that beside it, if set. Null when gone.
    Cindrel::VoxelsContainer* VoxelsContainer() const;

    /// What has lost its support after damage falls.
    bool CollapseHangingParts = false;

    /// Shows what falls.
    std::shared_ptr<VoxelDestructionEffectDefinition> HangingPartsEffect;

    // ---- Support. It can't change between the first damage and a recovery.

    VoxelSupportFaces SupportFaces() const { return supportFaces; }

    const std::vector<VoxelSupportBox>& SupportBoxes() const { return supportBoxes; }

    void SetSupportConfiguration(VoxelSupportFaces faces, std::vector<VoxelSupportBox> boxes);

    /// What may remove the cells that hold the object.
    VoxelSupportDestructionFlags DestroySupportVoxels() const { return destroySupportVoxels; }

    void SetDestroySupportVoxels(VoxelSupportDestructionFlags value);

    bool HasSupportDestructionRestrictions() const { return destroySupportVoxels != VoxelSupportDestructionFlags::All; }

    bool ProtectSupportFromCollapse() const
    {
        return !Has(destroySupportVoxels, VoxelSupportDestructionFlags::OnCollapse);
    }

    /// When no more than this part of the first cells still stands, that falls, too. Can change at any time.
    float RemainingVoxelsCollapseThresholdPercent() const { return remainingVoxelsCollapseThresholdPercent; }

    void SetRemainingVoxelsCollapseThresholdPercent(float value);

    bool HasCapturedSupportSnapshot() const;

    /// For a piece cut out of another object: the same settings around its own cells. `fragmentSize` clips the boxes.
    /// Protection isn't inherited.
    void CopyRuntimeConfigurationFrom(const DestructibleVoxels& source, Engine::IVec3 sourceVoxelOrigin,
                                      std::optional<Engine::IVec3> fragmentSize = {});

    // ---- Links to other objects

    /// The structure that it belongs to, if any: then all members are damaged and fall together.
    const Engine::Ref<VoxelAttachmentGraph>& AttachmentGraph() const { return attachmentGraph; }

    /// For the structure: its members share a queue. Only while both queues rest.
    void JoinStructure(Engine::Ref<VoxelAttachmentGraph> graph, std::shared_ptr<DamageQueue> queue);
    void LeaveStructure();

    /// Where its requests wait.
    DamageQueue& Queue();

    /// It has broken off whole, and takes no damage until it recovers.
    bool IsWholeContainerDetached() const { return isWholeContainerDetached; }

    // ---- For damage groups and batches

    bool IsReadyForDamageMutation() const;

    bool IsRecovering() const { return isRecovering; }

    /// It, or its voxel object, has come to its end.
    bool IsGone() const;

    VoxelCollapseRuntime& CollapseRuntime();

    /// Cells that damage has taken in this batch. Their number counts for all slices of them.
    const Engine::NativeList<RemovedVoxel>& RemovedVoxels() const { return removedVoxels; }

    void ForgetRemovedVoxels();

    /// The cells that damage has to spare.
    std::span<const std::uint64_t> DamageSupportMask() const;

    // The object's own side of breaking off whole. Its colliders are switched off when the mesh goes, not before:
    void PrepareWholeContainerDetach();
    void ValidatePreparedWholeContainerDetach() const;

    void MarkWholeContainerLogicallyDetached() { isWholeContainerDetached = true; }

    void CommitWholeContainerDetach();

    void CancelWholeContainerDetach() { pendingDetachedColliders.reset(); }

    void OnDestroyed() override;

    static void Mark(Engine::Marks<DestructibleVoxels>& marks);

private:
    struct ColliderState
    {
        Engine::Ref<Engine::Collider> Collider;
        bool WasEnabled;
    };

    Engine::Task<> RecoverInTurn();
    void RestoreDetachedColliders();
    void EnsureSupportConfigurationCanChange() const;

    mutable Engine::Ref<Cindrel::VoxelsContainer> voxelsContainer;
    VoxelSupportDestructionFlags destroySupportVoxels = VoxelSupportDestructionFlags::All;
    VoxelSupportFaces supportFaces = VoxelSupportFaces::NegativeY;
    std::vector<VoxelSupportBox> supportBoxes;
    float remainingVoxelsCollapseThresholdPercent = 0;

    Engine::Ref<VoxelAttachmentGraph> attachmentGraph;
    std::shared_ptr<DamageQueue> queue; // its own, made for the first request, or that of the structure
    bool isRecovering = false, isEnded = false;

    std::shared_ptr<VoxelCollapseRuntime> collapseRuntime;
    Engine::NativeList<RemovedVoxel> removedVoxels{0};

    bool isWholeContainerDetached = false;
    std::optional<std::vector<ColliderState>> pendingDetachedColliders;
    std::vector<ColliderState> detachedColliders;

    BOOST_DESCRIBE_CLASS(DestructibleVoxels, (Component), (CollapseHangingParts, HangingPartsEffect), (),
                         (voxelsContainer, destroySupportVoxels, supportFaces, supportBoxes,
                          remainingVoxelsCollapseThresholdPercent))
};

} // namespace Cindrel
