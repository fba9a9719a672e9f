/*
 * Measures what projectiles cost: a frame while shells are flying, and the shot that sends them
 * off. Both benchmarks share a Barrage, which owns the application, the ground and a shell
 * configuration and can recall what has been launched. Recalling, launching and preparing happen
 * while the timer is paused, so the times cover the frame or the shot alone.
 */
#include "engine/host/Application.h"
#include "game/combat/projectiles/flight/FlightModifierConfigs.h"
#include "game/combat/shots/WeaponShotScheduler.h"
#include "game/rehearsal/RehearsalStage.h"
#include "game/rehearsal/proving/ProvingGround.h"
#include "tests/support/HeapCount.h"

#include <benchmark/benchmark.h>

using namespace KV;

namespace
{

/// Shells over hills, all of which fly.
struct Barrage
{
    // Declared first and so destroyed last, after the stage and the ground.
    Application Program;
    RehearsalStage Stage;
    std::shared_ptr<ProvingGround> Ground = std::make_shared<ProvingGround>();
    std::shared_ptr<ProjectileConfig> Config = std::make_shared<ProjectileConfig>();
    // Its token goes with each launched projectile. Cancelling it calls them back, so it is
    // replaced by a new one before the next are sent off.
    CancellationSource Recall;

    Barrage()
    {
        Ground->Enter("Rough");
        Config->ProjectileResource = ResourceReference<ProjectileController>("Projectiles/Shell");
        Config->ShotPrefabResource = ResourceReference<PoolableParticles>("Projectiles/Muzzle");
        Config->ShotsCount = 1;
    }

    ~Barrage() { Recall.Cancel(); }

    // Gives neighbouring shells different paths by spreading them in rows of eight. Index 13 gets
    // 13 % 8 - 4 = 1 to the side and 25 + 13 / 8 = 26 forward, each with 5 upwards.
    BallisticTrajectory Arc(int index) const
    {
        const Vec3 place = Ground->Tank().GetTransform().Position() + Vec3(0, 4, 0);
        return {place, {static_cast<float>(index % 8) - 4, 5, 25 + static_cast<float>(index / 8)}, {0, -9.81f, 0}};
    }

    void Launch(int count, const WindShotSnapshot& wind)
    {
        // Puts a fresh source in place and cancels the old one, so the shells of the last launch
        // go and the tokens taken below belong to the new one.
        std::exchange(Recall, CancellationSource()).Cancel();
        auto& factory = Ground->Get<ProjectileFactory>();
        const ProjectileActivationContext activation{
            .Owner = Ground->Tank(),
            .ProjectileConfig = Config,
            .Targets = std::make_shared<const std::vector<Ref<GameEntityScope>>>(1, Ground->Tank())};
        for (int i = 0; i < count; i++)
            factory.Create({activation, Ground->Get<IProjectileInputController>(), Arc(i), wind}, false,
                           Recall.GetToken());
        // The first frames after a launch are played here, outside the measured time.
        for (int i = 0; i < 3; i++)
            Program.Step(0.02);
    }
};

/// Shells, and whether each has wind, a spiral, a spin and a player's finger. Take away the frame without shells.
void StepOfShells(benchmark::State& state)
{
    Barrage barrage;
    // The first argument is the number of shells, the second whether their flight is bent.
    const bool isBent = state.range(1);
    if (isBent)
        barrage.Config->FlightModifiers = {std::make_shared<SpiralFlightModifierConfig>(),
                                           std::make_shared<SpinFlightModifierConfig>(),
                                           std::make_shared<ManualSteeringFlightModifierConfig>()};
    std::int64_t allocations = 0;
    int steps = 0;
    for (auto _ : state)
    {
        // Forty frames of 0.02 make 0.8 seconds, 0.86 with those in Launch. A shell rising at 5
        // needs about 1.02 seconds just to come back to its starting height, so the measured
        // frames find the shells in the air.
        if (steps++ % 40 == 0)
        {
            state.PauseTiming();
            barrage.Launch(static_cast<int>(state.range(0)), WindShotSnapshot(isBent, 5, 40));
            state.ResumeTiming();
        }
        // Read directly around the step, so that allocations made by a launch don't count.
        const std::int64_t before = Allocations();
        barrage.Program.Step(0.02);
        allocations += Allocations() - before;
    }
    // kAvgIterations divides the sum by the number of iterations, which gives allocations per
    // frame.
    state.counters["allocations"] =
        benchmark::Counter(static_cast<double>(allocations), benchmark::Counter::kAvgIterations);
}

BENCHMARK(StepOfShells)->Args({0, 0})->Args({32, 0})->Args({32, 1})->Unit(benchmark::kMicrosecond);

/// From the trigger until three projectiles are on their way, taken from filled pools.
void VolleyOfThree(benchmark::State& state)
{
    Barrage barrage;
    auto& scheduler = barrage.Ground->Get<WeaponShotScheduler>();
    const Ref<Transform> muzzle = barrage.Ground->Tank().GetTransform();
    const auto weapon = std::make_shared<const ArmamentEntry>(barrage.Config, 90);
    for (auto _ : state)
    {
        state.PauseTiming();
        // Recalls the previous volley and plays one frame, so that its projectiles are back before
        // the next are taken.
        std::exchange(barrage.Recall, CancellationSource()).Cancel();
        barrage.Program.Step(0.02);
        // Built while the timer stands and then moved into the call. The same muzzle is given
        // three times, once for each projectile.
        ShotOrder order{.Owner = barrage.Ground->Tank(),
                        .ProjectileInput = barrage.Ground->Get<IProjectileInputController>(),
                        .FirePoints = {muzzle, muzzle, muzzle},
                        .Weapon = weapon,
                        .Trajectory = barrage.Arc(0)};
        state.ResumeTiming();
        benchmark::DoNotOptimize(scheduler.Shoot(std::move(order), barrage.Recall.GetToken()));
    }
}

BENCHMARK(VolleyOfThree)->Unit(benchmark::kMicrosecond);

} // namespace
