/*
 * Runs one meshing at a time for an object: jobs fill fresh mesh data, Run waits for them and then
 * applies the result to the render mesh. lastJobHandle links the runs, since each build is
 * scheduled after the jobs of the one before, even one whose caller gave up.
 */
#include "voxels/mesh/MeshGenerationJobsScheduler.h"

#include "engine/core/Errors.h"
#include "engine/core/ProfileScope.h"
#include "voxels/grid/JobLatency.h"
#include "voxels/mesh/VoxelMeshGenerationPipeline.h"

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
                                                       std::shared_ptr<const VoxelCollider> collider,
                                                       bool isColliderUrgent)
{
    if (isRunInProgress) throw InvalidOperationError("Concurrent mesh generation is not supported by this scheduler.");
    isRunInProgress = true;

    struct End
    {
        bool& isRunInProgress;

        // Runs on each way out, be it a result, a cancellation or an exception; with the flag left
        // set, all later runs would be refused.
        ~End() { isRunInProgress = false; }
    } const end{isRunInProgress};

    const auto render = std::make_shared<MeshData>();
    const auto solid = collider && collider->UsesMesh() ? std::make_shared<MeshData>() : nullptr;
    try
    {
        ScheduleJobs(grid, render, solid);
        // The bake follows the meshing but isn't kept in lastJobHandle, so PendingReadHandle
        // doesn't make writers of the grid wait for it.
        const JobHandle made = solid && isColliderUrgent ? collider->Bake(solid, lastJobHandle) : lastJobHandle;
        co_await JobLatency::WaitAsync(made, token);
        if (token.IsCancelled()) co_return {}; // the jobs run on, and the next ones follow them
        const ProfileScope scope("Cindrel.Mesh.CompleteJob");
        made.Complete();
    }
    catch (...)
    {
        // Drops the planes that the failed jobs may have left half updated, and the handle, so
        // that the next run doesn't follow those jobs.
        planeCache.Reset();
        lastJobHandle = {};
        throw;
    }

    const ProfileScope scope("Cindrel.Mesh.Apply");
    if (!mesh) mesh = std::make_shared<Mesh>("Voxels");
    mesh->Apply(render);
    // The collider's mesh is a new one each time, whereas a given render mesh is overwritten in
    // place.
    co_return {mesh, solid ? std::make_shared<Mesh>("Voxel collider", solid) : nullptr};
}

} // namespace Cindrel
