/*
 * Measures the daily chests at three depths: dealing the cards alone, opening a chest in the
 * running game, and the regular look for a new day. The first needs only a CareerGame, the others
 * a PlayedGame in which the screens listen as well.
 */
#include "game/meta/chests/DailyChestsService.h"
#include "game/rehearsal/RehearsalStage.h"
#include "game/rehearsal/career/CareerGame.h"
#include "tests/game/app/PlayedGame.h"
#include "tests/support/HeapCount.h"

#include <benchmark/benchmark.h>

using namespace KV;

namespace
{

/// Among all twenty projectiles, without listeners and save.
void DealAChest(benchmark::State& state)
{
    Application application;
    const RehearsalStage stage;
    const CareerGame game;
    for (const auto& projectile : game.Get<PlayerProjectileDataManager>().Data())
        game.Get<PlayerProjectileDataManager>().GrantOwnership(projectile->Id());
    auto& cards = game.Get<ProjectileCardsService>();
    auto& data = game.Get<ProjectileCardsDataManager>();
    // Holds notifications back for as long as it lives, so it must outlast the loop.
    const NotificationDeferral silence = data.DeferNotifications();
    const float weights[] = {35, 45, 20};
    int chests = 0;
    const HeapCount heap(state);
    for (auto _ : state)
    {
        benchmark::DoNotOptimize(cards.GrantChest({}, 25, 3, weights, "benchmark"));
        // The reset is part of the measured time, spread over eight chests.
        if (++chests % 8 == 0) data.ResetProgress(); // or all lines are full
    }
}

BENCHMARK(DealAChest);

/// What the game does when the lid is off: deal, save, tell everybody.
void OpenAChest(benchmark::State& state)
{
    PlayedGame game;
    game.BeginAndLoad();
    game.Play(3);
    auto& chests = PlayedGame::Get<DailyChestsService>();
    for (auto _ : state)
    {
        // A chest can be opened only once, so each round earns a new one on a new day. Only
        // OpenPending is timed.
        state.PauseTiming();
        chests.DebugStartNewDay();
        chests.DebugEarn();
        const std::shared_ptr<DailyChest> chest = chests.TryGetNextPending();
        state.ResumeTiming();
        chests.OpenPending(*chest);
        state.PauseTiming();
        chests.ConsumePending(*chest);
        state.ResumeTiming();
    }
}

BENCHMARK(OpenAChest)->Iterations(200)->Unit(benchmark::kMicrosecond);

/// The bubble on the start screen does so each second.
void LookForANewDay(benchmark::State& state)
{
    PlayedGame game;
    game.BeginAndLoad();
    game.Play(3);
    auto& chests = PlayedGame::Get<DailyChestsService>();
    const HeapCount heap(state);
    for (auto _ : state)
    {
        chests.Refresh();
        // Raised by hand, so that the listeners are measured even when Refresh has found nothing
        // new.
        chests.Changed.Raise();
    }
}

BENCHMARK(LookForANewDay);

} // namespace
