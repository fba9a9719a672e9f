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

    std::shared_ptr<VoxelGIRuntime> Build()
    {
        const auto built = std::make_shared<VoxelGIRuntime>(config, Scenes::Current().Active(), [] { return false; });
        application.Finish(built->BuildAsync({}));
        return built;
    }

    VoxelGIVolume& Volume() const { return *light->Volume(); }

    std::shared_ptr<VoxelGIConfig> config;
    std::shared_ptr<VoxelGIRuntime> light;
};

/// Does each of the units, which together are so much work.
template <class Work>
void Measure(benchmark::State& state, int units, int amount, Work work)
{
    for (auto _ : state)
        for (int unit = 0; unit < units; unit++)
            work(unit);
    state.SetItemsProcessed(state.iterations() * amount);
}

/// With so many workers.
void LightOfALevel(benchmark::State& state)
{
    LitLevel level;
    const int workers = Jobs::WorkerCount();
    Jobs::SetWorkerCount(static_cast<int>(state.range(0)));
    for (auto _ : state)
        benchmark::DoNotOptimize(level.Build());
    Jobs::SetWorkerCount(workers);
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
    Measure(state, all.Grid.BrickSize.z, all.Grid.BrickCount(), [&](int layer) { corners.FillSolid(layer); });
}

void LightTraces(benchmark::State& state)
{
    const LitLevel level;
    VoxelGIRadiance& light = level.Volume().Radiance;
    const VoxelGIRegion everywhere = level.Volume().Grid.AllCells();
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

BENCHMARK(LightOfALevel)->Arg(1)->Arg(4)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(LightRasterizes)->Unit(benchmark::kMillisecond);
BENCHMARK(LightFindsTheSun)->Unit(benchmark::kMillisecond);
BENCHMARK(LightFindsCorners)->Unit(benchmark::kMillisecond);
BENCHMARK(LightFillsCorners)->Unit(benchmark::kMillisecond);
BENCHMARK(LightTraces)->Unit(benchmark::kMillisecond);
BENCHMARK(LightBounces)->Unit(benchmark::kMillisecond);
BENCHMARK(LightFilters)->Unit(benchmark::kMillisecond);
BENCHMARK(LightPacks)->Unit(benchmark::kMillisecond);

} // namespace
