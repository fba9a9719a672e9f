/*
 * Brings the new meshes, detached objects and effects of a batch into view together, or falls back
 * to plain meshes. Execute prepares and stages everything, waits until it is ready, then validates
 * and publishes without another wait in between. Until the first commit all can be withdrawn
 * unseen; after it, a failure leaves what is already visible and marks the effects as failed.
 * Objects that vanish meanwhile are left out and don't stop the others.
 */
#include "voxels/damage/DestructionPublicationTransaction.h"

#include "engine/async/Combine.h"
#include "engine/core/Log.h"
#include "engine/core/ProfileScope.h"
#include "voxels/DestructibleVoxels.h"
#include "voxels/VoxelsContainer.h"

namespace Cindrel
{

using namespace Engine;

DestructionPublicationTransaction::DestructionPublicationTransaction(
    std::shared_ptr<IDamageGroup> group, std::shared_ptr<DestructionEffects> effects,
    std::shared_ptr<VoxelObserverCallbackQueue> observerCallbacks)
    : group(std::move(group)), effects(std::move(effects)), observerCallbacks(std::move(observerCallbacks))
{}

Task<bool> DestructionPublicationTransaction::Execute()
{
    bool isPublished = false;
    try
    {
        // Must come before Stage, which asks the prepared operations whether the new meshes need
        // current colliders.
        effects->Prepare();
        Stage();
        // Publish runs only if IsReady gave true. It doesn't suspend, so nothing can come between
        // its checks and its commits.
        isPublished = co_await IsReady() && Publish();
    }
    catch (const Cancelled&)
    {
        // The group has come to its end.
    }
    catch (...)
    {
        Log::Exception(std::current_exception(), meshes.empty() ? nullptr : meshes.front().Changed.Owner.Get());
    }
    if (isPublished) co_return true;
    // Staged work has to be withdrawn before ShowHoles stages new meshes for the same objects.
    // Effects count as failed only if committing had begun.
    Cancel(hasCommitted);
    co_await ShowHoles();
    co_return false;
}

// ---- Before anything is seen

void DestructionPublicationTransaction::Stage()
{
    const ProfileScope scope("Cindrel.Destruction.StageSourceMeshes");
    const bool needsColliders = effects->RequireCurrentColliders();
    for (const ChangedObject& changed : group->Changed())
    {
        if (!changed.Owner || changed.Owner->IsGone()) continue;
        VoxelsContainer& container = *changed.Owner->VoxelsContainer();
        // Prepared now, checked in IsValid and committed in PublishMeshes; Cancel takes it back if
        // the batch doesn't get that far.
        if (changed.Whole) changed.Owner->PrepareWholeContainerDetach();
        meshes.push_back(
            {changed, changed.Whole ? container.StageMeshClear() : container.StageMeshRebuild(needsColliders)});
    }
}

bool DestructionPublicationTransaction::SourceMesh::IsAvailable() const
{
    // Though it reads like a plain question, this also withdraws the mesh of an object that is
    // gone, so each loop that asks cleans up too.
    if (Changed.Owner && !Changed.Owner->IsGone()) return true;
    Publication.Cancel();
    return false;
}

Task<bool> DestructionPublicationTransaction::IsReady()
{
    const Token token = group->Lifetime();
    // If no object could be staged there is nothing to publish, and the answer is false from the
    // start.
    bool areReady = !meshes.empty();
    for (const SourceMesh& mesh : meshes)
    {
        const Outcome<bool> ready = co_await Settle(Abandonable(mesh.Publication.Readiness(), token));
        token.ThrowIfCancelled();
        if (!mesh.IsAvailable()) continue;
        if (ready.IsFailed()) Log::Exception(ready.Failure(), mesh.Changed.Owner.Get());
        // One mesh that isn't ready spoils the whole, but the loop still waits for the rest, so
        // that their failures are logged too.
        areReady &= ready.HasValue() && ready.Value();
    }
    // Effects have no say in the result: those that aren't ready are skipped singly, and the
    // meshes appear without them.
    if (areReady) co_await effects->WaitForReadiness(token);
    co_return areReady;
}

bool DestructionPublicationTransaction::IsValid() const
{
    bool areValid = true;
    for (const SourceMesh& mesh : meshes)
    {
        if (!mesh.IsAvailable()) continue;
        try
        {
            // No early return here: every object is checked, so that all problems get logged. The
            // checks for a detach report by throwing.
            areValid &= mesh.Publication.ValidateCanPublish();
            if (!mesh.Changed.Whole) continue;
            mesh.Changed.Owner->ValidatePreparedWholeContainerDetach();
            group->ValidateDetach(mesh.Changed);
        }
        catch (...)
        {
            Log::Exception(std::current_exception(), mesh.Changed.Owner.Get());
            areValid = false;
        }
    }
    return areValid;
}

// ---- The moment

bool DestructionPublicationTransaction::Publish()
{
    const ProfileScope scope("Cindrel.Destruction.PublishTransaction");
    // Drops unfit effects first; that alone doesn't stop the publication.
    effects->Validate();
    if (!IsValid() || group->Lifetime().IsCancelled()) return false;
    // Set before the first commit, so that an exception halfway through it already counts as
    // committed.
    hasCommitted = true;
    CommitDetaches();
    effects->Commit();
    if (!PublishMeshes()) return false;
    effects->Publish();
    return true;
}

void DestructionPublicationTransaction::CommitDetaches() const
{
    for (const SourceMesh& mesh : meshes)
    {
        if (!mesh.Changed.Whole || !mesh.IsAvailable()) continue;
        group->CommitDetach(mesh.Changed);
        mesh.Changed.Owner->VoxelsContainer()->Anchors().LoseAll(*observerCallbacks);
    }
}

bool DestructionPublicationTransaction::PublishMeshes() const
{
    for (const SourceMesh& mesh : meshes)
    {
        if (!mesh.IsAvailable()) continue;
        // Meshes before this one stay published. ShowHoles later passes over those that match
        // their data and replaces the others.
        if (!mesh.Publication.Publish()) return false;
        if (mesh.Changed.Whole) mesh.Changed.Owner->CommitWholeContainerDetach();
    }
    return true;
}

// ---- When it comes to nothing

void DestructionPublicationTransaction::Cancel(bool marksEffectsFailed)
{
    for (const SourceMesh& mesh : meshes)
    {
        mesh.Publication.Cancel();
        if (mesh.Changed.Whole && mesh.Changed.Owner) mesh.Changed.Owner->CancelWholeContainerDetach();
    }
    effects->Cancel(marksEffectsFailed);
}

/// The cells are gone whatever has failed, so nobody may see or touch them any longer.
Task<> DestructionPublicationTransaction::ShowHoles() const
{
    const std::span<const ChangedObject> changed = group->Changed();
    // Works on a copy, because the group's own list might change during the waits in the loop.
    for (const auto& [owner, whole] : std::vector(changed.begin(), changed.end()))
    {
        if (!owner || owner->IsGone()) continue;
        VoxelsContainer& container = *owner->VoxelsContainer();
        if (container.PublishedMeshMatchesData()) continue;
        // An object without cell data has nothing to build a mesh from, so its mesh is cleared.
        const MeshRebuildPublication plain =
            container.Data.IsCreated() ? container.StageMeshRebuild(true) : container.StageMeshClear();
        const Outcome<bool> ready = co_await Settle(Abandonable(plain.Readiness(), group->Lifetime()));
        const auto finish = [&] {
            // Settle has turned a failure into an outcome, so this always runs: publish if
            // possible, end the publication, and only then rethrow for the log. The loop then goes
            // on to the next object.
            if (ready.HasValue() && ready.Value()) plain.Publish();
            plain.Cancel(); // after a publication it does nothing
            if (ready.IsFailed()) ready.Rethrow();
        };
        LogErrors(finish, owner.Get());
    }
}

} // namespace Cindrel
