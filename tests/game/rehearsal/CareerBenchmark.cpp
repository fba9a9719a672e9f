/*
 * Measures what the player's progress costs: reading a build, looking at alerts, buying an upgrade
 * and starting all services. The first three work on a Grown player, who is made before the loop
 * so that only the operation itself is timed. The last one times the making of a CareerGame by
 * hand.
 */
#include "engine/host/Application.h"
#include "game/core/inventory/InventoryStorage.h"
#include "game/meta/upgrades/VehicleUpgradeService.h"
#include "game/rehearsal/RehearsalStage.h"
#include "game/rehearsal/career/CareerGame.h"
#include "tests/support/HeapCount.h"

#include <benchmark/benchmark.h>
#include <limits>

using namespace KV;

namespace
{

/// A grown player: everything owned, and five slots full.
struct Grown
{
    Grown()
    {
        // Ownership comes first, because the upgrades and the five slots below build on it.
        for (const auto& projectile : game.Get<PlayerProjectileDataManager>().Data())
            game.Get<PlayerProjectileDataManager>().GrantOwnership(projectile->Id());
        auto& vehicles = game.Get<PlayerVehicleDataManager>();
        for (const auto& vehicle : game.Get<MetaProgressionConfigProvider>().Vehicles())
            vehicles.GrantOwnership(vehicle->Id());
        for (int i = 0; i < 12; i++)
            vehicles.ApplyUpgrade("Gecko");
        for (int slot = 0; slot < 5; slot++)
            vehicles.Equip("Gecko", slot, game.Get<PlayerProjectileDataManager>().Data()[slot]->Id());
        game.Get<InventoryStorage>().Set(ItemType::SoftCurrency, std::numeric_limits<int>::max(), "benchmark");
    }

    Application application;
    RehearsalStage stage;
    CareerGame game;
};

void BuildWithFiveSlots(benchmark::State& state)
{
    const Grown player;
    const auto& vehicles = player.game.Get<PlayerVehicleDataManager>();
    // Made after the player, so that the work of setting him up lies before its lifetime.
    const HeapCount heap(state);
    for (auto _ : state)
        benchmark::DoNotOptimize(vehicles.GetBuild("Gecko"));
}

BENCHMARK(BuildWithFiveSlots);

/// One coin less: all alerts are looked at again.
void AlertsAfterACoin(benchmark::State& state)
{
    const Grown player;
    auto& inventory = player.game.Get<InventoryStorage>();
    const HeapCount heap(state);
    // Each round takes one of the 2147483647 coins, so the payments don't run dry.
    for (auto _ : state)
        inventory.TrySpend(ItemType::SoftCurrency, 1, "benchmark");
}

BENCHMARK(AlertsAfterACoin);

/// Payment, save and everybody told.
void Upgrade(benchmark::State& state)
{
    const Grown player;
    auto& upgrades = player.game.Get<VehicleUpgradeService>();
    auto& vehicles = player.game.Get<PlayerVehicleDataManager>();
    for (auto _ : state)
    {
        upgrades.Upgrade("Titan");
        state.PauseTiming();
        // Titan starts over at two stars, so that there is always a next step to buy. The reset
        // takes the vehicle away too, hence the new grant, and both stay outside the timing.
        if (vehicles.GetVehicleProgress("Titan").Stars == 2) vehicles.ResetProgress(), vehicles.GrantOwnership("Titan");
        state.ResumeTiming();
    }
}

BENCHMARK(Upgrade);

/// All services of the player's progress, and their files.
void StartOfACareer(benchmark::State& state)
{
    Application application;
    for (auto _ : state)
    {
        // A fresh stage for each round, made before the clock is read. Game and stage are torn
        // down only after the time has been set, so neither counts.
        const RehearsalStage stage;
        const auto start = std::chrono::steady_clock::now();
        const CareerGame game;
        state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
}

BENCHMARK(StartOfACareer)->UseManualTime()->Unit(benchmark::kMillisecond);

} // namespace
