/*
 * Measures how long the game takes to start with sixty extra parts that do nothing. The first
 * level gets an id that can't be loaded, so each run ends at the logged failure and no level adds
 * to the time.
 */
#include "engine/data/Assets.h"
#include "game/app/RegistrationOrder.h"
#include "game/core/startup/IGameEntryPointLoadable.h"
#include "game/levels/LevelsConfig.h"
#include "tests/game/app/PlayedGame.h"

#include <benchmark/benchmark.h>

using namespace KV;

namespace
{

// Shared by all the parts and set to 0 in each run, to prove that all sixty took part.
int loaded = 0;

class Trifle : public IGameEntryPointLoadable
{
public:
    EntryPointLoadStage Stage() const override { return EntryPointLoadStage::AfterSaveLoad; }

    Task<> OnEntryPointLoading() override
    {
        loaded++;
        return {};
    }
};

void AddTrifles(Builder& builder)
{
    for (int i = 0; i < 60; i++)
        builder.Add<Trifle>().As<IGameEntryPointLoadable>();
    // The builder's order goes by name, so the new one is added to the game's own list.
    std::vector<std::string_view> names(RegistrationOrder().begin(), RegistrationOrder().end());
    names.push_back("Trifle");
    builder.Order(names);
}

/// From the first line to the last step, with the files of configurations and the load screen, but without a level.
void StartWithoutALevel(benchmark::State& state)
{
    for (auto _ : state)
    {
        loaded = 0;
        auto game = std::make_unique<PlayedGame>();
        game->Begin(&AddTrifles);
        Assets::Current().Load<LevelsConfig>("Configs/Levels")->Configs.front()->SetId("None");
        while (!game->log.Contains("Unable to start loading scene None."))
            game->application.Step(1.0 / 60);
        if (loaded != 60) state.SkipWithError("The start went wrong.");
        // Taking the game down isn't part of the start and isn't counted.
        state.PauseTiming();
        game.reset();
        state.ResumeTiming();
    }
}

BENCHMARK(StartWithoutALevel)->Unit(benchmark::kMillisecond);

} // namespace
