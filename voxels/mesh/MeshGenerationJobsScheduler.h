#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Task.h"
#include "engine/core/Living.h"
#include "voxels/mesh/GeneratedMeshes.h"
#include "voxels/mesh/VoxelCollider.h"
#include "voxels/mesh/VoxelMeshPlaneCache.h"

#include <memory>

namespace Cindrel
{

/// Turns the grid of one object into meshes, again and again, and remembers the planes that haven't changed.
class MeshGenerationJobsScheduler : public Engine::Living
{
public:
    /// Remembers nothing, and puts more workers on small grids: for objects that are meshed once.
    bool OneShot = false;

    /// Reads the grid in jobs, so nobody may write it before PendingReadHandle is complete. Overwrites `mesh`, or makes
    /// a new one without it. The collider says whether it wants a mesh of its own; an urgent one gets it with its solid
    /// form. Empty when the token was cancelled. One run at a time.
    Engine::Task<GeneratedMeshes> Run(VoxelGrid grid, Engine::Token token, std::shared_ptr<Engine::Mesh> mesh = {},
                                      std::shared_ptr<const VoxelCollider> collider = {},
                                      bool isColliderUrgent = false);

    /// The jobs of the last run that read its grid.
    const Engine::JobHandle& PendingReadHandle() const { return lastJobHandle; }

    void MarkAllPlanesDirty() { planeCache.MarkAllDirty(); }

    void MarkVoxelBoxDirty(Engine::IVec3 min, Engine::IVec3 max) { planeCache.MarkVoxelBoxDirty(min, max); }

private:
    void ScheduleJobs(const VoxelGrid& grid, const std::shared_ptr<Engine::MeshData>& render,
                      const std::shared_ptr<Engine::MeshData>& collider);

    VoxelMeshPlaneCache planeCache;
    Engine::JobHandle lastJobHandle;
    bool isRunInProgress = false;
};

} // namespace Cindrel
