/*
 * Times the voxel code with Google Benchmark: meshing whole grids and single changes, baking
 * collision, finding the closest point, decoding, copying and starting objects. Grids are built
 * before the timed loop, whose clock starts with its first round, so that their cost stays out of
 * the results. Work that must be repeated within a round but not measured is put between
 * PauseTiming and ResumeTiming.
 */
#include "engine/physics/CollisionMesh.h"
#include "tests/voxels/PlainMesher.h"
#include "tests/voxels/VoxelWorld.h"
#include "voxels/grid/VoxelClosestPointQuery.h"
#include "voxels/mesh/VoxelMeshGenerationPipeline.h"
#include "voxels/mesh/VoxelMeshPlaneCache.h"
#include "voxels/mesh/VoxelMeshWriter.h"

#include <benchmark/benchmark.h>

using namespace Cindrel;
using namespace Engine;

static void MeshGrid(benchmark::State& state, const VoxelGrid& grid)
{
    for (auto _ : state)
    {
        const auto mesh = std::make_shared<MeshData>();
        VoxelMeshGenerationJob{grid, mesh}.Execute();
        state.counters["quads"] = mesh->VertexCount() / 4;
    }
}

static void MeshPlain(benchmark::State& state, const VoxelGrid& grid)
{
    for (auto _ : state)
    {
        MeshData mesh;
        VoxelMeshWriter::Write(mesh, MeshPlainly(grid, false), false);
    }
}

BENCHMARK_CAPTURE(MeshGrid, House64, TestGrids::House(64));
BENCHMARK_CAPTURE(MeshGrid, Terrain64, TestGrids::Terrain(64, 64, 64));
BENCHMARK_CAPTURE(MeshPlain, House64, TestGrids::House(64));
BENCHMARK_CAPTURE(MeshPlain, Terrain64, TestGrids::Terrain(64, 64, 64));

static void MeshOneChange(benchmark::State& state)
{
    const VoxelGrid grid = TestGrids::Terrain(64, 64, 64);
    VoxelMeshPlaneCache cache;
    cache.EnsureCreated(grid, false);
    // The first build has everything to do, so it comes before the loop, which then measures what
    // one changed cell costs.
    cache.ScheduleBuild(grid, std::make_shared<MeshData>(), nullptr).Complete();
    for (auto _ : state)
    {
        // The surface is at y 25 here, so this cell starts as Tone(2), and XOR with the same value
        // switches it between empty and filled. Each round thus has a real change. The grid is
        // const, but its cells aren't.
        grid(30, 20, 30) ^= TestGrids::Tone(2);
        cache.MarkVoxelBoxDirty({30, 20, 30}, {30, 20, 30});
        cache.ScheduleBuild(grid, std::make_shared<MeshData>(), nullptr).Complete();
    }
}

BENCHMARK(MeshOneChange);

static void MeshLargeTerrain(benchmark::State& state)
{
    const VoxelGrid grid = TestGrids::Terrain(256, 256, 256);
    Jobs::SetWorkerCount(static_cast<int>(state.range(0)));
    const auto policy =
        state.range(0) == 1 ? VoxelMeshGenerationPolicy::Sequential : VoxelMeshGenerationPolicy::Adaptive;
    for (auto _ : state)
        VoxelMeshGenerationPipeline::Schedule(grid, {{std::make_shared<MeshData>()}}, policy).Complete();
    // The count is global, so the benchmarks that follow would otherwise run with this one's.
    Jobs::SetWorkerCount(Jobs::MaxWorkerCount());
}

// The argument is the worker count. Real time is needed because CPU time leaves out what other
// threads do.
BENCHMARK(MeshLargeTerrain)->Arg(1)->Arg(7)->Unit(benchmark::kMillisecond)->UseRealTime();

static void BakeTerrain(benchmark::State& state, bool convex)
{
    const VoxelGrid grid = TestGrids::Terrain(64, 64, 64);
    for (auto _ : state)
    {
        state.PauseTiming();
        // A new mesh for each round keeps Bake from finding a result of the round before.
        const auto mesh = std::make_shared<MeshData>();
        VoxelMeshGenerationJob{grid, mesh, true}.Execute();
        state.ResumeTiming();
        CollisionMesh::Bake(mesh, convex);
    }
}

BENCHMARK_CAPTURE(BakeTerrain, Surface, false);
BENCHMARK_CAPTURE(BakeTerrain, Hull, true);

static void FindNearest(benchmark::State& state, Vec3 point)
{
    VoxelGrid grid(64, 64, 64);
    // Two full layers put the surface at y 2: the point at 2.5 is half a cell above it, the one at
    // 30 is 28 away and finds nothing within 10.
    for (int z = 0; z < 64; z++)
        for (int x = 0; x < 64; x++)
            grid(x, 0, z) = grid(x, 1, z) = TestGrids::Tone(0);
    for (auto _ : state)
        benchmark::DoNotOptimize(VoxelClosestPointQuery::TryFind(grid, point, Vec3(1), 10));
}

BENCHMARK_CAPTURE(FindNearest, BesideASurface, Vec3(30, 2.5f, 30));
BENCHMARK_CAPTURE(FindNearest, NothingWithin10Cells, Vec3(30, 30, 30));

static void DecodeTerrain128(benchmark::State& state)
{
    const std::string bytes = VoxDataCodec::Encode(TestGrids::Terrain(128, 128, 128), VoxDataCompression::GZip);
    for (auto _ : state)
        benchmark::DoNotOptimize(VoxDataCodec::Decode(bytes));
}

BENCHMARK(DecodeTerrain128)->Unit(benchmark::kMillisecond);

static void CopyForTheFirstWrite(benchmark::State& state)
{
    const int size = static_cast<int>(state.range(0));
    const VoxelGrid grid = TestGrids::Terrain(size, size, size);
    for (auto _ : state)
        benchmark::DoNotOptimize(grid.Copy());
}

BENCHMARK(CopyForTheFirstWrite)->Arg(64)->Arg(128)->Arg(256)->Unit(benchmark::kMillisecond);

/// What a further object of a loaded model costs the main thread.
static void StartObject(benchmark::State& state)
{
    VoxelWorld world;
    const auto model = world.MakeModel(TestGrids::House(64));
    // This object stays alive, so the model's shared data outlives the 100 others, and the loop
    // doesn't pay for loading it.
    world.Make(model);
    world.Run(3);
    for (auto _ : state)
    {
        std::vector<VoxelsContainer*> objects;
        for (int i = 0; i < 100; i++)
            objects.push_back(&world.Make(model));
        world.Run(1);
        state.PauseTiming();
        // Removal isn't timed, but has to happen in the round, or the world would grow by 100
        // objects each time.
        for (VoxelsContainer* object : objects)
            Destroy(object->Object());
        world.Run(1);
        state.ResumeTiming();
    }
    state.SetItemsProcessed(state.iterations() * 100);
}

BENCHMARK(StartObject)->Unit(benchmark::kMillisecond);
