/*
 * Measures what aiming costs, from whole frames of the program down to a single solved arc, for
 * the player and for an opponent. Each benchmark builds an AimingTank, which leaves a tank on a
 * lane with a finger down, then changes what it needs and repeats one piece of work. Those that
 * count heap use create the HeapCount after this, so that neither building the scene nor letting
 * it settle is counted.
 */
#include "engine/async/Waits.h"
#include "engine/data/Assets.h"
#include "engine/host/Application.h"
#include "engine/physics/RigidBody.h"
#include "game/battle/IOpponentControllers.h"
#include "game/battle/aim/PlayerTrajectoryPreviewSystem.h"
#include "game/battle/drive/TankController.h"
#include "game/battle/input/BotVehicleInputController.h"
#include "game/levels/bots/BotMovementSensor.h"
#include "game/rehearsal/RehearsalStage.h"
#include "game/rehearsal/proving/BotTrials.h"
#include "tests/support/HeapCount.h"

#include <benchmark/benchmark.h>

using namespace Engine;
using namespace KV;

namespace
{

/// A tank on hills, with a finger on the screen and wind.
struct AimingTank
{
    // Declared first, so that it exists before the stage and the ground are made and outlives
    // both.
    Application Program{{{"size", "540x960"}}};
    RehearsalStage Stage;
    std::shared_ptr<ProvingGround> Ground = std::make_shared<ProvingGround>(5.f);

    explicit AimingTank(const char* lane = "Rough")
    {
        Ground->Enter(lane);
        // 30 frames of 0.02 s give the tank 0.6 s to settle, and 40 more after the touch give the
        // aiming 0.8 s, so the loops don't measure a beginning.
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
        // Goes from 300 to 301 and back, so the finger moves in each frame and still stays where
        // it is.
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
    // Takes back the touch from the constructor, so it has to name the same finger, 0.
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
    // The recorded shot and the reference aim give the preview two arcs beside the current one.
    aimState.RecordShot({{15, 0}, shot.Projectile->Config, shot.Trajectory, shot.Wind});
    aimState.SetReferenceAim({{15, 0}, {shot.Trajectory}, shot.Wind, 1});
    auto& preview = tank.Ground->Get<PlayerTrajectoryPreviewSystem>();
    // One run before the count, so that what is set up the first time isn't measured.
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
    // DoNotOptimize keeps the call from being dropped because nobody reads its result.
    for (auto _ : state)
        benchmark::DoNotOptimize(profile.Solve({0, 1, 0}, {5, 2, 30}, 25, {0, -9.81f, 0}));
}

BENCHMARK(SolvedArc);

/// What an opponent works out before it aims: the flight to its target. It does so twice when the flat one is blocked.
void SolvedAim(benchmark::State& state)
{
    AimingTank tank("Flat");
    const auto& aim = tank.Ground->Get<VehicleAimSystem>();
    const Vec3 target = tank.Ground->StartOf("Flat").Position() + Vec3(5, 1, 30);
    for (auto _ : state)
        benchmark::DoNotOptimize(aim.SolveTarget(target, 1));
}

BENCHMARK(SolvedAim);

/// A frame in which an opponent rests, drags its barrel, or drives.
void FrameOfAnOpponent(benchmark::State& state, float strokeSeconds, float driveMetres)
{
    AimingTank tank("Range");
    tank.Program.Send(TouchEvent{TouchEvent::Kind::Canceled, 0, 300, 250});
    const auto aimStyle = std::make_shared<BotAimStyleConfig>("One stroke");
    // Ranges with equal ends leave nothing to chance: one stroke of a given length, and a drive
    // that is either certain or ruled out.
    aimStyle->ReactionDelay = {};
    aimStyle->StrokeCount = {1, 1};
    aimStyle->StrokeDuration = {strokeSeconds, strokeSeconds};
    const auto difficulty = std::make_shared<BotDifficultyConfig>("Slow");
    difficulty->AimStyles = {{aimStyle}};
    difficulty->OwnTurnMovementChance = driveMetres > 0 ? 1 : 0;
    difficulty->MovementDistance = {driveMetres, driveMetres};

    VehicleScope& opponent = AddOpponent(*tank.Ground, difficulty);
    tank.Program.Finish(Delay(1));
    auto& hand = opponent.Resolve<BotVehicleInputController>();
    hand.IsActive().Set(true);
    hand.IsMovementActive().Set(true);
    // Declared outside the condition so that the turn lives on through the loop. At rest it stays
    // empty.
    Task<std::optional<ShotOperation>> turn;
    if (strokeSeconds > 0) turn = opponent.Resolve<IOpponentTurnController>().ExecuteTurnAsync(tank.Ground->Tank(), {});
    for (int i = 0; i < 20; i++)
        tank.Program.Step(0.02);
    const HeapCount count(state);
    for (auto _ : state)
        tank.Program.Step(0.02);
}

// 20 frames of lead-in and 150 measured ones make 3.4 s, less than the stroke of 4 s. That is why
// the iterations are fixed: left to choose, the library could run on past the end of the turn.
// Each repetition starts with a new tank.
BENCHMARK_CAPTURE(FrameOfAnOpponent, Rests, 0.f, 0.f)->Iterations(150)->Repetitions(9)->ReportAggregatesOnly();
BENCHMARK_CAPTURE(FrameOfAnOpponent, Aims, 4.f, 0.f)->Iterations(150)->Repetitions(9)->ReportAggregatesOnly();
BENCHMARK_CAPTURE(FrameOfAnOpponent, Drives, 4.f, 20.f)->Iterations(150)->Repetitions(9)->ReportAggregatesOnly();

/// How far an opponent may drive on voxel ground.
void FreeDistance(benchmark::State& state)
{
    AimingTank tank;
    // Kept in a local because the sensor is handed the config itself, not a share in owning it.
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
        // Wheels and controller are stepped by hand, wheels first, so the rest of a frame isn't in
        // the time.
        for (const Ref<KV::RaycastWheel>& wheel : controller.Wheels())
            wheel->FixedUpdate();
        controller.FixedUpdate();
    }
}

BENCHMARK(FixedStepOfTheTank);

} // namespace
