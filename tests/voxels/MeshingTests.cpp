/*
 * Checks that all ways to mesh a voxel grid agree to the byte. The plain mesher is the reference
 * for a single job, a pipeline that splits the work into ranges, and a cache that lives on across
 * edits. Each way fills a Pair, whose meshes are compared as strings of their bytes. A second test
 * pins down how the pipeline chooses its policy and cuts its ranges.
 */
#include "engine/core/Errors.h"
#include "tests/voxels/PlainMesher.h"
#include "tests/voxels/TestGrids.h"
#include "voxels/mesh/VoxelMeshGenerationJob.h"
#include "voxels/mesh/VoxelMeshGenerationPipeline.h"
#include "voxels/mesh/VoxelMeshPlaneCache.h"
#include "voxels/mesh/VoxelMeshWriter.h"

#include <gtest/gtest.h>

using namespace Cindrel;
using namespace Engine;

namespace
{

using Policy = VoxelMeshGenerationPolicy;

/// What a mesh consists of, for comparing.
std::string ContentOf(const MeshData& mesh)
{
    // Raw bytes make the order of vertices and indices count too, not just the shape.
    std::string content(reinterpret_cast<const char*>(mesh.VertexBytes().data()), mesh.VertexBytes().size());
    content.append(reinterpret_cast<const char*>(mesh.IndexBytes().data()), mesh.IndexBytes().size());
    const Box bounds = mesh.Bounds();
    return content.append(reinterpret_cast<const char*>(&bounds), sizeof(bounds));
}

/// The meshes of one grid for display and for colliders.
struct Pair
{
    std::shared_ptr<MeshData> Render = std::make_shared<MeshData>(), Collider = std::make_shared<MeshData>();

