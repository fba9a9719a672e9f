#include "engine/data/Localization.h"
#include "game/core/clock/TrustedClock.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/core/remote/RemoteGameConfigLoader.h"
#include "game/hud/settings/SettingsCommands.h"
#include "tests/game/app/PlayedGame.h"

#include <benchmark/benchmark.h>

using namespace KV;

namespace
{

/// A document of 10 KB.
class LargeDocumentLoader : public RemoteGameConfigLoader
{
public:
    using RemoteGameConfigLoader::RemoteGameConfigLoader;

    std::string DataSource() const override
    {
        std::string list;
        while (list.size() < 10'000)
            list += std::string(list.empty() ? "" : ",") +
                    R"({"$type":"KV.Restrictions.BoolRestriction, Game","Pass":true})";
        return R"({"MovementAvailabilityRestrictions":[)" + list + "]}";
    }
};

void ReadAndApplyAllDocuments(benchmark::State& state)
{
    PlayedGame game;
    game.Begin();
    GameConfig config;
    for (auto _ : state)
        for (int i = 0; i < 24; i++)
            LargeDocumentLoader(config).OnEntryPointLoading().Result();
    if (config.MovementAvailabilityRestrictions.size() < 100) state.SkipWithError("Nothing was read.");
}

void TellTheTime(benchmark::State& state)
{
    PlayedGame game;
    game.BeginAndLoad();
    game.application.Step(0.1);
    Clock::Current().SetStepped(false); // as for a player
    const auto& clock = game.Get<TrustedClock>();
    if (clock.Source() != TrustedClockSource::Server) state.SkipWithError("No server has answered.");
    for (auto _ : state)
        benchmark::DoNotOptimize(clock.UtcNow());
}

/// With the settings open, over a level: until everything is laid out again and drawn, since letters find their places
/// only then. The argument says whether the language changes; the difference is what that takes.
void ShowAFrame(benchmark::State& state)
{
    PlayedGame game({{"display", "offscreen"}, {"size", "90x160"}});
    game.BeginAndLoad();
    game.application.Finish(game.Get<CommandsFactory>().Create<OpenSettingsCommand>()->ExecuteAsync());
    bool isGerman = false;
    for (auto _ : state)
    {
        if (state.range(0) == 1) Localization::Find()->Select((isGerman = !isGerman) ? "de" : "en");
        game.application.Step(0);
    }
}

BENCHMARK(ReadAndApplyAllDocuments)->Unit(benchmark::kMillisecond);
BENCHMARK(TellTheTime);
BENCHMARK(ShowAFrame)->ArgName("ChangeLanguage")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

} // namespace
