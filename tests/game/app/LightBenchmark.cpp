/*
 * Times the voxel light of a level with Google Benchmark, the whole build as well as its single
 * stages. Each benchmark first makes a LitLevel, which plays the game to its first level and
 * builds the light once, outside the timed loop. The stage benchmarks then run the work of one
 * stage over that finished volume, through Measure. LightOfALevel builds everything anew with a
 * set number of workers, and LightAfterAHit chains several stages over a small part of the grid.
 */
#include "engine/data/Assets.h"
#include "engine/scene/Scenes.h"
#include "game/lighting/voxels/VoxelGIRasterizer.h"
#include "game/lighting/voxels/VoxelGIRuntime.h"
#include "tests/game/app/PlayedGame.h"

#include <benchmark/benchmark.h>

using namespace KV;

namespace
{

/// The first level of the game, with its light. What is measured runs on this thread.
struct LitLevel : PlayedGame
{
    LitLevel()
    {
        BeginAndLoad();
        Play(1);
        config = Assets::Current().Load<VoxelGIConfig>("Configs/VoxelGI");
        config->UseAllCoresWhileLoading = false;
        light = Build();
    }

    // Passes the async build to the application to finish before it returns, so that the
    // constructor and LightOfALevel get a runtime whose volume can be used.
    std::shared_ptr<VoxelGIRuntime> Build()
    {
        const auto built = std::make_shared<VoxelGIRuntime>(config, Scenes::Current().Active(), [] { return false; });
        application.Finish(built->BuildAsync({}));
        return built;
    }

    // Needs the light that the constructor built. A const level still gives a volume that can be
    // written to, since the constness ends at the pointer.
    VoxelGIVolume& Volume() const { return *light->Volume(); }