    std::array<std::string, 2> Content() const { return {ContentOf(*Render), ContentOf(*Collider)}; }
};

Pair Plainly(const VoxelGrid& grid)
{
    Pair pair;
    VoxelMeshWriter::Write(*pair.Render, MeshPlainly(grid, false), false);
    VoxelMeshWriter::Write(*pair.Collider, MeshPlainly(grid, true), true);
    return pair;
}

Pair InOneJob(const VoxelGrid& grid)
{
    Pair pair;
    VoxelMeshGenerationJob{grid, pair.Render}.Execute();
    VoxelMeshGenerationJob{grid, pair.Collider, true}.Execute();
    return pair;
}

Pair InRanges(const VoxelGrid& grid, Policy policy)
{
    Pair pair;
    VoxelMeshGenerationPipeline::Schedule(grid, {{pair.Render}, {pair.Collider, true}}, policy).Complete();
    return pair;
}

// The cache keeps its state between calls, so changes to the grid since the last one must have
// been marked dirty.
Pair FromCache(VoxelMeshPlaneCache& cache, const VoxelGrid& grid)
{
    Pair pair;
    cache.EnsureCreated(grid, true);
    cache.ScheduleBuild(grid, pair.Render, pair.Collider).Complete();
    return pair;
}

/// Fills or clears a random box, or sprinkles single cells over one, and returns its corners.
std::pair<IVec3, IVec3> Edit(const VoxelGrid& grid, std::mt19937& random)
{
    const auto choose = [&](int size, int& low, int& high) {
        // low lies within the grid and high at most 5 above it, cut off at the edge: size 7 with
        // low 5 and a draw of 4 gives 6, not 9. Both corners belong to the box.
        low = static_cast<int>(random() % size);
        high = std::min<int>(size - 1, low + static_cast<int>(random() % 6));
    };
    IVec3 min, max;
    choose(grid.SizeX, min.x, max.x);
    choose(grid.SizeY, min.y, max.y);
    choose(grid.SizeZ, min.z, max.z);
    // Kind 0 clears the box, 1 fills it with one tone, and 2 sets each cell to tone 0 or empties
    // it. The grid is const, but its cells can still be written.
    const unsigned kind = random() % 3, tone = random() % 3;
    for (int z = min.z; z <= max.z; z++)
        for (int y = min.y; y <= max.y; y++)
            for (int x = min.x; x <= max.x; x++)
                grid(x, y, z) = kind == 0 ? 0 : kind == 1 ? TestGrids::Tone(tone) : random() % 2 * TestGrids::Tone(0);
    return {min, max};
}

TEST(Meshing, GivesTheSameBytesOnEveryWay)
{
    std::mt19937 random(5);
    std::vector<VoxelGrid> grids = {TestGrids::Terrain(64, 40, 64), TestGrids::House(48), VoxelGrid(5, 5, 5)};
    // Several lengths lie at or just past 64, 128 or 256.
    const int sizes[][3] = {{1, 1, 1},  {3, 4, 5},   {64, 7, 9},  {65, 3, 4},
                            {7, 66, 5}, {257, 5, 3}, {5, 130, 3}, {2, 3, 129}};
    for (const auto& size : sizes)
        for (const float filled : {0.5f, 0.97f, 1.f})
            grids.push_back(TestGrids::Noise(size[0], size[1], size[2], filled, 1 + random() % 2, random));

    for (const VoxelGrid& grid : grids)
    {
        VoxelMeshPlaneCache cache;
        for (int round = 0; round < 12; round++)
        {
            SCOPED_TRACE(std::to_string(grid.SizeX) + " x " + std::to_string(grid.SizeY) + " x " +
                         std::to_string(grid.SizeZ) + ", edit " + std::to_string(round));
            const auto expected = Plainly(grid).Content();
            ASSERT_EQ(InOneJob(grid).Content(), expected);
            // Rounds switch between one worker and all of them, and the bytes must not change with
            // the number.
            Jobs::SetWorkerCount(round % 2 ? 1 : Jobs::MaxWorkerCount());
            ASSERT_EQ(InRanges(grid, Policy::OneShot).Content(), expected);
            ASSERT_EQ(InRanges(grid, Policy::TwoPerWorker).Content(), expected);
            ASSERT_EQ(FromCache(cache, grid).Content(), expected);
            const auto [min, max] = Edit(grid, random);
            // Without this the cache wouldn't know of the edit and could build the next mesh from
            // old planes.
            cache.MarkVoxelBoxDirty(min, max);
        }
    }
    Jobs::SetWorkerCount(Jobs::MaxWorkerCount());
}

TEST(Meshing, CutsTheWorkByTheSizeOfTheGrid)
{
    // The expected numbers of ranges are for one worker.
    Jobs::SetWorkerCount(1);

    // The first two cases differ by one layer: 64 * 64 * 63 = 258048 cells stay sequential, 64 *
    // 64 * 64 = 262144 are split. For OneShot the limit lies between 3840 and 4096.
    const struct
    {
        int X, Y, Z;
        Policy Wanted, Got;
        int Ranges;
    } cases[] = {
        {64, 64, 63, Policy::Adaptive, Policy::Sequential, 1},
        {64, 64, 64, Policy::Adaptive, Policy::TwoPerWorker, 3},
        {16, 16, 15, Policy::OneShot, Policy::Sequential, 1},
        {16, 16, 16, Policy::OneShot, Policy::TwoPerWorker, 3},
        {100, 1, 100, Policy::ThreeAxis, Policy::Sequential, 1},
        {64, 64, 64, Policy::Sequential, Policy::Sequential, 1},
        {128, 128, 128, Policy::HalfWorkers, Policy::HalfWorkers, 3},
    };

    for (const auto& [x, y, z, wanted, got, ranges] : cases)
    {
        const auto plan = VoxelMeshGenerationPipeline::ResolvePolicy(x, y, z, wanted);
        EXPECT_EQ(plan.Policy, got) << x;
        EXPECT_EQ(plan.Ranges, ranges) << x;
    }
    Jobs::SetWorkerCount(Jobs::MaxWorkerCount());

    // The fourth range of a cube goes to x.
    const auto ranges = VoxelMeshGenerationPipeline::BuildRanges(7, 7, 7, 4);
    // Seven cells have eight planes along an axis, and the planes are counted on from one axis to
    // the next. Two ranges share the planes 0 to 7 of x, and the other two take eight each,
    // beginning at 8.
    ASSERT_EQ(ranges.size(), 4u);
    EXPECT_EQ(ranges[1].First, 4);
    EXPECT_EQ(ranges[2].First, 8);
    EXPECT_EQ(ranges[3].Count, 8);
    EXPECT_THROW(VoxelMeshGenerationJob{VoxelGrid(65536, 1, 1)}.Execute(), ArgumentError);
}

} // namespace
