/*
 * Measures how long the damage kernels, the capture and labelling of support, and a whole hit on a
 * house take. The damage kernels change their grid in place, so each iteration works on a fresh
 * copy made while the clock is paused. The support benchmarks build their buffers once in
 * Prepared, and the labelling ones run its capture before their loop, since they read what it
 * wrote. The hit on the house goes through the engine's frames and reports its own time.
 */
#include "tests/voxels/DamageWorld.h"
#include "voxels/damage/DamageKernels.h"
#include "voxels/grid/VoxelBitMask.h"
#include "voxels/support/VoxelSupport.h"

#include <benchmark/benchmark.h>
#include <chrono>
#include <thread>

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
        // Execute takes voxels out of the grid it is given, so a second run on the same copy would
        // find nothing left to remove.
        state.PauseTiming();
        const VoxelGrid copy = grid.Copy();
        removed.Clear();
        const IVec3 middle(grid.SizeX / 2);
        state.ResumeTiming();
        DamageAndFillVoxelsJob{radius, fillDistance, middle, {40, 32, 24, 255}, copy, removed}.Execute();
    }
    // The list is cleared before each run, so this is the count of the last one, not a sum.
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
        // The centre lies on the top face, so the box for damage ends there: radius 8 gives cells
        // 40 to 55 in x and z and 88 to 95 in y. The outer box is 3 cells wider for the paint,
        // except upwards, where the grid ends.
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

// Owns the buffers that the capture writes, with a support bit for each cell. A run takes at least
// one cell, so a grid with fewer than 1 << 30 cells can't exceed the run limit.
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
    // The labels then arrive as component runs, which the counter below reads.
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

/// From the request to its report, without what workers do: they get their time between the frames.
void HitHouseOnMainThread(benchmark::State& state)
{
    DamageWorld world;
    DestructibleVoxels& house = world.MakeBreakable(TestGrids::House(64));
    house.CollapseHangingParts = true;
    const auto measure = [](auto work) {
        const auto start = std::chrono::steady_clock::now();
        work();
        return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    };
    int hits = 0, frames = 0;
    for (auto _ : state)
    {
        // The 16 places form a 4 by 4 pattern on the side x = 0, 16 cells apart, so hits of radius
        // 8 don't overlap until the pattern repeats. By then the house is whole again. None of
        // this is measured.
        if (hits++ % 16 == 0)
        {
            world.application.Finish(house.RecoverAsync());
            world.Finish(house.DamageAsync(world.Hit({32, 32, 32}, 1))); // the house has its own cells now
        }
        const Vec3 place(0, static_cast<float>(8 + 16 * (hits % 4)), static_cast<float>(8 + 16 * (hits / 4 % 4)));
        Task<VoxelDamageReport> report;
        double seconds = measure([&] { report = house.DamageAsync(world.Hit(place, 8)); });
        for (; !report.IsDone(); frames++)
        {
            // The sleep gives the workers time and is left out of the sum; only the frame that
            // follows it counts.
            std::this_thread::sleep_for(std::chrono::milliseconds(4));
            seconds += measure([&] { world.Run(1); });
        }
        state.SetIterationTime(seconds);
    }
    state.counters["frames"] = static_cast<double>(frames) / hits;
}

BENCHMARK(HitHouseOnMainThread)->UseManualTime()->Unit(benchmark::kMillisecond);
// The grid arguments are evaluated when the benchmark function is called, before its loop, so
// building them isn't timed.
BENCHMARK_CAPTURE(Sphere, Radius8, Solid(64), 8, 0);
BENCHMARK_CAPTURE(Sphere, Radius32Solid, Solid(80), 32, 0);
BENCHMARK_CAPTURE(Sphere, Radius32House, TestGrids::House(80), 32, 0);
BENCHMARK_CAPTURE(Sphere, Radius128House, TestGrids::House(256), 128, 0)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Sphere, Radius32SolidScorched, Solid(80), 32, 8);
BENCHMARK_CAPTURE(SurfaceDepth, Radius8, 8);
BENCHMARK_CAPTURE(SurfaceDepth, Radius32, 32);
BENCHMARK_CAPTURE(CaptureSupport, House64, TestGrids::House(64));
BENCHMARK_CAPTURE(CaptureSupport, House128, TestGrids::House(128));
BENCHMARK_CAPTURE(LabelRuns, House64, TestGrids::House(64));
BENCHMARK_CAPTURE(LabelRuns, House128, TestGrids::House(128));
BENCHMARK_CAPTURE(LabelCells, House64, TestGrids::House(64));

} // namespace
