/*
 * Times the mesh generation job against the plain mesher on the same two grids, a house and a
 * terrain.
 */
#include "tests/voxels/PlainMesher.h"
#include "tests/voxels/TestGrids.h"
#include "voxels/VoxelMeshGenerationJob.h"
#include "voxels/VoxelMeshWriter.h"

#include <benchmark/benchmark.h>

using namespace Cindrel;

static void Mesh(benchmark::State& state, const VoxelGrid& grid)
{
    for (auto _ : state)
    {
        // A new mesh for each pass, so its allocation is part of the time.
        const auto mesh = std::make_shared<Engine::MeshData>();
        VoxelMeshGenerationJob{grid, mesh}.Execute();
        // Each quad has four vertices of its own.
        state.counters["quads"] = mesh->VertexCount() / 4;
    }
}

static void MeshPlain(benchmark::State& state, const VoxelGrid& grid)
{
    for (auto _ : state)
    {
        Engine::MeshData mesh;
        VoxelMeshWriter::Write(mesh, MeshPlainly(grid, false), false);
    }
}

BENCHMARK_CAPTURE(Mesh, House64, TestGrids::House(64));
BENCHMARK_CAPTURE(Mesh, Terrain64, TestGrids::Terrain(64, 64, 64));
BENCHMARK_CAPTURE(MeshPlain, House64, TestGrids::House(64));
BENCHMARK_CAPTURE(MeshPlain, Terrain64, TestGrids::Terrain(64, 64, 64));
