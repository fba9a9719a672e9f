/*
 * Keeps a dirty flag for each plane of a grid, numbered x planes first, then y, then z, along with
 * the quads of earlier builds. EnsureCreated has to come first, as it sizes the flags and makes
 * the quad stores. ScheduleBuild then takes the dirty planes, cuts them into ranges and passes
 * them with the stores to a VoxelMeshBuild.
 */
#include "voxels/mesh/VoxelMeshPlaneCache.h"

#include "voxels/mesh/VoxelMeshGenerationPipeline.h"

#include <algorithm>

namespace Cindrel
{

using namespace Engine;

namespace
{

constexpr int MaxBuckets = 8;

} // namespace

void VoxelMeshPlaneCache::EnsureCreated(const VoxelGrid& grid, bool withCollider)
{
    if (render && size == grid.Size() && withCollider == (collider != nullptr)) return;
    VoxelQuad::CheckAxisSizes(grid.SizeX, grid.SizeY, grid.SizeZ);
    size = grid.Size();
    // The new quad stores hold nothing yet, so every plane has to be meshed once.
    dirty.assign(VoxelPlaneOrder(grid).Count(), true);
    render = std::make_shared<VoxelPlaneQuads>();
    collider = withCollider ? std::make_shared<VoxelPlaneQuads>() : nullptr;
}

void VoxelMeshPlaneCache::MarkAllDirty()
{
    dirty.assign(dirty.size(), true);
}

void VoxelMeshPlaneCache::MarkVoxelBoxDirty(IVec3 min, IVec3 max)
{
    if (!render || max.x < min.x || max.y < min.y || max.z < min.z) return;
    int first = 0;
    for (int axis = 0; axis < 3; axis++)
    {
        // Cell c lies between planes c and c + 1, so cells 1 to 2 dirty planes 1, 2 and 3. The box
        // is clipped to the grid first, which keeps the index within this axis.
        for (int plane = std::max(min[axis], 0); plane <= std::min(max[axis], size[axis] - 1) + 1; plane++)
            dirty[first + plane] = true;
        first += size[axis] + 1;
    }
}

std::vector<int> VoxelMeshPlaneCache::TakeDirtyPlanes()
{
    const auto count = static_cast<float>(std::ranges::count(dirty, true));
    // A 64 x 64 x 64 grid has 195 planes, so from 78 dirty ones on all are taken.
    const bool takesAll = FullRebuildDirtyFraction * static_cast<float>(dirty.size()) <= count;
    std::vector<int> planes;
    for (int plane = 0; plane < static_cast<int>(dirty.size()); plane++)
        if (takesAll || dirty[plane]) planes.push_back(plane);
    // Cleared when the build is scheduled, not when it ends, so that a later mark survives for the
    // next build. A failed build therefore can't be repeated from the flags, and needs Reset.
    dirty.assign(dirty.size(), false);
    return planes;
}

std::vector<VoxelMeshBuild::Range> VoxelMeshPlaneCache::CutIntoRanges(const std::vector<int>& planes) const
{
    const int count = static_cast<int>(planes.size());
    // A full list equals the plane numbers themselves, so the ranges for whole grids fit it.
    if (planes.size() == dirty.size())
    {
        const auto plan =
            VoxelMeshGenerationPipeline::ResolvePolicy(size.x, size.y, size.z, VoxelMeshGenerationPolicy::Adaptive);
        return VoxelMeshGenerationPipeline::BuildRanges(size.x, size.y, size.z, plan.Ranges);
    }
    // There is at least one bucket, so an empty list gives one empty range. Ten planes in 4
    // buckets start at 0, 2, 5 and 7, with sizes 2, 3, 2 and 3.
    const int buckets = std::clamp(std::min(Jobs::WorkerCount(), MaxBuckets), 1, std::max(count, 1));
    std::vector<VoxelMeshBuild::Range> ranges;
    for (int i = 0; i < buckets; i++)
        ranges.push_back({count * i / buckets, count * (i + 1) / buckets - count * i / buckets});
    return ranges;
}

JobHandle VoxelMeshPlaneCache::ScheduleBuild(const VoxelGrid& grid, std::shared_ptr<MeshData> renderData,
                                             std::shared_ptr<MeshData> colliderData, const JobHandle& after)
{
    std::vector<VoxelMeshBuild::Output> outputs{{std::move(renderData), false, render}};
    if (collider) outputs.push_back({std::move(colliderData), true, collider});
    std::vector<int> planes = TakeDirtyPlanes();
    // Cut before the list is moved into the build.
    auto ranges = CutIntoRanges(planes);
    return std::make_shared<VoxelMeshBuild>(grid, std::move(planes), std::move(ranges), std::move(outputs))
        ->Schedule(after);
}

} // namespace Cindrel
