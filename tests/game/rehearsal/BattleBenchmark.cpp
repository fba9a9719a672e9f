/*
 * Measures what battles cost: one frame, whole scripted battles, a single hit, and the ledger's
 * clean-up. Each benchmark builds its own Application and brings its scene into a steady state
 * before the timed loop, so that setting up isn't counted. Two of them also count heap use, for as
 * long as a HeapCount lives.
 */
#include "engine/host/Application.h"
#include "engine/inject/Builder.h"
#include "game/combat/impacts/EntityCombatAttribution.h"
#include "game/combat/impacts/ImpactDamage.h"
#include "game/combat/ledger/CombatActionTracker.h"
#include "game/rehearsal/RandomBattle.h"
#include "game/rehearsal/Rehearsal.h"
#include "game/rehearsal/RehearsalStage.h"
#include "tests/support/HeapCount.h"

#include <benchmark/benchmark.h>

using namespace Engine;
using namespace KV;

namespace
{

/// Compare with EmptyFrame of engine-host-bench.
void FrameOfABattle(benchmark::State& state)
{
    Application application;
    const RehearsalStage stage;
    const auto rehearsal = std::make_shared<Rehearsal>(BattleScript{.Health = {100, 100, 100, 100}, .Patience = 1e9f});
    rehearsal->Begin();
    // A hundred steps go by before anything is measured, so the cost of starting the battle stays
    // out of the frame time.
    for (int i = 0; i < 100; i++)
        rehearsal->Advance(); // the player aims for ever
    {
        // The block ends the counting before the rehearsal is taken down.
        const HeapCount heap(state);
        for (auto _ : state)
            application.Step(1.0 / 60);
    }
    rehearsal->End();
}

BENCHMARK(FrameOfABattle);

void RandomBattles(benchmark::State& state)
{
    Application application;
    const RehearsalStage stage;
    // Battle n is drawn from seed n, so each run begins with the same series, but the average
    // depends on how many are played.
    std::uint64_t seed = 0;
    for (auto _ : state)
    {
        Random random(seed++);
        Perform(DrawBattle(random));
    }
}

BENCHMARK(RandomBattles)->Unit(benchmark::kMillisecond);

void TenMinuteBattle(benchmark::State& state)
{
    Application application;
    const RehearsalStage stage;
    // The event at 600 seconds, which is ten minutes, ends what would otherwise go on.
    BattleScript script{.Health = {100, 100, 100}, .Turns = {{.After = 3.f}}, .Events = {{.At = 600.f, .Destroy = 0}}};
    for (auto _ : state)
        Perform(script);
}

BENCHMARK(TenMinuteBattle)->Unit(benchmark::kMillisecond);

/// Share, points, health, record, three listeners.
void OneHit(benchmark::State& state)
{
    Application application;
    Scope& level = application.Services().CreateChild([](Builder& builder) { builder.Add<CombatActionTracker>(); });
    auto& tracker = level.Get<CombatActionTracker>();
    // Enough points for a very long loop, and still within a 32-bit int.
    const auto health = std::make_shared<EntityHealth>(GameEntityStats{2'000'000'000});
    EntityDamageSystem damage(*health);
    EntityCombatAttribution target(damage);
    int heard = 0;
    std::vector<Subscription> listeners;
    for (int i = 0; i < 3; i++)
        listeners.push_back(tracker.EntityDamageRecorded.Subscribe([&](const auto&) { heard++; }));

    const CombatActionContext context = tracker.Begin(CombatActor{1, true}).DeriveProjectile(2);
    const auto action = std::make_shared<ProjectileActionDamage>();
    const HeapCount heap(state);
    for (auto _ : state)
    {
        const int points = ImpactDamage(action, 1.3).Resolve(1, 100, 1, 1, 0);
        const EntityDamageResult result = target.ApplyDamage(points, context, {});
        context.TryRecord(EntityDamageOutcome{.Context = context, .Target = {1, false}, .Damage = result});
    }
}

BENCHMARK(OneHit);

/// Five burning areas harm 50 times a second, and ten seconds of that are remembered.
void CleanUpAmongManyActions(benchmark::State& state)
{
    Application application;
    const auto tracker = std::make_shared<CombatActionTracker>();
    const auto burn = [&] {
        // 62 actions each quarter of a second make 248 a second, close to five times 50.
        for (int i = 0; i < 62; i++)
            tracker->Seal(tracker->Begin(CombatActor{1, true}));
        application.Step(0.25);
    };
    // Forty quarters of a second are the ten seconds to be remembered, with 2480 actions in them.
    for (int i = 0; i < 40; i++)
        burn();
    for (auto _ : state)
    {
        // New actions replace those that grow old, so each Tick finds about as much to do; only
        // the Tick is timed.
        state.PauseTiming();
        burn();
        state.ResumeTiming();
        tracker->Tick();
    }
}

// The count is fixed because paused time isn't measured: left to itself, the library would add
// rounds until the short Ticks sum up, and each brings an untimed burn.
BENCHMARK(CleanUpAmongManyActions)->Iterations(2000);

} // namespace
