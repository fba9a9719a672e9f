/*
 * Plans how the meshing of a grid is cut into ranges of planes, and hands the cut to a
 * VoxelMeshBuild. ResolvePolicy turns a policy and the grid's sizes into a number of ranges, which
 * BuildRanges deals out to the axes. Both go through CalculateAxisRangeCounts, so the scratch
 * memory that was budgeted is that of the ranges really made. Run skips the planning and takes one
 * range, while GenerateMesh schedules a build and waits for it.
 */
#include "voxels/mesh/VoxelMeshGenerationPipeline.h"

#include <algorithm>
#include <array>
#include <numeric>

namespace Cindrel
{

using namespace Engine;
using Policy = VoxelMeshGenerationPolicy;

namespace
{

constexpr std::int64_t AdaptiveParallelVoxelThreshold = 262'144;
constexpr std::int64_t OneShotParallelVoxelThreshold = 4'096;
constexpr std::int64_t MaximumParallelScratchBytes = 16'777'216;
constexpr std::int64_t ScratchBytesPerCell = 12;

/// A grid as the planner sees it.
struct Shape
{
    // A row of n cells has n + 1 planes, the outer two included. An area is the number of cells in
    // one layer across that axis.
    Shape(std::int64_t x, std::int64_t y, std::int64_t z)
        : Planes{static_cast<int>(x + 1), static_cast<int>(y + 1), static_cast<int>(z + 1)}, Areas{y * z, x * z, x * y},
          Voxels(x * y * z)
    {}

    int AllPlanes() const { return Planes[0] + Planes[1] + Planes[2]; }

