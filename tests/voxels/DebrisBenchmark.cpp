/*
 * Times the steps by which removed cells become debris: preparing the effect, publishing it, one
 * frame of motion and returning it to the pools. No hit is simulated. Ball makes a list of cells,
 * and Prepare gives it straight to the processor of an effect. The loops pause the timer around
 * what they do not measure, so each pause needs its resume before the next iteration begins. Lumps
 * also have their readiness finished before they are published.
 */
#include "tests/voxels/DebrisWorld.h"

#include <benchmark/benchmark.h>

using namespace Cindrel;
using namespace Engine;

namespace
{

/// A large block with debris of one kind around it.
struct Quarry : DamageWorld
{
    Quarry()
    {
        // PublishCubes sends a ball of radius 21, roughly 38,800 cells, so the usual room of 50
        // particles has to grow beyond that.
        Kinds.Cubes->Prefab->Particles().MaxParticles = 40'000;
        Kinds.Lumps->MinTargetVoxelsPerFragment = 2;
        Kinds.Lumps->MaxTargetVoxelsPerFragment = 16;
        // Far longer than the few frames that a benchmark runs, so no lump expires while it is
        // being measured.
        Kinds.Lumps->LifetimeRange = {100, 100};
        Kinds.Lumps->Prefab->Get<VoxelsContainer>()->SetColliderGenerationMode(
            VoxelColliderGenerationMode::BoundingBox);
    }

    /// A ball of cells that were removed.
    std::vector<RemovedVoxel> Ball(int radius)
    {
        // The ball is centred on the origin, so coordinates are also negative. Radius 5 gives 515
        // cells, radius 7 gives 1,419.
        std::vector<RemovedVoxel> cells;
        for (int z = -radius; z <= radius; z++)
            for (int y = -radius; y <= radius; y++)
                for (int x = -radius; x <= radius; x++)
                    if (x * x + y * y + z * z <= radius * radius) cells.push_back({x, y, z, TestGrids::Tone(x)});
        return cells;
    }

    VoxelDestructionEffectOperation Prepare(VoxelDestructionEffectDefinition& effect, RemovedVoxelBuffer cells)
    {
        // The processor is new for each call and gone when the call returns, so its making counts
        // wherever Prepare is timed.
        return effect.CreateProcessor()->Prepare({Source,
                                                  DamageShape::Sphere({}, 10),
                                                  {{}, Axis::Up, {}, 5},
                                                  nullptr,
                                                  VoxelRemovalReason::DirectDamage,
                                                  1,
                                                  1},
                                                 cells);
    }

    Debris Kinds{1000};
    DestructibleVoxels& Source = MakeBreakable(TestGrids::House(4));
};

void PublishCubes(benchmark::State& state)
{
    Quarry quarry;
    const std::vector<RemovedVoxel> cells = quarry.Ball(21);
    for (auto _ : state)
    {
        state.PauseTiming();
        SharedPools::Current().ReleaseAll();
        const auto operation = quarry.Prepare(*quarry.Kinds.Cubes, cells);
        state.ResumeTiming();
        operation.Publish();
    }
    state.counters["cubes"] = static_cast<double>(cells.size());
}

/// begin: grouped, cut out, launched, and their meshes begun; show: switched on; put away: all returned.
void ThrowLumps(benchmark::State& state, int radius, const char* step)
{
    Quarry quarry;
    const std::vector<RemovedVoxel> cells = quarry.Ball(radius);
    // As a view it is compared by its characters; comparing the plain pointer with a literal would
    // compare addresses.
    const std::string_view measured = step;
    int lumps = 0;
    for (auto _ : state)
    {
        // The timer runs when an iteration begins. "begin" lets it run through Prepare, the others
        // stop it here and start it again at their own step.
        if (measured != "begin") state.PauseTiming();
        const auto operation = quarry.Prepare(*quarry.Kinds.Lumps, cells);
        if (measured == "begin") state.PauseTiming();
        quarry.application.Finish(operation.Readiness());
        if (measured == "show") state.ResumeTiming();
        operation.Publish();
        if (measured == "show") state.PauseTiming();
        lumps = operation.GetCompletedResultOrDefault().SpawnedObjects;
        if (measured == "frame")
        {
            // Five frames pass untimed, so that the measured one shows lumps in motion and not
            // their start.
            quarry.Run(5);
            state.ResumeTiming();
            quarry.Run(1);
            state.PauseTiming();
        }
        if (measured == "put away") state.ResumeTiming();
        SharedPools::Current().ReleaseAll();
        if (measured == "put away") state.PauseTiming();
        // The timer is paused here whichever step was measured, which is what the resume at the
        // end of the loop relies on.
        quarry.Run(2);
        state.ResumeTiming();
    }
    state.counters["lumps"] = lumps;
}

/// The first ones of a run, with their pool filled or empty.
void ThrowFirstLumps(benchmark::State& state, int prewarm)
{
    for (auto _ : state)
    {
        state.PauseTiming();
        {
            Quarry quarry;
            quarry.Kinds.Lumps->Prefab->PoolSettings.Prewarm = prewarm;
            // Asks for the pool after Prewarm is set and while the timer is paused, so that work
            // done for it here is not counted.
            SharedPools::Current().Get(*quarry.Kinds.Lumps->Prefab);
            const std::vector<RemovedVoxel> cells = quarry.Ball(7);
            state.ResumeTiming();
            const auto operation = quarry.Prepare(*quarry.Kinds.Lumps, cells);
            // Waiting for readiness is left out; the measured time is that of Prepare and Publish
            // together.
            state.PauseTiming();
            quarry.application.Finish(operation.Readiness());
            state.ResumeTiming();
            operation.Publish();
            // Paused before the scope ends, so that tearing down the quarry is not counted.
            state.PauseTiming();
        }
        state.ResumeTiming();
    }
}

BENCHMARK_CAPTURE(ThrowFirstLumps, Cold, 0)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ThrowFirstLumps, Prewarmed, 300)->Unit(benchmark::kMillisecond);
BENCHMARK(PublishCubes)->Unit(benchmark::kMillisecond);
// The last argument must match a name that ThrowLumps compares with. Any other would leave the
// whole body untimed.
BENCHMARK_CAPTURE(ThrowLumps, Crater, 5, "begin")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ThrowLumps, Begin, 7, "begin")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ThrowLumps, Show, 7, "show")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ThrowLumps, Frame, 7, "frame")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ThrowLumps, PutAway, 7, "put away")->Unit(benchmark::kMillisecond);

} // namespace
