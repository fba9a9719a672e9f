#pragma once

#include "engine/core/Math.h"
#include "engine/jobs/Jobs.h"
#include "voxels/mesh/VoxelMeshBuild.h"

#include <memory>
#include <vector>

namespace Cindrel
{

/// Remembers the quads of a grid, so that after a change only the planes beside the changed cells are meshed anew:
///
///     cache.EnsureCreated(grid, true);
///     JobHandle meshed = cache.ScheduleBuild(grid, renderData, colliderData);
///     cache.MarkVoxelBoxDirty(min, max);        // at any time, also while a build runs
///
/// Marks and builds are made on the main thread, and each build is scheduled after the one before.
class VoxelMeshPlaneCache
{
public:
    /// From this share of dirty planes on, all are meshed anew.
    static constexpr float FullRebuildDirtyFraction = 0.4f;

    /// Keeps what it has when it was made for a grid of these sizes; otherwise everything is dirty.
    void EnsureCreated(const VoxelGrid& grid, bool withCollider);

    void MarkAllDirty();

    /// Both corners included. Nothing happens before the cache was created, or when a side is turned round.
    void MarkVoxelBoxDirty(Engine::IVec3 min, Engine::IVec3 max);

    /// `collider` is there when the cache was created so. Marks from now on count for the next build.
    Engine::JobHandle ScheduleBuild(const VoxelGrid& grid, std::shared_ptr<Engine::MeshData> render,
                                    std::shared_ptr<Engine::MeshData> collider, const Engine::JobHandle& after = {});

    /// Forgets everything: after a build that failed.
    void Reset() { *this = VoxelMeshPlaneCache(); }

private:
    std::vector<int> TakeDirtyPlanes();
    std::vector<VoxelMeshBuild::Range> CutIntoRanges(const std::vector<int>& planes) const;

    Engine::IVec3 size;
    std::vector<bool> dirty; // by number of the plane
    std::shared_ptr<VoxelPlaneQuads> render, collider;
};

} // namespace Cindrel
