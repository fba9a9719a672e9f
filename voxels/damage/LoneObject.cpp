/*
 * Carries damage requests through to a single voxel object and then lets its loose islands fall.
 * Removed cells gather in lists that the object and its collapse runtime keep, and the results
 * handed out are slices of those lists or spans onto members here, so they hold only while both
 * stay unchanged. Observers are told once after a request that changed something and again after a
 * collapse that did.
 */
#include "voxels/damage/LoneObject.h"

#include "engine/core/Errors.h"
#include "engine/core/ProfileScope.h"
#include "voxels/VoxelsContainer.h"
#include "voxels/damage/LocalDamage.h"

namespace Cindrel
{

using namespace Engine;

LoneObject::LoneObject(DestructibleVoxels& object, std::shared_ptr<VoxelObserverCallbackQueue> observerCallbacks)
    : object(object), observerCallbacks(std::move(observerCallbacks)), lifetime(object.DestroyToken()),
      changed{object, nullptr}
{}

bool LoneObject::CollapsesHangingParts() const
{
    return object->CollapseHangingParts;
}

bool LoneObject::HasSupportDestructionRestrictions() const
{
    return object->HasSupportDestructionRestrictions();
}

std::vector<VoxelsContainer*> LoneObject::FindReached(DestructibleVoxels&, const VoxelDamageRequest&)
{
    return {object->VoxelsContainer()};
}

void LoneObject::MakeWritable()
{
    object->VoxelsContainer()->EnsureExclusiveData();
}

Task<> LoneObject::CaptureSupport()
{
    VoxelCollapseRuntime& runtime = object->CollapseRuntime();
    // This must be read before the capture, which may make the snapshot valid and so hide who took
    // it.
    hasCaptured = !runtime.IsSnapshotValid();
    co_await runtime.CaptureIfNeeded({object->SupportFaces(), object->SupportBoxes(), {}}, lifetime);
}

std::span<const OwnerMutation> LoneObject::Damage(DestructibleVoxels&, const VoxelDamageRequest& request)
{
    VoxelsContainer& container = *object->VoxelsContainer();
    const NativeList<RemovedVoxel>& removed = object->RemovedVoxels();
    // The list may already hold cells of earlier requests. With 40 in it and 7 more now, the slice
    // starts at 40 and counts 7.
    const int start = removed.Length();
    const DamageMutationBounds recolored =
        LocalDamage(container, request).Execute(removed, object->DamageSupportMask());
    mutation = {object, {removed, start, removed.Length() - start}};
    if (mutation.Removed.Count == 0 && !recolored.IsValid()) return {};
    ReportRemovedVoxels(container, mutation.Removed.Cells(), *observerCallbacks, recolored);
    return {&mutation, 1};
}

void LoneObject::ForgetCapture()
{
    // A snapshot that was valid before this batch stays, and so does one that support restrictions
    // need.
    if (hasCaptured && !object->HasSupportDestructionRestrictions()) object->CollapseRuntime().Invalidate();
}

Task<std::span<const FallenPiece>> LoneObject::Collapse()
{
    VoxelCollapseRuntime& runtime = object->CollapseRuntime();
    const float threshold = object->RemainingVoxelsCollapseThresholdPercent();
    co_await runtime.LabelIslands(lifetime);

    const ProfileScope scope("Cindrel.Destruction.CollapseSolve");
    VoxelsContainer& container = *object->VoxelsContainer();
    // Jobs may still read the cells, so they have to finish before the commit changes them.
    container.CompleteVoxelDataReadDependencies();
    if (runtime.CommitLabeledIslands(threshold, object->ProtectSupportFromCollapse()) > 0)
        ReportRemovedVoxels(container, runtime.RemovedVoxels(), *observerCallbacks);
    int start = 0;
    for (const int length : runtime.IslandLengths())
    {
        // Islands lie one after another in the list: lengths 5 and 3 give slices from 0 and from
        // 5.
        pieces.push_back({object, {runtime.RemovedVoxels(), start, length}, object->HangingPartsEffect, {}, nullptr});
        start += length;
    }
    co_return pieces;
}

std::span<const ChangedObject> LoneObject::Changed() const
{
    return {&changed, 1};
}

void LoneObject::ForgetRemovedVoxels()
{
    // The reference is tested first, so that nothing happens once the object is gone.
    if (object) object->ForgetRemovedVoxels();
}

Token LoneObject::Lifetime() const
{
    return lifetime;
}

void LoneObject::ValidateDetach(const ChangedObject&)
{
    throw InvalidOperationError("An object that hangs on no other can't detach whole.");
}

void LoneObject::CommitDetach(const ChangedObject& changed)
{
    // This throws, so nobody can get past the refusal by leaving out the validation.
    ValidateDetach(changed);
}

} // namespace Cindrel
