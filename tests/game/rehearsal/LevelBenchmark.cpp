/*
 * Measures three heavy moments of a level: its first load, a change of vehicle before the battle,
 * and the destruction of the player's vehicle. The load reports its whole duration and, as a
 * counter, its slowest frame; the blast reports the slowest frame alone, since a single hitch is
 * what a player notices there. Both step the application by a sixtieth of a second until their
 * task is done.
 */
#include "game/combat/entities/EntityDamageSystem.h"
#include "game/combat/entities/IEntityDestruction.h"
#include "game/common/scenes/SceneUtils.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/levels/LevelEntryPoint.h"
#include "game/levels/LevelScope.h"
#include "game/levels/LoadLevelCommands.h"
#include "game/meta/vehicles/PlayerVehicleDataManager.h"
#include "game/rehearsal/CampaignWay.h"
#include "tests/game/app/PlayedGame.h"

#include <benchmark/benchmark.h>
#include <chrono>

using namespace KV;

namespace
{

// Real time from a steady clock, so a change of the system time can't distort it.
double Milliseconds(auto work)
{
    const auto begin = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - begin).count();
}

/// From the tap on "Continue" until the level stands, for a player who hasn't seen it since the start of the program.
void FirstLoadOfALevel(benchmark::State& state)
{
    // Outside the loop, so the counter holds the slowest frame of all iterations.
    double worstFrame = 0;
    for (auto _ : state)
    {
        // Each load needs a new game, or the level would have been seen already. Building and
        // destroying that game stays out of the measured time.
        state.PauseTiming();
        auto game = std::make_unique<PlayedGame>();
        game->BeginAndLoad();
        const auto level = PlayedGame::Get<LevelsConfig>().Configs[static_cast<std::size_t>(state.range(0))];
        const auto command = PlayedGame::Get<CommandsFactory>().Create<LoadLevelCommand>()->WithLevel(level);
        state.SetLabel(level->Id());
        state.ResumeTiming();
        const Task<> load = command->ExecuteAsync();
        while (!load.IsDone())
            worstFrame = std::max(worstFrame, Milliseconds([&] { game->application.Step(1.0 / 60); }));
        state.PauseTiming();
        game.reset();
        state.ResumeTiming();
    }
    state.counters["worst frame, ms"] = worstFrame;
}

/// The player takes one after the other before the battle.
void AnotherVehicle(benchmark::State& state)
{
    PlayedGame game;
    game.BeginAndLoad();
    auto& vehicles = PlayedGame::Get<PlayerVehicleDataManager>();
    for (const char* id : {"Scout", "Wombat"})
        vehicles.GrantOwnership(id);
    const Scene& scene = PlayedGame::Get<LevelLoader>().GetScene();
    auto& level = SceneUtils::TryGetRootComponent<LevelScope>(scene)->Services().Get<LevelEntryPoint>();
    for (bool isOther = true; auto _ : state)
    {
        vehicles.Select(isOther ? "Wombat" : "Scout");
        // Alternates, because selecting the same vehicle twice in a row would leave nothing to
        // change.
        isOther = !isOther;
        level.RefreshPlayerSetup();
    }
}

/// Its worst frame: fire, flying turret, and holes in all that stands near.
void BlastOfAVehicle(benchmark::State& state)
{
    PlayedGame game;
    game.BeginAndLoad();
    const VehicleScope& tank = *CampaignWay::Roster().Player();
    for (auto _ : state)
    {
        // Exactly the health that is left, so one hit destroys the vehicle whatever it had.
        tank.Resolve<EntityDamageSystem>().ApplyDamage(tank.Resolve<EntityHealth>().CurrentHealth().Value(), {});
        const Task<> recovery = tank.Resolve<IEntityDestructionRecovery>().RecoverAsync({});
        double worstFrame = 0;
        while (!recovery.IsDone())
            worstFrame = std::max(worstFrame, Milliseconds([&] { game.application.Step(1.0 / 60); }));
        tank.Resolve<EntityHealth>().TryRestore(100);
        // Manual time is given in seconds: a worst frame of 25 ms is reported as 0.025.
        state.SetIterationTime(worstFrame / 1000);
    }
}

// Both ends of the range count, so the levels 0 to 4 are loaded three times each.
BENCHMARK(FirstLoadOfALevel)->DenseRange(0, 4)->Iterations(3)->Unit(benchmark::kMillisecond);
BENCHMARK(AnotherVehicle)->Unit(benchmark::kMillisecond);
BENCHMARK(BlastOfAVehicle)->UseManualTime()->Unit(benchmark::kMillisecond);

} // namespace
