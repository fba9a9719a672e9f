/*
 * Connects a voxel object to the queue that damages it, and keeps the state that damage, recovery
 * and breaking off whole share. Requests go straight to the queue, which is made on first use or
 * handed over by a structure; recovery takes a turn in that same queue before it reloads the
 * cells. Support faces, boxes and destruction flags can change only while the queue rests, no
 * recovery runs and no valid support snapshot exists. Breaking off whole goes in steps: prepare
 * records the colliders, validate checks that this was done, commit switches them off, and
 * recovery restores them.
 */
#include "voxels/DestructibleVoxels.h"

#include "engine/async/Combine.h"
#include "engine/core/Errors.h"
#include "engine/scene/SceneObject.h"
#include "voxels/VoxelsContainer.h"
#include "voxels/damage/DamageQueue.h"
#include "voxels/damage/LoneObject.h"

#include <algorithm>

namespace Cindrel
{

using namespace Engine;

DestructibleVoxels::DestructibleVoxels() = default;
DestructibleVoxels::~DestructibleVoxels() = default;

void DestructibleVoxels::Mark(Marks<DestructibleVoxels>& marks)
{
    marks.OnlyOne();
    marks[&DestructibleVoxels::remainingVoxelsCollapseThresholdPercent].Range(0, 100);
}

VoxelsContainer* DestructibleVoxels::VoxelsContainer() const
{
    if (voxelsContainer.IsEmpty()) voxelsContainer = Get<Cindrel::VoxelsContainer>();
    return voxelsContainer.Get();
}

// ---- Requests

Task<VoxelDamageReport> DestructibleVoxels::DamageAsync(VoxelDamageRequest request, Token token)
{
    return Queue().Add(*this, std::move(request), std::move(token));
}

DamageQueue& DestructibleVoxels::Queue()
{
    const auto makeGroup = [this](DamageQueue& own) {
        return std::make_shared<LoneObject>(*this, own.ObserverCallbacks());
    };
    // An object that joins a structure before anything asks for its queue makes none of its own.
    // LeaveStructure() sets the pointer to null, so the next call builds a new one.
    if (!queue) queue = std::make_shared<DamageQueue>(makeGroup);
    return *queue;
}

void DestructibleVoxels::JoinStructure(Ref<VoxelAttachmentGraph> graph, std::shared_ptr<DamageQueue> queueOfAll)
{
    attachmentGraph = std::move(graph);
    queue = std::move(queueOfAll);
}

void DestructibleVoxels::LeaveStructure()
{
    JoinStructure({}, nullptr);
}

bool DestructibleVoxels::IsReadyForDamageMutation() const
{
    // The order counts: IsGone() is false only if there is a container, so the dereferences after
    // it can't meet null.
    return !isRecovering && IsActive() && !IsGone() && !isWholeContainerDetached &&
           VoxelsContainer()->Data.IsCreated() && VoxelsContainer()->IsReadyForVoxelMutation();
}

bool DestructibleVoxels::IsGone() const
{
    return isEnded || !VoxelsContainer() || VoxelsContainer()->IsRuntimeDestroyed();
}

// ---- What batches use

VoxelCollapseRuntime& DestructibleVoxels::CollapseRuntime()
{
    // Needs a container, so call it only while IsGone() is false.
    if (!collapseRuntime) collapseRuntime = std::make_shared<VoxelCollapseRuntime>(*VoxelsContainer());
    return *collapseRuntime;
}

void DestructibleVoxels::ForgetRemovedVoxels()
{
    EmptyForReuse(removedVoxels);
    if (collapseRuntime) collapseRuntime->ForgetRemovedVoxels();
}

std::span<const std::uint64_t> DestructibleVoxels::DamageSupportMask() const
{
    if (Has(destroySupportVoxels, VoxelSupportDestructionFlags::OnDamage) || !collapseRuntime) return {};
    return collapseRuntime->AuthoredSupportMask();
}

// ---- Recovery

void DestructibleVoxels::Recover()
{
    // The caller gets no task, so only RecoverAsync() lets it wait for the end or see a failure.
    Forget(RecoverAsync(), this);
}

Task<> DestructibleVoxels::RecoverAsync()
{
    if (isRecovering || IsGone()) co_return;
    // Set before the first wait, so that damage readiness and the support setters already refuse
    // while recovery waits for its turn.
    isRecovering = true;
    co_await Finally(RecoverInTurn(), [this] { isRecovering = false; });
}

Task<> DestructibleVoxels::RecoverInTurn()
{
    Queue().Dismiss(*this, VoxelDamageStatus::Cancelled);
    const DamageTurn turn = co_await Queue().TakeTurn(DamageTurnKind::Shared);
    // The object may end during either wait, so this is asked again after each.
    if (IsGone()) co_return;

    const std::uint64_t version = VoxelsContainer()->DataReplacementVersion();
    const Outcome<> reloaded = co_await Settle(VoxelsContainer()->Reload());
    if (IsGone()) co_return;
    // A reload can fail after it has replaced the data. If the version was 4 before and is 5 now,
    // the cells are new despite the error, so colliders and support must follow; with an error and
    // an unchanged version both stay as they are.
    if (reloaded.HasValue() || VoxelsContainer()->DataReplacementVersion() != version)
    {
        RestoreDetachedColliders();
        if (collapseRuntime) collapseRuntime->Invalidate();
    }
    // Comes last, so that the caller sees the error only after the state fits the cells.
    reloaded.Rethrow();
}

// ---- Breaking off whole

void DestructibleVoxels::PrepareWholeContainerDetach()
{
    std::vector<Collider*> colliders;
    Object().GetAll<Collider>(colliders);
    // Without colliders the list is empty but present, which is enough for validation.
    pendingDetachedColliders.emplace();
    for (Collider* collider : colliders)
        pendingDetachedColliders->push_back({collider, collider->IsEnabled()});
}

void DestructibleVoxels::ValidatePreparedWholeContainerDetach() const
{
    if (!pendingDetachedColliders)
        throw InvalidOperationError("Whole-container detach must capture collider state before it is committed.");
}

void DestructibleVoxels::CommitWholeContainerDetach()
{
    // Leaves no pending list behind, so validation throws until the next prepare.
    detachedColliders = std::exchange(pendingDetachedColliders, std::nullopt).value_or(std::vector<ColliderState>());
    isWholeContainerDetached = true;
    for (const auto& [collider, wasEnabled] : detachedColliders)
        if (collider) collider->SetEnabled(false);
}

void DestructibleVoxels::RestoreDetachedColliders()
{
    pendingDetachedColliders.reset();
    isWholeContainerDetached = false;
    // Taking the list out first makes a second call harmless. Colliders that were off before the
    // detach stay off.
    for (const auto& [collider, wasEnabled] : std::exchange(detachedColliders, {}))
        if (collider) collider->SetEnabled(wasEnabled);
}

// ---- Support

bool DestructibleVoxels::HasCapturedSupportSnapshot() const
{
    return collapseRuntime && collapseRuntime->IsSnapshotValid();
}

void DestructibleVoxels::EnsureSupportConfigurationCanChange() const
{
    if (isRecovering || (queue && !queue->IsResting()))
        throw InvalidOperationError(
            "Support configuration cannot change while damage, recovery, or support capture is in progress.");
    if (HasCapturedSupportSnapshot())
        throw InvalidOperationError(
            "Support configuration cannot change after its baseline has been captured. Call Recover first.");
}

void DestructibleVoxels::SetDestroySupportVoxels(VoxelSupportDestructionFlags value)
{
    if (value > VoxelSupportDestructionFlags::All)
        throw ArgumentOutOfRangeError("value", std::to_string(static_cast<int>(value)),
                                      "Support destruction contains unknown flags.");
    // Setting the present value passes even while the configuration is locked.
    if (value == destroySupportVoxels) return;
    EnsureSupportConfigurationCanChange();
    destroySupportVoxels = value;
}

void DestructibleVoxels::SetRemainingVoxelsCollapseThresholdPercent(float value)
{
    // NaN fails the comparison and becomes 0, as negative values do; 150 becomes 100.
    remainingVoxelsCollapseThresholdPercent = value >= 0 ? std::min(value, 100.f) : 0;
}

void DestructibleVoxels::SetSupportConfiguration(VoxelSupportFaces faces, std::vector<VoxelSupportBox> boxes)
{
    // All checks precede the first assignment, so a throw leaves the old configuration whole.
    EnsureSupportConfigurationCanChange();
    if (faces > VoxelSupportFaces::All)
        throw ArgumentOutOfRangeError("faces", std::to_string(static_cast<int>(faces)),
                                      "Support faces contain unknown flags.");
    if (!std::ranges::all_of(boxes, &VoxelSupportBox::IsValid))
        throw ArgumentError("Support Box sizes must be positive on every axis.", "boxes");
    supportFaces = faces;
    supportBoxes = std::move(boxes);
}

void DestructibleVoxels::CopyRuntimeConfigurationFrom(const DestructibleVoxels& source, IVec3 sourceVoxelOrigin,
                                                      std::optional<IVec3> fragmentSize)
{
    if (&source == this) return;
    std::vector<VoxelSupportBox> boxes;
    for (const VoxelSupportBox& box : source.supportBoxes)
    {
        // On x, with origin 8 and fragment size 3, a box from 6 to 12 becomes -2 to 4 and is
        // clipped to 0 to 3. One from 2 to 6 becomes -6 to -2, then 0 to -2, and is dropped as
        // empty.
        IVec3 min = box.Min() - sourceVoxelOrigin, end = min + box.Size();
        if (fragmentSize)
        {
            min = Max(min, IVec3(0));
            end = Min(end, *fragmentSize);
        }
        if (min.x < end.x && min.y < end.y && min.z < end.z) boxes.emplace_back(min, end - min);
    }
    SetSupportConfiguration(source.supportFaces, std::move(boxes));
    SetDestroySupportVoxels(VoxelSupportDestructionFlags::All);
    CollapseHangingParts = source.CollapseHangingParts;
    HangingPartsEffect = source.HangingPartsEffect;
    SetRemainingVoxelsCollapseThresholdPercent(source.remainingVoxelsCollapseThresholdPercent);
}

// ---- The end

void DestructibleVoxels::OnDestroyed()
{
    // Set first, so that a recovery that resumes later finds IsGone() true and stops.
    isEnded = true;
    if (queue && !queue->IsResting())
    {
        queue->Dismiss(*this, VoxelDamageStatus::Destroyed);
        // The voxel object may stay, and has to show what was done to it.
        Cindrel::VoxelsContainer* const container = VoxelsContainer();
        // IsGone() is already true here because of `isEnded`, so the container itself is asked.
        if (container && !container->IsRuntimeDestroyed() && !container->PublishedMeshMatchesData())
            Forget(container->RebuildMesh(true), container);
    }
    removedVoxels = NativeList<RemovedVoxel>(0);
    collapseRuntime.reset();
}

} // namespace Cindrel