    std::array<int, 3> Planes;
    std::array<std::int64_t, 3> Areas;
    std::int64_t Voxels;
};

/// One range each at least; every further one goes to the axis whose largest range has most to do.
std::array<int, 3> CalculateAxisRangeCounts(const Shape& shape, int count)
{
    // With 4 x 4 x 4 cells and a count of 5, each axis starts with work 16 * 5 = 80. The tie goes
    // to x, the next range to y, and the result is {2, 2, 1}.
    std::array<int, 3> ranges{1, 1, 1};
    for (int given = 3; given < count; given++)
    {
        int busiest = -1;
        std::int64_t most = -1;
        for (int axis = 0; axis < 3; axis++)
        {
            // An axis with one range for each plane can't be cut further. Once that holds for all
            // three, the loop ends and the sum stays below count.
            if (ranges[axis] == shape.Planes[axis]) continue;
            const std::int64_t work = shape.Areas[axis] * ((shape.Planes[axis] + ranges[axis] - 1) / ranges[axis]);
            if (work > most) busiest = axis;
            most = std::max(most, work);
        }
        if (busiest < 0) break;
        ranges[busiest]++;
    }
    return ranges;
}

std::int64_t CalculateScratchBytes(const Shape& shape, int count)
{
    // Each range is charged one layer of cells across its axis.
    const std::array<int, 3> ranges = CalculateAxisRangeCounts(shape, count);
    return ScratchBytesPerCell * (ranges[0] * shape.Areas[0] + ranges[1] * shape.Areas[1] + ranges[2] * shape.Areas[2]);
}

int WantedRanges(Policy policy)
{
    // Three is the least for any parallel policy, since no range may span two axes.
    const int workers = std::max(1, Jobs::WorkerCount());
    switch (policy)
    {
    case Policy::ThreeAxis:
        return 3;
    case Policy::HalfWorkers:
        return std::max(3, (workers + 1) / 2);
    case Policy::TwoPerWorker:
        return std::max(3, 2 * workers);
    default:
        return std::max(3, workers);
    }
}

} // namespace

VoxelMeshGenerationPipeline::Plan VoxelMeshGenerationPipeline::ResolvePolicy(int sizeX, int sizeY, int sizeZ,
                                                                             Policy requested)
{
    constexpr Plan sequential{Policy::Sequential, 1};
    const Shape shape(sizeX, sizeY, sizeZ);
    if (requested == Policy::Sequential ||
        (requested == Policy::Adaptive && shape.Voxels < AdaptiveParallelVoxelThreshold) ||
        (requested == Policy::OneShot && shape.Voxels < OneShotParallelVoxelThreshold))
        return sequential;

    const bool isFree = requested == Policy::Adaptive || requested == Policy::OneShot;
    const Policy policy = isFree ? Policy::TwoPerWorker : requested;
    const std::int64_t budget = std::min(4 * shape.Voxels, MaximumParallelScratchBytes);
    const std::int64_t left = budget / ScratchBytesPerCell - (shape.Areas[0] + shape.Areas[1] + shape.Areas[2]);
    // An upper bound, as it prices every range beyond the first three at the smallest area. For 64
    // x 64 x 64 cells the budget is 1,048,576 bytes or 87,381 cells; less 3 * 4,096 that leaves
    // 75,093, enough for 18 more ranges, 21 in all. The inner max avoids a division by zero when a
    // side is 0.
    const std::int64_t affordable = left / std::max<std::int64_t>(1, std::ranges::min(shape.Areas)) + 3;
    int ranges = std::min(WantedRanges(policy), shape.AllPlanes());
    ranges = static_cast<int>(std::min<std::int64_t>(ranges, std::max<std::int64_t>(3, affordable)));
    // With unequal areas the further ranges may fall on the larger ones, so the real cost is
    // checked and the number lowered until it fits.
    while (ranges > 3 && CalculateScratchBytes(shape, ranges) > budget)
        ranges--;
    // Even three ranges can be too dear for a small grid: 8 x 8 x 8 cells allow 2,048 bytes, but
    // three layers take 2,304.
    return CalculateScratchBytes(shape, ranges) > budget ? sequential : Plan{policy, ranges};
}

std::vector<VoxelMeshBuild::Range> VoxelMeshGenerationPipeline::BuildRanges(int sizeX, int sizeY, int sizeZ, int count)
{
    const Shape shape(sizeX, sizeY, sizeZ);
    // The sequential case: a single range that runs across all three axes.
    if (count < 3) return {{0, shape.AllPlanes()}};
    const std::array<int, 3> counts = CalculateAxisRangeCounts(shape, count);
    std::vector<VoxelMeshBuild::Range> ranges;
    int first = 0;
    for (int axis = 0; axis < 3; axis++)
        for (int i = 0; i < counts[axis]; i++)
        {
            // The remainder goes to the first ranges, one plane each: 10 planes in 3 ranges become
            // 4, 3 and 3.
            const int planes = shape.Planes[axis] / counts[axis] + (i < shape.Planes[axis] % counts[axis]);
            ranges.push_back({first, planes});
            first += planes;
        }
    return ranges;
}

static std::shared_ptr<VoxelMeshBuild> BuildOfAll(const VoxelGrid& grid, std::vector<VoxelMeshBuild::Output> outputs,
                                                  int rangeCount)
{
    VoxelQuad::CheckAxisSizes(grid.SizeX, grid.SizeY, grid.SizeZ);
    // In a full build the list holds every plane at its own number, so ranges of plane numbers are
    // also ranges of list positions.
    std::vector<int> planes(VoxelPlaneOrder(grid).Count());
    std::iota(planes.begin(), planes.end(), 0);
    auto ranges = VoxelMeshGenerationPipeline::BuildRanges(grid.SizeX, grid.SizeY, grid.SizeZ, rangeCount);
    return std::make_shared<VoxelMeshBuild>(grid, std::move(planes), std::move(ranges), std::move(outputs));
}

std::shared_ptr<Mesh> VoxelMeshGenerationPipeline::GenerateMesh(const VoxelGrid& voxels, std::shared_ptr<Mesh> mesh,
                                                                bool uploadMeshData)
{
    const auto data = std::make_shared<MeshData>();
    // Blocks until the data is complete, because Apply needs it on the next lines.
    Schedule(voxels, {{data}}, Policy::Adaptive).Complete();
    if (!mesh) mesh = std::make_shared<Mesh>("Voxels");
    mesh->Apply(data);
    if (uploadMeshData) mesh->DropData();
    return mesh;
}

void VoxelMeshGenerationPipeline::Run(const VoxelGrid& grid, std::vector<VoxelMeshBuild::Output> outputs)
{
    BuildOfAll(grid, std::move(outputs), 1)->Run();
}

JobHandle VoxelMeshGenerationPipeline::Schedule(const VoxelGrid& grid, std::vector<VoxelMeshBuild::Output> outputs,
                                                Policy policy, const JobHandle& after)
{
    const Plan plan = ResolvePolicy(grid.SizeX, grid.SizeY, grid.SizeZ, policy);
    return BuildOfAll(grid, std::move(outputs), plan.Ranges)->Schedule(after);
}

} // namespace Cindrel
