#include "tests/voxels/TestGrids.h"
#include "voxels/DamageKernels.h"
#include "voxels/VoxelBitMask.h"
#include "voxels/VoxelSupport.h"

#include <benchmark/benchmark.h>

using namespace Cindrel;
using namespace Engine;

namespace
{

VoxelGrid Solid(int size)
{
    VoxelGrid grid(size, size, size);
    std::ranges::fill(grid.NativeArray.Span(), TestGrids::Tone(1));
    return grid;
}

void Sphere(benchmark::State& state, const VoxelGrid& grid, int radius, float fillDistance)
{
    const NativeList<RemovedVoxel> removed(0);
    for (auto _ : state)
    {
        state.PauseTiming();
        const VoxelGrid copy = grid.Copy();
        removed.Clear();
        const IVec3 middle(grid.SizeX / 2);
        state.ResumeTiming();
        DamageAndFillVoxelsJob{radius, fillDistance, middle, {40, 32, 24, 255}, copy, removed}.Execute();
    }
    state.counters["removed"] = removed.Length();
}

void SurfaceDepth(benchmark::State& state, int radius)
{
    const VoxelGrid grid = Solid(96);
    const NativeList<RemovedVoxel> removed(0);
    SurfaceDepthDamageVoxelsJob::Scratch scratch;
    for (auto _ : state)
    {
        state.PauseTiming();
        const VoxelGrid copy = grid.Copy();
        removed.Clear();
        state.ResumeTiming();
        const IVec3 damage(48 - radius, 96 - radius, 48 - radius), around = damage - IVec3(3);
        SurfaceDepthDamageVoxelsJob{.Radius = radius,
                                    .PenetrationDepth = radius / 2.f,
                                    .FillDistance = 3,
                                    .LocalCenter = {48, 96, 48},
                                    .RoiMin = around,
                                    .RoiSize = {2 * radius + 6, radius + 3, 2 * radius + 6},
                                    .DamageRoiMin = damage,
                                    .DamageRoiSize = {2 * radius, radius, 2 * radius},
                                    .FillColor = {40, 32, 24, 255},
                                    .ApplyColorFill = true,
                                    .Voxels = copy,
                                    .Result = removed}
            .Execute(scratch);
    }
}

struct Prepared
{
    explicit Prepared(const VoxelGrid& grid)
        : Job{.Voxels = grid,
              .SupportFaces = VoxelSupportFaces::NegativeY,
              .SupportBits = NativeArray<std::uint64_t>(GetBitWordCount(grid.NativeArray.Length())),
              .CaptureXRuns = true,
              .MaximumXRunCount = 1 << 30,
              .InitialXRuns = NativeList<PackedVoxelXRun>(0),
              .Metadata = NativeArray<VoxelSupportMetadata>(1)}
    {}

    CaptureVoxelSupportSnapshotJob Job;
};

void CaptureSupport(benchmark::State& state, const VoxelGrid& grid)
{
    const Prepared prepared(grid);
    for (auto _ : state)
        prepared.Job.Execute();
}

void LabelRuns(benchmark::State& state, const VoxelGrid& grid)
{
    const Prepared prepared(grid);
    prepared.Job.Execute();
    VoxelIslandLabels labels;
    labels.UsesComponentRuns = true;
    for (auto _ : state)
        LabelVoxelXRunsJob{grid, prepared.Job.SupportBits, {}, prepared.Job.InitialXRuns, {}, labels}.Execute();
    state.counters["runs"] = labels.ComponentRuns.LiveRuns.Length();
}

void LabelCells(benchmark::State& state, const VoxelGrid& grid)
{
    const Prepared prepared(grid);
    prepared.Job.Execute();
    const VoxelIslandLabels labels;
    for (auto _ : state)
        LabelVoxelIslandsJob{grid, prepared.Job.SupportBits, {}, {}, labels}.Execute();
}

BENCHMARK_CAPTURE(Sphere, Radius8, Solid(64), 8, 0);
BENCHMARK_CAPTURE(Sphere, Radius32Solid, Solid(80), 32, 0);
BENCHMARK_CAPTURE(Sphere, Radius32House, TestGrids::House(80), 32, 0);
BENCHMARK_CAPTURE(Sphere, Radius32SolidScorched, Solid(80), 32, 8);
BENCHMARK_CAPTURE(SurfaceDepth, Radius8, 8);
BENCHMARK_CAPTURE(SurfaceDepth, Radius32, 32);
BENCHMARK_CAPTURE(CaptureSupport, House64, TestGrids::House(64));
BENCHMARK_CAPTURE(CaptureSupport, House128, TestGrids::House(128));
BENCHMARK_CAPTURE(LabelRuns, House64, TestGrids::House(64));
BENCHMARK_CAPTURE(LabelRuns, House128, TestGrids::House(128));
BENCHMARK_CAPTURE(LabelCells, House64, TestGrids::House(64));

} // namespace
