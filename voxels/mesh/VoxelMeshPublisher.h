#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/CompletionSource.h"
#include "engine/core/Ref.h"
#include "voxels/mesh/GeneratedMeshes.h"
#include "voxels/mesh/MeshGenerationJobsScheduler.h"
#include "voxels/mesh/MeshRebuildPublication.h"
#include "voxels/mesh/VoxelCollider.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace Cindrel
{

class VoxelsContainer;

/// A mesh that is ready to be shown.
struct ReadyMesh
{
    GeneratedMeshes Meshes;
    bool IsColliderUrgent = false;
    std::uint64_t DataVersion = 0; // of the grid that it was made from
    std::uint64_t Revision = 0;    // of the cells in it
};

/// What stands behind a MeshRebuildPublication.
struct StagedMesh
{
    enum class PublicationPhase
    {
        Pending,
        Ready,
        Published,
        Cancelled,
        Failed
    };

    Engine::Ref<class VoxelMeshPublisher> Publisher;
    std::uint64_t Version = 0; // of the request that it belongs to
    bool IsClear = false;
    PublicationPhase Phase = PublicationPhase::Pending;
    std::shared_ptr<const ReadyMesh> Mesh; // once it is ready, except for a clear; others may hold the same
    std::exception_ptr Failure;
    Engine::CompletionSource<bool> Readiness;
};

/// Turns the grid of a voxel object into the mesh that it shows, and keeps its collider in step. A mesh can be wanted
/// at once, or staged: made ready and held back. All wishes that come while a mesh is being made are served together by
/// the next one, and one for an immediate mesh overtakes the staged ones.
class VoxelMeshPublisher : public Engine::Living
{
public:
    VoxelMeshPublisher(VoxelsContainer& owner, VoxelColliderGenerationMode colliderMode, bool bakesInJobs);

    /// Meshes everything anew, and ends when no mesh is wanted any more.
    Engine::Task<> Rebuild(bool wantsUrgentCollider);

    MeshRebuildPublication StageRebuild(bool wantsUrgentCollider);
    MeshRebuildPublication StageClear();
    void CancelStaged();

    /// Shows a mesh that was made elsewhere and fits the grid.
    Engine::Task<> Adopt(GeneratedMeshes meshes);
    void ShowNothing();

    /// What the object shows, whoever made it.
    GeneratedMeshes Shown() const;

    // Cells were changed, all of them or those in a box:
    void MarkChanged();
    void MarkBoxChanged(Engine::IVec3 min, Engine::IVec3 max);

    /// The shown mesh is that of the present cells.
    bool IsUpToDate() const { return shownRevision == revision; }

    /// No mesh that was wanted at once is still missing.
    bool HasShownAll() const { return shownRequestVersion >= immediateRequestVersion; }

    bool IsRebuilding() const { return isRebuilding; }

    void SetOneShot(bool value) { scheduler->OneShot = value; }

    /// Cancels everything. Until Resume there will be no new mesh.
    void Stop();
    void Resume();

    /// Until no mesh is being made. Never fails.
    Engine::Task<> WhenIdle();

private:
    friend class MeshRebuildPublication;
    using Phase = StagedMesh::PublicationPhase;
    using Staged = std::shared_ptr<StagedMesh>;

    Engine::Task<> RebuildAfterStaged(bool wantsUrgentCollider);
    Engine::Task<> Request(bool wantsUrgentCollider, bool isImmediate);
    Engine::Task<> ProcessRequests();
    Engine::Task<> MakeMesh();
    bool IsOvertaken(const ReadyMesh& made, std::uint64_t requestVersion);
    void HandOut(ReadyMesh made, std::uint64_t requestVersion);
    std::shared_ptr<Engine::Mesh> TakeSpare();
    void Show(const ReadyMesh& mesh);

    Staged Stage(bool isClear);
    Engine::Task<> PrepareClear(Staged clear);
    void MarkReady(StagedMesh& staged, std::shared_ptr<const ReadyMesh> mesh);
    void Fail(const std::exception_ptr& failure);
    bool CanPublish(const StagedMesh& staged) const;
    void Publish(StagedMesh& staged);
    void Cancel(StagedMesh& staged);
    void CancelUpTo(std::uint64_t requestVersion);
    void End(StagedMesh& staged, Phase phase);

    Engine::Ref<VoxelsContainer> owner;
    std::shared_ptr<VoxelCollider> collider;
    std::shared_ptr<MeshGenerationJobsScheduler> scheduler = std::make_shared<MeshGenerationJobsScheduler>();

    GeneratedMeshes shown; // the last one made here
    std::shared_ptr<Engine::Mesh> spare;
    std::vector<Staged> staged; // those that are pending or ready, in their order

    Engine::CancellationSource lifetime;
    Engine::CompletionSource<> rebuilding; // answered when no mesh is wanted any more
    bool isRebuilding = false, isStopped = false;
    bool isRebuildRequested = false, isColliderUrgent = false;

    std::uint64_t rebuildRequestVersion = 0;
    std::uint64_t immediateRequestVersion = 0;     // the latest that wanted its mesh at once
    std::uint64_t shownRequestVersion = 0;         // the latest of these that has it
    std::uint64_t revision = 1, shownRevision = 0; // of the cells
};

} // namespace Cindrel
