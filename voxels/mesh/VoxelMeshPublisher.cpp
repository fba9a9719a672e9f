/*
 * Runs one loop at a time that makes meshes for as long as any is requested, and either shows the
 * result or gives it to the staged publications waiting for it. Request starts the loop or joins
 * it; ProcessRequests calls MakeMesh, whose result passes IsOvertaken and then HandOut. Version
 * counters tell which wishes a mesh answers, and a separate revision tells whether its cells are
 * still the present ones. Waiters may run as soon as they are answered, so state is settled first
 * and lists are copied before they are walked.
 */
#include "voxels/mesh/VoxelMeshPublisher.h"

#include "engine/async/Combine.h"
#include "engine/render/MeshRenderer.h"
#include "voxels/VoxelsContainer.h"
#include "voxels/grid/JobLatency.h"

namespace Cindrel
{

using namespace Engine;

VoxelMeshPublisher::VoxelMeshPublisher(VoxelsContainer& owner, VoxelColliderGenerationMode colliderMode,
                                       bool bakesInJobs)
    : owner(owner), collider(std::make_shared<VoxelCollider>(owner.Object(), colliderMode, bakesInJobs))
{}

void VoxelMeshPublisher::MarkChanged()
{
    // Makes IsUpToDate false until a mesh of this revision is shown. No mesh is requested here.
    revision++;
    scheduler->MarkAllPlanesDirty();
}

void VoxelMeshPublisher::MarkBoxChanged(IVec3 min, IVec3 max)
{
    revision++;
    scheduler->MarkVoxelBoxDirty(min, max);
}

void VoxelMeshPublisher::Stop()
{
    isStopped = true;
    // Without a request the loop in ProcessRequests ends after the mesh in hand.
    isRebuildRequested = isColliderUrgent = false;
    lifetime.Cancel();
    CancelStaged();
}

Task<> VoxelMeshPublisher::WhenIdle()
{
    if (isRebuilding) co_await Settle(rebuilding.GetTask());
}

void VoxelMeshPublisher::Resume()
{
    isStopped = false;
    // The old source stays cancelled, so new runs need tokens from a fresh one.
    lifetime = CancellationSource();
}

// ---- Wishes

Task<> VoxelMeshPublisher::Rebuild(bool wantsUrgentCollider)
{
    if (isStopped) return {};
    scheduler->MarkAllPlanesDirty();
    return staged.empty() ? Request(wantsUrgentCollider, true) : RebuildAfterStaged(wantsUrgentCollider);
}

Task<> VoxelMeshPublisher::RebuildAfterStaged(bool wantsUrgentCollider)
{
    // Holds back until the staged meshes are published or cancelled. Rebuild then checks again, as
    // others may have been staged or the publisher stopped in between.
    co_await JobLatency::WaitWhileAsync([this] { return !staged.empty() && !isStopped; });
    co_await Rebuild(wantsUrgentCollider);
}

Task<> VoxelMeshPublisher::Request(bool wantsUrgentCollider, bool isImmediate)
{
    rebuildRequestVersion++;
    if (isImmediate) immediateRequestVersion = rebuildRequestVersion;
    isRebuildRequested = true;
    isColliderUrgent |= wantsUrgentCollider;
    // The running loop sees the flag and goes round once more, so three requests during one mesh
    // cost one further mesh, and all callers share its task.
    if (isRebuilding) return rebuilding.GetTask();

    isRebuilding = true;
    rebuilding = CompletionSource<>();
    // Taken before the loop starts, because ProcessRequests moves the source away when it ends.
    const Task<> ended = rebuilding.GetTask();
    Forget(ProcessRequests());
    return ended;
}

Task<> VoxelMeshPublisher::ProcessRequests()
{
    std::exception_ptr failure;
    try
    {
        // The flag is cleared before the mesh is made, so a wish that arrives during the wait sets
        // it again and isn't lost.
        while (std::exchange(isRebuildRequested, false))
            co_await MakeMesh();
    }
    catch (...)
    {
        failure = std::current_exception();
    }
    isRebuilding = isRebuildRequested = false;
    // Also after a failure or a stop; otherwise HasShownAll would stay false and later clears
    // would be cancelled.
    shownRequestVersion = immediateRequestVersion; // or given up
    // A resumed waiter may call Request at once, which replaces the member, so the answer is given
    // through a local.
    CompletionSource<> ended = std::move(rebuilding);
    if (failure) Fail(failure);
    if (failure)
        ended.TrySetFailed(failure);
    else
        ended.TrySetResult();
}

// ---- One mesh

Task<> VoxelMeshPublisher::MakeMesh()
{
    // Versions and revision are read before the wait. If cells change from revision 5 to 6
    // meanwhile, the mesh is shown as 5 and IsUpToDate stays false.
    const std::uint64_t requestVersion = rebuildRequestVersion;
    const Token token = lifetime.GetToken();
    ReadyMesh made{{}, isColliderUrgent, owner->DataReplacementVersion(), revision};
    Task<GeneratedMeshes> run = scheduler->Run(owner->Data, token, TakeSpare(), collider, isColliderUrgent);
    owner->RegisterVoxelDataReadDependency(scheduler->PendingReadHandle());
    made.Meshes = co_await std::move(run);
    if (!IsOvertaken(made, requestVersion)) HandOut(std::move(made), requestVersion);
}

/// Nobody may see a mesh of another grid, and nobody wants one that a newer wish is about to replace.
bool VoxelMeshPublisher::IsOvertaken(const ReadyMesh& made, std::uint64_t requestVersion)
{
    if (isStopped || !made.Meshes.Render || made.DataVersion != owner->DataReplacementVersion())
    {
        CancelUpTo(requestVersion);
        return true;
    }
    // Staged meshes stay pending here, as the next mesh will serve them. This one was never shown
    // and can be overwritten.
    if (isRebuildRequested) spare = made.Meshes.Render;
    return isRebuildRequested;
}

void VoxelMeshPublisher::HandOut(ReadyMesh made, std::uint64_t requestVersion)
{
    isColliderUrgent = false;
    // An immediate wish is still open, so the mesh is shown directly, and staged ones up to this
    // version are cancelled.
    if (!HasShownAll())
    {
        shownRequestVersion = immediateRequestVersion;
        Show(made);
        CancelUpTo(requestVersion);
        return;
    }
    const auto mesh = std::make_shared<const ReadyMesh>(std::move(made));
    for (const Staged& waiting : std::vector(staged))
        if (waiting->Phase == Phase::Pending && !waiting->IsClear) MarkReady(*waiting, mesh);
}

/// A mesh that was shown before and that nobody else holds can be overwritten.
std::shared_ptr<Mesh> VoxelMeshPublisher::TakeSpare()
{
    std::shared_ptr<Mesh> taken = std::move(spare);
    // After the move a count of 1 means that this local is the only holder.
    return taken.use_count() == 1 ? taken : nullptr;
}

void VoxelMeshPublisher::Show(const ReadyMesh& mesh)
{
    collider->Follow(mesh.Meshes.Solid(), mesh.IsColliderUrgent);
    // The mesh shown until now becomes the spare. Should the same one be shown twice, spare and
    // shown share it, and TakeSpare refuses it by its count.
    spare = std::exchange(shown, mesh.Meshes).Render;
    owner->MeshFilter().Mesh = shown.Render;
    shownRevision = mesh.Revision;
}

void VoxelMeshPublisher::ShowNothing()
{
    // The revision starts at 1 and only rises, so 0 marks the object as out of date while a grid
    // exists. Without a grid, showing nothing is up to date.
    Show({.Revision = owner->Data.IsCreated() ? 0 : revision});
}

Task<> VoxelMeshPublisher::Adopt(GeneratedMeshes meshes)
{
    shown = meshes;
    owner->MeshFilter().Mesh = meshes.Render;
    shownRevision = revision;
    co_await collider->Prepare(meshes.Solid(), lifetime.GetToken());
    // Another mesh may have been shown during the wait, and the collider must not go back to this
    // one.
    if (!isStopped && shown.Render == meshes.Render) collider->Follow(meshes.Solid(), true);
}

GeneratedMeshes VoxelMeshPublisher::Shown() const
{
    const std::shared_ptr<Mesh>& seen = owner->MeshFilter().Mesh;
    // Someone else set the filter's mesh, so no collider mesh is known for it.
    return seen == shown.Render ? shown : GeneratedMeshes{seen, nullptr};
}

// ---- Staged meshes

MeshRebuildPublication VoxelMeshPublisher::StageRebuild(bool wantsUrgentCollider)
{
    if (!isRebuilding) CancelStaged();
    if (isStopped) return {};
    // Staged before the request, since Stage gives the version that Request is about to reach: at
    // 4 both come to 5. The loop must also find it in the list.
    const Staged made = Stage(false);
    (void)Request(wantsUrgentCollider, false);
    return MeshRebuildPublication(made);
}

MeshRebuildPublication VoxelMeshPublisher::StageClear()
{
    CancelStaged();
    if (isStopped) return {};
    const Staged made = Stage(true);
    rebuildRequestVersion++;
    Forget(PrepareClear(made));
    return MeshRebuildPublication(made);
}

VoxelMeshPublisher::Staged VoxelMeshPublisher::Stage(bool isClear)
{
    return staged.emplace_back(std::make_shared<StagedMesh>(
        StagedMesh{.Publisher = *this, .Version = rebuildRequestVersion + 1, .IsClear = isClear}));
}

Task<> VoxelMeshPublisher::PrepareClear(Staged clear)
{
    // The clear may be cancelled while a running mesh is awaited, hence the check of its phase
    // afterwards.
    co_await WhenIdle();
    if (clear->Phase != Phase::Pending) co_return;
    if (isStopped || !HasShownAll())
        Cancel(*clear);
    else
        MarkReady(*clear, nullptr);
}

void VoxelMeshPublisher::MarkReady(StagedMesh& staged, std::shared_ptr<const ReadyMesh> mesh)
{
    // Phase and mesh are set before the answer, because a resumed waiter may publish straight
    // away.
    staged.Phase = Phase::Ready;
    staged.Mesh = std::move(mesh);
    staged.Readiness.TrySetResult(true);
}

bool VoxelMeshPublisher::CanPublish(const StagedMesh& staged) const
{
    // Ask only for a ready one: apart from clears, Mesh is set between MarkReady and End alone.
    return !isStopped && (staged.IsClear || staged.Mesh->DataVersion == owner->DataReplacementVersion());
}

void VoxelMeshPublisher::Publish(StagedMesh& wanted)
{
    // Kept here because End resets wanted.Mesh, while the loop below still compares with it.
    const std::shared_ptr<const ReadyMesh> mesh = wanted.Mesh;
    std::exception_ptr failure;
    try
    {
        if (mesh)
            Show(*mesh);
        else
            ShowNothing();
    }
    catch (...)
    {
        failure = std::current_exception();
    }
    for (const Staged& other : std::vector(staged))
    {
        // Publications that share this mesh end together with it. A clear has no mesh and ends
        // alone.
        if (other.get() != &wanted && (!mesh || other->Mesh != mesh)) continue;
        other->Failure = failure;
        End(*other, failure ? Phase::Failed : Phase::Published);
    }
    if (failure) std::rethrow_exception(failure);
}

void VoxelMeshPublisher::Cancel(StagedMesh& cancelled)
{
    if (cancelled.Phase != Phase::Pending && cancelled.Phase != Phase::Ready) return;
    End(cancelled, Phase::Cancelled);
    cancelled.Readiness.TrySetResult(false);
}

void VoxelMeshPublisher::End(StagedMesh& ended, Phase phase)
{
    ended.Phase = phase;
    ended.Mesh.reset();
    // This may drop the list's last reference, so callers hold their own while they still use the
    // object.
    std::erase_if(staged, [&](const Staged& other) { return other.get() == &ended; });
}

void VoxelMeshPublisher::CancelUpTo(std::uint64_t requestVersion)
{
    for (const Staged& waiting : std::vector(staged))
        if (waiting->Version <= requestVersion) Cancel(*waiting);
}

void VoxelMeshPublisher::CancelStaged()
{
    if (HasShownAll()) isRebuildRequested = isColliderUrgent = false; // nobody waits for another mesh
    // Stage gives the next version and its callers raise the counter to it, so this covers
    // everything staged.
    CancelUpTo(rebuildRequestVersion);
}

void VoxelMeshPublisher::Fail(const std::exception_ptr& failure)
{
    for (const Staged& waiting : std::vector(staged))
    {
        // Ready ones already have their mesh and can still be published.
        if (waiting->Phase != Phase::Pending) continue;
        End(*waiting, Phase::Failed);
        waiting->Failure = failure;
        waiting->Readiness.TrySetFailed(failure);
    }
}

} // namespace Cindrel
