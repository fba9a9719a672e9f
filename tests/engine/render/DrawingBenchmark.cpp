/*
 * Measures four costs of drawing: a whole battle picture with its heap allocations per step,
 * gathering 2000 renderers into a draw list, emitting particles and simulating them. Each
 * benchmark sets up its own application and scene first, so that only the loop over the state is
 * timed.
 */
#include "tests/support/HeapCount.h"
#include "tools/gallery/BattlePage.h"

#include <benchmark/benchmark.h>

using namespace Engine;

namespace
{

/// The picture is really there when a pixel of it has been read.
void DrawABattle(benchmark::State& state)
{
    Application application({{"display", "offscreen"}});
    Gallery::BattlePage page;
    // Two pictures beforehand keep the work of the first frames out of the timing.
    page.stage.Draw();
    page.stage.Draw();
    for (auto _ : state)
        benchmark::DoNotOptimize(page.stage.Draw());

    // Counted over ten steps outside the timed loop and divided by ten, so the counter is
    // allocations per step.
    const std::int64_t before = Allocations();
    for (int i = 0; i < 10; i++)
        application.Step(0.02);
    state.counters["allocations"] = static_cast<double>(Allocations() - before) / 10;
}

BENCHMARK(DrawABattle)->Unit(benchmark::kMillisecond)->UseRealTime();

void CullAndSort2000Renderers(benchmark::State& state)
{
    Application application({{"display", "offscreen"}, {"size", "16x16"}});
    Gallery::Stage stage;
    const auto mesh = Gallery::MakeBoxes("Box", {{{}, {1, 1, 1}, Gallery::Plain({255, 255, 255})}});
    // 50 columns and 40 rows: the row is the whole-number part of i / 50, so z runs from 20 to 59.
    for (int i = 0; i < 2000; i++)
        stage.AddMesh("Box", mesh, {static_cast<float>(i % 50), 0, static_cast<float>(i / 50) + 20});
    stage.LookAt({25, 1, 0}, {25, 1, 10});
    application.Step(0.02);
    // Kept across the rounds, so that its storage can be used again.
    DrawList list;
    for (auto _ : state)
        benchmark::DoNotOptimize(Graphics::Current().Gather(stage.camera, stage.camera.View(), list));
}

BENCHMARK(CullAndSort2000Renderers)->Unit(benchmark::kMillisecond);

void Emit40000Particles(benchmark::State& state)
{
    Application application;
    ParticleSystem& system = Scenes::Current().Active().Create("Debris").Add<ParticleSystem>();
    system.EmissionEnabled = false;
    system.MaxParticles = 40000;
    for (auto _ : state)
    {
        // Each round begins empty; otherwise the limit of 40000 would already be reached.
        system.Clear();
        for (int i = 0; i < 40000; i++)
            system.Emit({.Position = Vec3(static_cast<float>(i), 0, 0),
                         .Velocity = Vec3(0, 1, 0),
                         .Size = Vec3(0.1f),
                         .Rotation = Vec3(0, 45, 0),
                         .Color = Color32(200, 100, 50)});
    }
}

BENCHMARK(Emit40000Particles)->Unit(benchmark::kMillisecond);

void Simulate10000Particles(benchmark::State& state)
{
    Application application;
    ParticleSystem& system = Scenes::Current().Active().Create("Debris").Add<ParticleSystem>();
    system.EmissionEnabled = false;
    system.MaxParticles = 10000;
    // Long enough that no particle dies during the run, so each step moves the full 10000.
    system.StartLifetime = 1e9f;
    system.Gravity = 9.8f;
    system.Spin = 90;
    system.Emit(10000);
    for (auto _ : state)
        application.Step(0.001);
}

BENCHMARK(Simulate10000Particles)->Unit(benchmark::kMillisecond);

} // namespace
