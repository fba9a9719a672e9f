/*
 * Moves grids of cells into and out of a voxel object, whether they come from a model, a captured
 * baseline, serialized bytes, a pool or another object. ReplaceData, FillRuntimeData and
 * PrepareTransferredData all put the new grid in place through AssignData, and ReleaseData gives
 * it up. Because loading waits, lastLoad serves as a ticket: a load keeps its number and gives up
 * when it finds a higher one afterwards. Mesh and anchors depend on the cells, so they are dealt
 * with once the grid has changed.
 */
#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/core/ProfileScope.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/SceneObject.h"
#include "voxels/VoxModelAsset.h"
#include "voxels/VoxelRuntimeStateTransfer.h"
#include "voxels/VoxelsContainer.h"
#include "voxels/mesh/VoxelMeshPublisher.h"

// How a voxel object gets its cells, loses them and hands them on.

namespace Cindrel
{

using namespace Engine;

// ---- Loading

void VoxelsContainer::Start()
{
    // An object filled from a pool or by a hand-over has its cells before it wakes; loading the
    // model now would overwrite them.
    if (isInitialized) return;
    if (asset)
        Forget(LoadAtStart());
    else
        Log::Error("VoxelsContainer on " + Name() + " requires a VoxModelAsset.", this);
}

Task<> VoxelsContainer::LoadAtStart()
{
    // Nobody awaits this task, so Settle turns a failure into a value that can be logged here.
    const Outcome<> loaded = co_await Settle(LoadAssetData(!updateMeshFilterOnStart));
    if (isDestroyed || loaded.IsCancelled()) co_return;
    if (loaded.IsFailed())
    {
        const std::string sentence =
            "VoxelsContainer on " + Name() + " has no voxels: " + DescribeError(loaded.Failure());
        Log::Exception(std::make_exception_ptr(Error(sentence, loaded.Failure())), this);
        co_return;
    }
    // A load that was overtaken ends without an error, perhaps before there is a grid, so the flag
    // follows the grid and not the outcome.
    isInitialized = Data.IsCreated();
}

/// An object that was given a mesh may keep it, every other one takes that of its model.
Task<> VoxelsContainer::LoadAssetData(bool keepsMesh)
{
    if (!asset) throw InvalidOperationError("VoxelsContainer requires a VoxModelAsset.");
    const std::uint64_t load = ++lastLoad;
    const std::shared_ptr<VoxModelAsset> model = asset;
    std::shared_ptr<Mesh> shown = keepsMesh ? MeshFilter().Mesh : nullptr;
    SharedVoxelData shared = co_await model->ShareDataAsync();
    // AssignData and ResetRuntimeDataAsync raise lastLoad too. With ticket 4, a reset during the
    // wait makes it 5, and the model's cells are dropped instead of filling an emptied object.
    if (isDestroyed || load != lastLoad) co_return;
    // Taken out first, because the order in which arguments are evaluated isn't fixed and `shared`
    // is moved in the same call.
    const VoxelGrid grid = shared.Grid();
    co_await ReplaceData(grid, false, std::move(shared));
    if (!IsDataShared()) co_return co_await RebuildMesh(true); // somebody was quick to change it
    // A kept mesh without content counts as none. The collider is looked up for whichever mesh is
    // chosen.
    if (!shown || shown->IsEmpty()) shown = model->ImportedMesh();
    co_await Meshes().Adopt({shown, model->ColliderOf(shown)});
}

Task<> VoxelsContainer::Reload()
{
    if (runtimeBaseline)
        co_await ReplaceData(runtimeBaseline->Restore(), true);
    else
        co_await LoadAssetData(false);
    isInitialized = Data.IsCreated();
}

Task<> VoxelsContainer::Deserialize(std::string bytes, bool rebuildMesh)
{
    // Decoding ends before ReplaceData begins, so bytes that can't be decoded leave the present
    // cells alone.
    co_await ReplaceData(VoxDataCodec::Decode(bytes), rebuildMesh);
}

std::string VoxelsContainer::Serialize() const
{
    return VoxDataCodec::Encode(Data, VoxDataCompression::GZip);
}

void VoxelsContainer::CaptureRuntimeBaseline()
{
    if (!Data.IsCreated())
        throw InvalidOperationError("Runtime voxel data must be initialized before its baseline is captured.");
    const ProfileScope scope("Cindrel.RuntimeStateTransfer.CaptureBaseline");
    runtimeBaseline = std::make_shared<RuntimeVoxelBaseline>(RuntimeVoxelBaseline::Capture(Data));
}

// ---- Replacing

/// The one way by which another grid becomes Data.
Task<> VoxelsContainer::ReplaceData(VoxelGrid loadedData, bool rebuildMesh, SharedVoxelData loadedDataSource)
{
    // Staged meshes show the cells that are about to go.
    Meshes().CancelStaged();
    if (incomingTransfer)
    {
        // The reset drops the baseline, but a replacement has to keep it for the next Reload.
        const auto baseline = runtimeBaseline;
        const Task<> emptied = ResetRuntimeDataAsync();
        // Drawn after the reset has begun, since that raises lastLoad itself: from 5, the reset
        // makes 6 and this ticket is 7. Whoever makes it 8 during the wait wins, and neither
        // baseline nor cells are put back.
        const std::uint64_t load = ++lastLoad;
        co_await emptied;
        if (load != lastLoad) co_return;
        runtimeBaseline = baseline;
    }
    // The hand-over was promised the old cells, which stop being this object's here.
    if (outgoingTransfer) outgoingTransfer->Cancel();
    if (isDestroyed) co_return;
    AssignData(std::move(loadedData), std::move(loadedDataSource));
    MarkVoxelDataMutated();
    // An empty task stands for no rebuild. Anchors are checked when the rebuild has ended, against
    // the grid that is then in place.
    co_await Finally(rebuildMesh ? RebuildMesh(true) : Task<>(), [this] { ValidateAnchors(); });
}

// Without a source the grid counts as the object's own, since IsDataShared needs sharedData.
// Raising lastLoad makes loads that still wait give up. Listeners hear nothing yet: that is left
// to the caller.
void VoxelsContainer::AssignData(VoxelGrid data, SharedVoxelData source)
{
    Data = std::move(data);
    sharedData = std::move(source);
    readers = {}; // they hold the old cells
    dataReplacementVersion++;
    lastLoad++;
    if (meshes) meshes->MarkChanged();
}

void VoxelsContainer::ReleaseData()
{
    Data = {};
    sharedData = {};
    readers = {};
    isInitialized = false;
}

// Can be called again while it runs. Later callers wait frame by frame for the first one, and
// still raise lastLoad so that loads begun in between give up.
Task<> VoxelsContainer::ResetRuntimeDataAsync()
{
    lastLoad++;
    if (isRuntimeResetting)
    {
        while (isRuntimeResetting && !isDestroyed)
            co_await NextFrame();
        co_return;
    }
    isRuntimeResetting = true;
    // Mesh work has to come to rest before the grid it was made from is released.
    Meshes().Stop();
    co_await Meshes().WhenIdle();
    if (isDestroyed) co_return;

    // Chosen while incomingTransfer is still set; once that is gone, the object's own queue would
    // be picked and the transfer's would miss the lost anchors.
    const auto [callbacks, drains] = LifecycleCallbacks();
    if (outgoingTransfer) outgoingTransfer->Cancel();
    if (incomingTransfer) incomingTransfer->Cancel();
    Meshes().ShowNothing();
    ReleaseData();
    runtimeBaseline.reset();
    MarkVoxelDataMutated();
    anchors.LoseAll(*callbacks);
    Meshes().Resume();
    isRuntimeResetting = false;
    // Comes last, so that observers meet an object that is empty and no longer resetting.
    if (drains) callbacks->Drain();
}

// ---- Objects from a pool

Task<> VoxelsContainer::InitializeRuntimeDataAsync(VoxelGrid ownedData)
{
    if (!ownedData.IsCreated()) throw ArgumentError("Runtime voxel data must be created.", "ownedData");
    if (Object().IsActive())
        throw InvalidOperationError("Runtime voxel data must be initialized while the pooled object is inactive.");
    // The outcome is kept because co_await isn't allowed in a catch block. A failed or cancelled
    // filling first empties the object, and then the caller gets the error.
    const Outcome<> filled = co_await Settle(FillRuntimeData(std::move(ownedData)));
    if (!filled.HasValue()) co_await ResetRuntimeDataAsync();
    filled.Rethrow();
}

Task<> VoxelsContainer::FillRuntimeData(VoxelGrid ownedData)
{
    // The reset waits, so the object may have been destroyed by the time it returns.
    if (Data.IsCreated() || isInitialized) co_await ResetRuntimeDataAsync();
    if (isDestroyed) co_return;
    AssignData(std::move(ownedData));
    MarkVoxelDataMutated();
    isInitialized = true;
    co_await Finally(RebuildMesh(true), [this] { ValidateAnchors(); });
}

// ---- Hand-over

std::shared_ptr<VoxelRuntimeStateTransfer>
VoxelsContainer::CreateRuntimeStateTransfer(bool meshMatchesCurrentData,
                                            std::shared_ptr<VoxelObserverCallbackQueue> observerCallbacks)
{
    const ProfileScope scope("Cindrel.RuntimeStateTransfer.Prepare");
    if (isDestroyed || isRuntimeResetting || !Data.IsCreated())
        throw InvalidOperationError("Runtime voxel data is not available for ownership transfer.");
    if (incomingTransfer || outgoingTransfer)
        throw InvalidOperationError("The container already participates in a runtime-state transfer.");
    // A shared grid is also used by others, so the object needs its own before it can give one
    // away.
    EnsureExclusiveData();
    GeneratedMeshes shown = Meshes().Shown();
    // The mesh goes along if the caller vouches for it, it has content and no rebuild is running.
    // Otherwise the set stays empty, and the taker makes its own mesh in PrepareTransferredData.
    if (!meshMatchesCurrentData || !shown.Render || shown.Render->IsEmpty() || Meshes().IsRebuilding()) shown = {};
    outgoingTransfer = std::make_shared<VoxelRuntimeStateTransfer>(*this, shown, std::move(observerCallbacks));
    return outgoingTransfer;
}

Task<> VoxelsContainer::InitializeRuntimeStateTransferAsync(std::shared_ptr<VoxelRuntimeStateTransfer> transfer)
{
    if (!transfer) throw ArgumentNullError("transfer");
    if (Object().IsActive())
        throw InvalidOperationError("Runtime voxel data must be initialized while the target object is inactive.");
    if (Data.IsCreated() || isInitialized || incomingTransfer || outgoingTransfer) co_await ResetRuntimeDataAsync();
    const Outcome<> prepared = co_await Settle(PrepareTransferredData(std::move(transfer)));
    if (!prepared.HasValue()) co_await ResetRuntimeDataAsync();
    prepared.Rethrow();
}

Task<> VoxelsContainer::PrepareTransferredData(std::shared_ptr<VoxelRuntimeStateTransfer> transfer)
{
    // Checked here and not before the reset, because that waits and the state may change
    // meanwhile.
    if (isDestroyed || isRuntimeResetting)
        throw InvalidOperationError("A destroyed or resetting container cannot receive runtime state.");
    if (incomingTransfer || outgoingTransfer)
        throw InvalidOperationError("The target already participates in a runtime-state transfer.");
    const VoxelGrid data = transfer->ClaimData(*this);
    // Set before anything waits, so that ForgetTransfer recognises the transfer if it is cancelled
    // during the mesh work. The cells go in by AssignData, as ReplaceData would take this very
    // transfer for an obstacle and reset the object.
    incomingTransfer = transfer;
    AssignData(data);
    isInitialized = true;
    co_await (transfer->meshes.Render ? Meshes().Adopt(transfer->meshes) : RebuildMesh(true));
    transfer->MarkTargetPrepared(*this);
}

/// The source side: the taker has a handle on the cells already. The old mesh stays until it is cleared.
void VoxelsContainer::GiveDataAway(VoxelsContainer& taker)
{
    outgoingTransfer.reset();
    // Must precede ReleaseData, which clears `readers`. Jobs of the old owner may still read these
    // cells, and the taker has to wait for them before it writes.
    taker.RegisterVoxelDataReadDependency(readers);
    ReleaseData();
    if (meshes) meshes->MarkChanged();
}

void VoxelsContainer::TakeTransferredData()
{
    const auto [callbacks, drains] = LifecycleCallbacks();
    // The member is empty before observers run, while the local keeps the transfer alive to the
    // end.
    const std::shared_ptr<VoxelRuntimeStateTransfer> taken = std::move(incomingTransfer);
    anchors.ValidateAgainstAssignedData(*callbacks);
    if (drains) callbacks->Drain();
}

void VoxelsContainer::ForgetTransfer(const VoxelRuntimeStateTransfer& cancelled)
{
    if (outgoingTransfer.get() == &cancelled) outgoingTransfer.reset();
    if (incomingTransfer.get() != &cancelled) return;
    incomingTransfer.reset();
    ReleaseData();
    // The cells are gone already; the reset clears mesh, baseline and anchors. One that is running
    // does this anyway.
    if (!isRuntimeResetting && !isDestroyed) Forget(ResetRuntimeDataAsync(), this);
}

void VoxelsContainer::ValidateWholeDetachWithoutTransfer(const VoxelRuntimeStateTransfer* transfer) const
{
    if (incomingTransfer)
        throw InvalidOperationError("A container receiving runtime state cannot commit a whole detach.");
    if (outgoingTransfer && outgoingTransfer.get() != transfer)
        throw InvalidOperationError("The whole detach does not match the pending runtime-state transfer.");
}

void VoxelsContainer::CommitWholeDetachWithoutTransfer(const VoxelRuntimeStateTransfer* transfer)
{
    // Throws before anything is changed.
    ValidateWholeDetachWithoutTransfer(transfer);
    const ProfileScope scope("Cindrel.RuntimeStateTransfer.Commit");
    if (outgoingTransfer) outgoingTransfer->Dispose();
    ReleaseData();
    MarkVoxelDataMutated();
}

// ---- Anchors

std::pair<std::shared_ptr<VoxelObserverCallbackQueue>, bool> VoxelsContainer::LifecycleCallbacks() const
{
    // A transfer's queue belongs to whoever supplied it, so the caller must not drain it.
    if (incomingTransfer && incomingTransfer->observerCallbacks) return {incomingTransfer->observerCallbacks, false};
    return {lifecycleCallbacks, true};
}

void VoxelsContainer::ValidateAnchors()
{
    if (anchors.IsEmpty()) return;
    const auto [callbacks, drains] = LifecycleCallbacks();
    anchors.ValidateAgainstAssignedData(*callbacks);
    if (drains) callbacks->Drain();
}

} // namespace Cindrel