    std::shared_ptr<VoxelGIConfig> config;
    std::shared_ptr<VoxelGIRuntime> light;
};

/// Does each of the units, which together are so much work.
template <class Work>
void Measure(benchmark::State& state, int units, int amount, Work work)
{
    // One iteration does all units once, from 0 to units - 1.
    for (auto _ : state)
        for (int unit = 0; unit < units; unit++)
            work(unit);
    // The amount is apart from the units: a sun map of 256 by 256 has 256 units, its rows, but
    // counts 65536 items per iteration.
    state.SetItemsProcessed(state.iterations() * amount);
}

/// With so many workers.
void LightOfALevel(benchmark::State& state)
{
    LitLevel level;
    // The worker count is shared by the whole process, so it is put back after the loop; otherwise
    // the next benchmark would inherit it.
    const int workers = Jobs::WorkerCount();
    Jobs::SetWorkerCount(static_cast<int>(state.range(0)));
    for (auto _ : state)
        benchmark::DoNotOptimize(level.Build());
    Jobs::SetWorkerCount(workers);
    // Read from the light the level was made with; those built in the loop are dropped at once,
    // within the timing.
    state.counters["MB"] = static_cast<double>(level.Volume().MemoryBytes()) / 1048576;
}

void LightRasterizes(benchmark::State& state)
{
    const LitLevel level;
    VoxelGIVolume& all = level.Volume();
    VoxelGISceneTracker tracker([] { return false; });
    tracker.Scan(Scenes::Current().Active());
    tracker.FindBounds(VoxelGIShadowBounds::FromSun());
    auto sources = std::make_shared<std::vector<VoxelGISource>>(
        tracker.CollectSources({all.Grid.Min, all.Grid.Max()}, all.Grid).All);
    // Counted before the job is made, because the sources are moved into it and the pointer is
    // null afterwards.
    int voxels = 0;
    for (const VoxelGISource& source : *sources)
        voxels += source.Voxels.NativeArray.Length();
    const VoxelGIRasterizeJob job{all.Cells, all.Grid.AllBricks(), std::move(sources)};
    Measure(state, all.Grid.BrickSize.z, voxels, [&](int layer) { job.Execute(layer); });
}

void LightFindsTheSun(benchmark::State& state)
{
    const LitLevel level;
    const VoxelGIVolume& all = level.Volume();
    const VoxelGISunMapJob job{all.Cells, all.Sun, {IVec2(0), all.Sun.Size}};
    Measure(state, all.Sun.Size.y, all.Sun.Size.x * all.Sun.Size.y, [&](int row) { job.Execute(row); });
}

void LightFindsCorners(benchmark::State& state)
{
    const LitLevel level;
    const VoxelGIVolume& all = level.Volume();
    const VoxelGIOcclusion corners(all.Cells, all.Openness, all.OcclusionRadius, all.Grid.AllCells());
    // A single unit, as the two passes cut the grid along different axes: the sums over all z
    // layers are done before the openness is sought by y layers.
    Measure(state, 1, all.Grid.CellCount(), [&](int) {
        for (int layer = 0; layer < all.Grid.Size.z; layer++)
            corners.SumSquares(layer);
        for (int layer = 0; layer < all.Grid.Size.y; layer++)
            corners.FindOpenness(layer);
    });
}

void LightFillsCorners(benchmark::State& state)
{
    const LitLevel level;
    const VoxelGIVolume& all = level.Volume();
    const VoxelGIOcclusion corners(all.Cells, all.Openness, all.OcclusionRadius, all.Grid.AllCells());
    // Layers of bricks here, not of cells, and without the two passes of LightFindsCorners before
    // them.
    Measure(state, all.Grid.BrickSize.z, all.Grid.BrickCount(), [&](int layer) { corners.FillSolid(layer); });
}

void LightTraces(benchmark::State& state)
{
    const LitLevel level;
    VoxelGIRadiance& light = level.Volume().Radiance;
    // Marks the whole grid as changed, where LightAfterAHit marks the crater alone.
    const VoxelGIChange everywhere(level.Volume().Grid.AllCells(), level.Volume().Grid, level.Volume().Sun);
    Measure(state, light.LitCount(), light.LitCount(), [&](int index) { light.Trace(everywhere, index); });
}

void LightBounces(benchmark::State& state)
{
    const LitLevel level;
    VoxelGIRadiance& light = level.Volume().Radiance;
    Measure(state, light.LitCount(), light.LitCount(), [&](int index) { light.Bounce(1, index); });
}

void LightFilters(benchmark::State& state)
{
    const LitLevel level;
    const VoxelGIGrid& grid = level.Volume().Grid;
    Measure(state, grid.BrickSize.z, grid.BrickCount(), [&](int layer) { level.Volume().Radiance.Filter(0, layer); });
}

void LightPacks(benchmark::State& state)
{
    const LitLevel level;
    const VoxelGIGrid& grid = level.Volume().Grid;
    Measure(state, grid.BrickSize.z, grid.BrickCount(), [&](int layer) { level.Volume().Radiance.Pack(0, layer); });
}

/// A crater in the middle of the level, and then the ground again: all but the corners.
void LightAfterAHit(benchmark::State& state)
{
    const LitLevel level;
    VoxelGIVolume& all = level.Volume();
    VoxelGIRadiance& light = all.Radiance;
    constexpr int edge = VoxelGIGrid::BrickCells;
    // Starts at the top of the middle column and goes down past empty bricks, whose value is 0.
    // The column must hold a filled one, as nothing else ends the descent.
    IVec3 ground(all.Grid.BrickSize.x / 2, all.Grid.BrickSize.y - 1, all.Grid.BrickSize.z / 2);
    while (!all.Cells.Bricks[VoxelGIGrid::Index(ground, all.Grid.BrickSize)])
        ground.y--;
    // The upper ends are exclusive: ground at (10, 5, 10) gives x and z from 8 to 11 and y from 3
    // to 5, so 48 bricks. Nothing clamps this region, so it has to lie within the grid.
    const VoxelGIRegion bricks{ground - IVec3(2, 2, 2), ground + IVec3(2, 1, 2)};
    // One brick more on each side, because emptying a brick also changes which surfaces its
    // neighbours show.
    const VoxelGIRegion cells{bricks.Min * edge, bricks.Max * edge},
        beside = bricks.Expand(1).Clamp(all.Grid.BrickSize);
    const BoxOf<IVec2> shade = all.Sun.GetRect(all.Grid.CellsToWorld(cells));
    const VoxelGIChange change(cells, all.Grid, all.Sun);
    std::vector<std::uint64_t> filled;
    // Kept in the order of CellAt, by which the loop below puts them back.
    for (int i = 0; i < bricks.Count(); i++)
        filled.push_back(all.Cells.Bricks[VoxelGIGrid::Index(bricks.CellAt(i), all.Grid.BrickSize)]);
    bool isHole = false;
    for (auto _ : state)
    {
        // Odd iterations dig and even ones fill, so the reported time is the mean of both.
        isHole = !isHole;
        for (int i = 0; i < bricks.Count(); i++)
            all.Cells.SetBrick(bricks.CellAt(i), isHole ? 0 : filled[static_cast<std::size_t>(i)]);
        // Has to follow the change of the bricks, since the sun map is found from the cells.
        for (int row = 0; row < shade.Size().y; row++)
            VoxelGISunMapJob{all.Cells, all.Sun, shade}.Execute(row);
        for (int layer = 0; layer < beside.Size().z; layer++)
            light.FindSurfaces(beside, layer);
        // Comes after all layers have their surfaces and before LitCount is read, as the crater
        // may change the count.
        light.Collect(beside);
        for (int index = 0; index < light.LitCount(); index++)
            light.Trace(change, index);
        // Each bounce goes over all lit places before the next begins.
        for (int bounce = 0; bounce < level.config->InitialBounces; bounce++)
            for (int index = 0; index < light.LitCount(); index++)
                light.Bounce(bounce, index);
    }
    // Belongs to the last iteration: the crater if their number was odd, the ground if it was
    // even.
    state.counters["lit"] = light.LitCount();
    state.counters["MB"] = static_cast<double>(all.MemoryBytes()) / 1048576;
}

// Real time, because the work is spread over workers, whose time the CPU clock of this thread
// would miss.
BENCHMARK(LightOfALevel)->Arg(1)->Arg(4)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(LightAfterAHit)->Unit(benchmark::kMillisecond);
BENCHMARK(LightRasterizes)->Unit(benchmark::kMillisecond);
BENCHMARK(LightFindsTheSun)->Unit(benchmark::kMillisecond);
BENCHMARK(LightFindsCorners)->Unit(benchmark::kMillisecond);
BENCHMARK(LightFillsCorners)->Unit(benchmark::kMillisecond);
BENCHMARK(LightTraces)->Unit(benchmark::kMillisecond);
BENCHMARK(LightBounces)->Unit(benchmark::kMillisecond);
BENCHMARK(LightFilters)->Unit(benchmark::kMillisecond);
BENCHMARK(LightPacks)->Unit(benchmark::kMillisecond);

} // namespace
