#include "engine/data/Assets.h"
#include "engine/host/Application.h"
#include "engine/physics/RigidBody.h"
#include "game/battle/aim/PlayerTrajectoryPreviewSystem.h"
#include "game/battle/drive/TankController.h"
#include "game/levels/bots/BotMovementSensor.h"
#include "game/rehearsal/RehearsalStage.h"
#include "game/rehearsal/proving/ProvingGround.h"
#include "tests/support/HeapCount.h"

#include <benchmark/benchmark.h>

using namespace Engine;
using namespace KV;

namespace
{

/// A tank on hills, with a finger on the screen and wind.
struct AimingTank
{
    Application Program{{{"size", "540x960"}}};
    RehearsalStage Stage;
    std::shared_ptr<ProvingGround> Ground = std::make_shared<ProvingGround>(5.f);

    explicit AimingTank(const char* lane = "Rough")
    {
        Ground->Enter(lane);
        for (int i = 0; i < 30; i++)
            Program.Step(0.02);
        Program.Send(TouchEvent{TouchEvent::Kind::Down, 0, 300, 250});
        for (int i = 0; i < 40; i++)
            Program.Step(0.02);
    }
};

/// From the touch to the picture: the finger moves in each frame.
void FrameOfAiming(benchmark::State& state)
{
    AimingTank tank;
    const HeapCount count(state);
    float x = 300;
    for (auto _ : state)
    {
        x = 601 - x;
        tank.Program.Send(TouchEvent{TouchEvent::Kind::Moved, 0, x, 250});
        tank.Program.Step(0.02);
    }
}

BENCHMARK(FrameOfAiming);

/// What the same frame costs when no finger touches the screen.
void FrameAtRest(benchmark::State& state)
{
    AimingTank tank;
    tank.Program.Send(TouchEvent{TouchEvent::Kind::Canceled, 0, 300, 250});
    const HeapCount count(state);
    for (auto _ : state)
        tank.Program.Step(0.02);
}

BENCHMARK(FrameAtRest);

void ThreeArcs(benchmark::State& state)
{
    AimingTank tank;
    auto& aimState = tank.Ground->Get<PlayerAimState>();
    const VehicleAimSolution shot = *tank.Ground->Get<VehicleAimSystem>().CurrentSolution();
    aimState.RecordShot({{15, 0}, shot.Projectile->Config, shot.Trajectory, shot.Wind});
    aimState.SetReferenceAim({{15, 0}, {shot.Trajectory}, shot.Wind, 1});
    auto& preview = tank.Ground->Get<PlayerTrajectoryPreviewSystem>();
    preview.PostLateTick();
    const HeapCount count(state);
    for (auto _ : state)
        preview.PostLateTick();
}

BENCHMARK(ThreeArcs);

void SolvedArc(benchmark::State& state)
{
    AimingTank tank;
    const auto& profile = tank.Ground->Get<IAimingProfile>();
    for (auto _ : state)
        benchmark::DoNotOptimize(profile.Solve({0, 1, 0}, {5, 2, 30}, 25, {0, -9.81f, 0}));
}

BENCHMARK(SolvedArc);

/// What an opponent works out before it aims: the flight to its target. It does so two to four times a turn.
void SolvedAim(benchmark::State& state)
{
    AimingTank tank("Flat");
    const auto& aim = tank.Ground->Get<VehicleAimSystem>();
    const Vec3 target = tank.Ground->StartOf("Flat").Position() + Vec3(5, 1, 30);
    for (auto _ : state)
        benchmark::DoNotOptimize(aim.SolveTarget(target, 1));
}

BENCHMARK(SolvedAim);

/// How far an opponent may drive on voxel ground.
void FreeDistance(benchmark::State& state)
{
    AimingTank tank;
    const auto config = Assets::Current().Load<BotMovementConfig>("Configs/BotMovement");
    BotMovementSensor sensor(tank.Ground->Get<TankController>(), *tank.Ground->Tank().Get<RigidBody>(), *config);
    const HeapCount count(state);
    for (auto _ : state)
        benchmark::DoNotOptimize(sensor.GetFreeDistance(1, 8));
}

BENCHMARK(FreeDistance);

void FixedStepOfTheTank(benchmark::State& state)
{
    AimingTank tank;
    auto& controller = tank.Ground->Get<TankController>();
    for (auto _ : state)
    {
        for (const Ref<KV::RaycastWheel>& wheel : controller.Wheels())
            wheel->FixedUpdate();
        controller.FixedUpdate();
    }
}

BENCHMARK(FixedStepOfTheTank);

} // namespace
