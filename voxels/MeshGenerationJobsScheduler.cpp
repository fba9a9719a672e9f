/*
 * Schedules the jobs that turn a voxel grid into mesh data, waits for them in a coroutine and
 * applies the result to a mesh. `Run` hands fresh MeshData to `ScheduleJobs`, which goes through
 * the lasting `planeCache` or, with OneShot, through a single pipeline run. `lastJobHandle`
 * outlives a run and chains new jobs behind the earlier ones, while `isRunInProgress` keeps runs
 * from overlapping.
 */
#include "voxels/MeshGenerationJobsScheduler.h"

#include "engine/core/Errors.h"
#include "engine/core/ProfileScope.h"
#include "voxels/JobLatency.h"
#include "voxels/VoxelMeshGenerationPipeline.h"

namespace Cindrel
{

using namespace Engine;

void MeshGenerationJobsScheduler::ScheduleJobs(const VoxelGrid& grid, const std::shared_ptr<MeshData>& render,
                                               const std::shared_ptr<MeshData>& collider)
{
    if (!OneShot)
    {
        planeCache.EnsureCreated(grid, collider != nullptr);
        lastJobHandle = planeCache.ScheduleBuild(grid, render, collider, lastJobHandle);
        return;
    }
    std::vector<VoxelMeshBuild::Output> outputs{{render}};
    if (collider) outputs.push_back({collider, true});
    lastJobHandle = VoxelMeshGenerationPipeline::Schedule(grid, std::move(outputs), VoxelMeshGenerationPolicy::OneShot,
                                                          lastJobHandle);
}

Task<GeneratedMeshes> MeshGenerationJobsScheduler::Run(VoxelGrid grid, Token token, std::shared_ptr<Mesh> mesh,
                                                       bool withCollider)
{
    if (isRunInProgress) throw InvalidOperationError("Concurrent mesh generation is not supported by this scheduler.");
    isRunInProgress = true;

    // Clears the flag on each way out, cancellation and exceptions included. It comes after the
    // check above, so a refused second call leaves the flag of the running one alone.
    struct End
    {
        bool& isRunInProgress;

        ~End() { isRunInProgress = false; }
    } const end{isRunInProgress};

    const auto render = std::make_shared<MeshData>();
    const auto collider = withCollider ? std::make_shared<MeshData>() : nullptr;
    try
    {
        ScheduleJobs(grid, render, collider);
        co_await JobLatency::WaitAsync(lastJobHandle, token);
        if (token.IsCancelled()) co_return {}; // the jobs run on, and the next ones follow them
        const ProfileScope scope("Cindrel.Mesh.CompleteJob");
        lastJobHandle.Complete();
    }
    catch (...)
    {
        // After a failure neither the cache nor the handle is kept, so the next run doesn't build
        // on failed jobs.
        planeCache.Reset();
        lastJobHandle = {};
        throw;
    }

    const ProfileScope scope("Cindrel.Mesh.Apply");
    if (!mesh) mesh = std::make_shared<Mesh>("Voxels");
    mesh->Apply(render);
    co_return {mesh, collider ? std::make_shared<Mesh>("Voxel collider", collider) : nullptr};
}

} // namespace Cindrel
