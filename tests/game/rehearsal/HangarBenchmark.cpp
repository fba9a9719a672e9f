/*
 * Measures the hangar as a player feels it: coins spent, upgrades bought, vehicles changed,
 * pictures drawn and screens opened. OpenHangar loads a game and opens the hangar before the clock
 * runs, and most benchmarks then act through the same view models as the screen's buttons.
 * Whatever only restores the starting state, or lets animations run out, happens while the timer
 * is paused.
 */
#include "engine/render/Graphics.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/hangar/ammo/AmmoScreen.h"
#include "game/hangar/vehicles/HangarScreen.h"
#include "game/hud/UIFrameExtensions.h"
#include "game/shop/screen/ShopScreen.h"
#include "tests/game/app/PlayedGame.h"
#include "tests/support/HeapCount.h"

#include <benchmark/benchmark.h>
#include <chrono>
#include <limits>

using namespace KV;

namespace
{

struct OpenHangar
{
    explicit OpenHangar(Settings settings = {}) : game(std::move(settings))
    {
        game.BeginAndLoad();
        // The largest number there is, so that spending in a long run doesn't empty the purse.
        PlayedGame::Get<InventoryStorage>().Set(ItemType::SoftCurrency, std::numeric_limits<int>::max(), "benchmark");
        game.application.Finish(game.Get<CommandsFactory>().Create<OpenHangarCommand>()->ExecuteAsync());
        game.Play(1);
    }

    PlayedGame game;
};

/// Nothing that one sees changes but the number.
void CoinWhileTheHangarIsOpen(benchmark::State& state)
{
    const OpenHangar hangar;
    auto& inventory = PlayedGame::Get<InventoryStorage>();
    // Created after the hangar is open, so that the heap use of loading stays out of the count.
    const HeapCount heap(state);
    for (auto _ : state)
        inventory.TrySpend(ItemType::SoftCurrency, 1, "benchmark");
}

BENCHMARK(CoinWhileTheHangarIsOpen);

/// With everything on the screen told.
void UpgradeInTheHangar(benchmark::State& state)
{
    const OpenHangar hangar;
    auto& screen = PlayedGame::Get<HangarScreenViewModel>();
    auto& vehicles = PlayedGame::Get<PlayerVehicleDataManager>();
    const HeapCount heap(state);
    for (auto _ : state)
    {
        screen.SelectedVehicle.Value()->Upgrade.Execute();
        // At four stars the progress is reset, so that there is something left to buy however many
        // iterations are run. Until then the timer isn't touched, as pausing has a cost of its
        // own.
        if (vehicles.GetVehicleProgress("Scout").Stars < 4) continue;
        state.PauseTiming();
        vehicles.ResetProgress();
        vehicles.Reconcile();
        state.ResumeTiming();
    }
}

BENCHMARK(UpgradeInTheHangar);

/// The tap, up to the moment at which the next vehicle stands there.
void NextVehicle(benchmark::State& state)
{
    OpenHangar hangar;
    for (auto _ : state)
    {
        PlayedGame::Get<HangarScreenViewModel>().NextVehicle.Execute();
        state.PauseTiming();
        // Lets the new vehicle settle outside the measured time, so that each tap starts from a
        // hangar at rest.
        hangar.game.Play(0.5);
        state.ResumeTiming();
    }
}

BENCHMARK(NextVehicle)->Iterations(60)->Unit(benchmark::kMicrosecond);

/// From the tap on its card, for one of which nothing is there yet.
void VehicleFromTheList(benchmark::State& state)
{
    // Kept outside the loop, so it is the worst frame of all iterations and not of the last.
    double worstFrame = 0;
    for (auto _ : state)
    {
        state.PauseTiming();
        // A new game for each iteration: in one that goes on, the vehicle would already be loaded
        // the second time.
        auto hangar = std::make_unique<OpenHangar>();
        bool isThere = false;
        const Subscription shown =
            PlayedGame::Get<HangarSceneViewModel>().PreviewShown.Subscribe([&] { isThere = true; });
        const auto card =
            std::dynamic_pointer_cast<TankCardViewModel>(PlayedGame::Get<HangarScreenViewModel>().Tanks[3]);
        state.ResumeTiming();
        card->Select.Execute();
        // Plays frames until the preview reports itself. The total tells how long the player
        // waits, and the worst frame whether the picture stutters meanwhile.
        while (!isThere)
        {
            const auto begin = std::chrono::steady_clock::now();
            hangar->game.application.Step(1.0 / 60);
            const std::chrono::duration<double, std::milli> passed = std::chrono::steady_clock::now() - begin;
            worstFrame = std::max(worstFrame, passed.count());
        }
        state.PauseTiming();
        // Taking the game down is slow too and must not count.
        hangar.reset();
        state.ResumeTiming();
    }
    state.counters["worst frame, ms"] = worstFrame;
}

BENCHMARK(VehicleFromTheList)->Iterations(5)->Unit(benchmark::kMillisecond);

void PictureOfTheHangar(benchmark::State& state)
{
    const OpenHangar hangar{{{"display", "offscreen"}, {"size", "540x1200"}}};
    for (auto _ : state)
    {
        // Asks for a new picture, since nothing in the hangar has to change between two
        // iterations.
        Application::Current().Redraw();
        CaptureFrame(); // waits until it is drawn
    }
}

BENCHMARK(PictureOfTheHangar)->Iterations(30)->Unit(benchmark::kMillisecond);

// Measures the call that shows a screen together with the first frame after it. The rest of the
// opening, the closing and a pause to settle are left out of the time.
template <class Screen, class Model>
void Open(benchmark::State& state)
{
    PlayedGame game;
    game.BeginAndLoad();
    game.Play(1);
    auto& frame = PlayedGame::Get<UIFrame>();
    // Creates the view beforehand, so that the first iteration doesn't also pay for building it.
    FindOrCreate<Screen>(frame, PlayedGame::Get<IViewFactory>());
    for (auto _ : state)
    {
        const Task<> shown = frame.Show<Screen>(PlayedGame::Get<Model>());
        game.application.Step(1.0 / 60);
        state.PauseTiming();
        game.application.Finish(shown);
        game.application.Finish(frame.Hide<Screen>());
        game.Play(0.5);
        state.ResumeTiming();
    }
}

BENCHMARK(Open<HangarScreen, HangarScreenViewModel>)->Iterations(20)->Unit(benchmark::kMillisecond);
BENCHMARK(Open<AmmoScreen, AmmoScreenViewModel>)->Iterations(20)->Unit(benchmark::kMillisecond);
BENCHMARK(Open<ShopScreen, ShopScreenViewModel>)->Iterations(20)->Unit(benchmark::kMillisecond);

} // namespace
