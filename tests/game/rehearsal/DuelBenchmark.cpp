/*
 * Measures the duels from both ends: a game server that answers with a league table, and the game
 * that reads tables, settles matches, makes opponents and draws the screens. CrowdedServer is
 * filled through a file and asked directly, without a network. Duels is a played game brought as
 * far as the tank screen; a benchmark goes on from there to the screen it needs and then times
 * single operations or frames. Building either of them is slow, so it happens before the timed
 * loop.
 */
#include "engine/core/Files.h"
#include "engine/data/Json.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/ScrollView.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/pvp/leagues/PvpLeagueCommands.h"
#include "game/pvp/leagues/PvpLeagueScreen.h"
#include "game/pvp/matchmaking/GeneratedPvpOpponentProvider.h"
#include "game/pvp/screens/OpenPvpCommand.h"
#include "game/pvp/screens/PvpScreen.h"
#include "partners/GameServer.h"
#include "saves/BasePersistenceManager.h"
#include "saves/LocalSaveSource.h"
#include "tests/game/app/PlayedGame.h"
#include "tests/support/HeapCount.h"

#include <benchmark/benchmark.h>
#include <boost/json/value.hpp>
#include <fmt/format.h>

using namespace KV;

namespace
{

/// A game server with so many players, and one who speaks with it.
class CrowdedServer
{
public:
    // Signs one player in and syncs her into league 2, where the whole crowd is. The sign-in
    // itself goes out with an empty token; its reply brings the one that later calls carry.
    explicit CrowdedServer(int players) : server(Crowd(players), {})
    {
        const std::string signedIn = Ask("sign-in", R"({"Secret":")" + std::string(64, 'a') + R"(","Create":true})");
        token = ParseTree(signedIn).at("Token").as_string();
        Ask("call/pvp_sync", R"({"n":"Anna","a":3,"t":10,"lg":2,"tank":"Scout","u":[2,1],"ammo":[["Shell",4]]})");
    }

    // Returns the body alone, so a refusal shows only in what the body says.
    std::string Ask(const std::string& call, const std::string& body)
    {
        return server
            .Answer({.Url = "https://players.test/v1/" + call,
                     .Method = "POST",
                     .Headers = {{"Authorization", "Bearer " + token}},
                     .Body = body})
            .Body;
    }

private:
    std::filesystem::path Crowd(int players) const
    {
        Partners::GameServerData data;
        // Trophies repeat after 50 players: player 73 has 23. Among 10,000 players, 200 share each
        // count, so the table has many ties.
        for (int i = 0; i < players; i++)
            data.Accounts.push_back({.User = fmt::format("player{}", i),
                                     .Snapshot = Partners::PlayerSnapshot{.Name = fmt::format("Player {}", i),
                                                                          .Tank = "Scout",
                                                                          .Trophies = i % 50,
                                                                          .League = 2,
                                                                          .Upgrades = {1, 0},
                                                                          .Ammo = {{"Shell", 1}}}});
        WriteFile(folder.Path() / "GameServer.json", WriteJson(data, Json::Plain));
        return folder.Path() / "GameServer.json";
    }

    // Must stay above server: Crowd runs while server is being initialised and already writes into
    // this folder. It is also removed only after the server is gone.
    TemporaryFolder folder;
    Partners::GameServer server;
    std::string token;
};

void AnswerWithATable(benchmark::State& state)
{
    PlayedGame game;
    CrowdedServer server(10'000);
    for (auto _ : state)
        benchmark::DoNotOptimize(server.Ask("call/pvp_table", "{}"));
}

BENCHMARK(AnswerWithATable)->Unit(benchmark::kMillisecond);

/// With the player among his tanks.
struct Duels : PlayedGame
{
    // Ownership is granted before the screen opens, so that it has every tank to show.
    Duels()
    {
        BeginAndLoad();
        Play(3);
        Get<PlayerProgressionDataManager>().SetLevel(3);
        for (const auto& vehicle : Get<MetaProgressionConfigProvider>().Vehicles())
            Get<PlayerVehicleDataManager>().GrantOwnership(vehicle->Id());
        Open();
        Play(3);
    }

    void Open() { application.Finish(Get<CommandsFactory>().Create<OpenPvpCommand>()->ExecuteAsync()); }

    // One iteration is one frame at 60 a second.
    void StepThrough(benchmark::State& state)
    {
        const HeapCount heap(state);
        for (auto _ : state)
            application.Step(1.0 / 60);
    }
};

/// Keeps the league that the server has shown last.
struct TableFile : Durabel::ISavable<PvpLeagueCacheData>
{
    struct File : Durabel::BasePersistenceManager<PvpLeagueCacheData>
    {
        using BasePersistenceManager::BasePersistenceManager;
    };

    // Registers before loading, so the manager knows whom to serve. What was loaded is ignored,
    // because the benchmark sets the table itself before each save.
    explicit TableFile(Durabel::JsonSaveHandler& files) : source(files, "table", "")
    {
        file.Register(*this);
        file.Load();
    }

    void Load(const PvpLeagueCacheData&) override {}

    void Save(PvpLeagueCacheData& data) override { data = table; }

    // Declared before file, which is built from it.
    Durabel::BackgroundLocalSaveSource source;
    File file{source};
    PvpLeagueCacheData table;
};

void ReceiveATable(benchmark::State& state)
{
    Duels game;
    // The server lives only for this line; the loop reads the same answer each time.
    const std::string answer = CrowdedServer(2'000).Ask("call/pvp_table", "{}");
    TableFile kept(game.Get<Durabel::JsonSaveHandler>());
    for (auto _ : state)
    {
        kept.table = PvpTableReply::Read(answer).Table;
        // Leads back to TableFile::Save, which hands over the table just read.
        kept.file.Save();
    }
}

BENCHMARK(ReceiveATable)->Unit(benchmark::kMillisecond);

void MakeATable(benchmark::State& state)
{
    Duels game;
    for (auto _ : state)
        benchmark::DoNotOptimize(game.Get<PvpLeagueRoster>().Build(2, 0, 82));
}

BENCHMARK(MakeATable)->Unit(benchmark::kMillisecond);

void SettleADuel(benchmark::State& state)
{
    Duels game;
    auto& duels = game.Get<PvpService>();
    const VehicleBuildPointer build = game.Get<PlayerVehicleDataManager>().GetBuild("Scout");
    const PvpMatchSetup match{
        .Id = "duel", .Player = build, .Opponent = std::make_shared<PvpOpponent>(PvpOpponent{.Build = build})};
    for (auto _ : state)
    {
        // CompleteMatch needs a match that has begun, and each iteration uses one up. Beginning it
        // again under the same id is not part of the measured time.
        state.PauseTiming();
        duels.TryBeginMatch(match);
        state.ResumeTiming();
        benchmark::DoNotOptimize(duels.CompleteMatch("duel", true));
    }
}

BENCHMARK(SettleADuel)->Unit(benchmark::kMillisecond);

void OpenTheTanksForDuels(benchmark::State& state)
{
    Duels game;
    auto& frame = game.Get<UIFrame>();
    for (auto _ : state)
    {
        // Hiding the screen is left out of the time. What counts is Show and the first frame after
        // it, without a transition that would spread the work over more frames.
        state.PauseTiming();
        game.application.Finish(frame.Hide<PvpScreen>(Transition::None));
        state.ResumeTiming();
        Forget(frame.Show<PvpScreen>(game.Get<PvpScreenViewModel>(), {.Transition = Transition::None}));
        game.application.Step(1.0 / 60);
    }
}

BENCHMARK(OpenTheTanksForDuels)->Unit(benchmark::kMillisecond);

void FrameOfTheTanksForDuels(benchmark::State& state)
{
    // The constructor has already played three seconds with the screen open, so these are frames
    // of a settled screen.
    Duels().StepThrough(state);
}

BENCHMARK(FrameOfTheTanksForDuels)->Unit(benchmark::kMicrosecond);

void ScrolledFrameOfALeague(benchmark::State& state)
{
    Duels game;
    game.Get<CommandsFactory>().Create<OpenPvpLeaderboardCommand>()->Execute();
    game.Play(3);
    ScrollView& list = *game.Get<UIFrame>().Find<PvpLeagueScreen>()->Object().GetInChildren<ScrollView>();
    const HeapCount heap(state);
    // Moves on by 37 each frame and starts over at the end, so that new rows keep coming into
    // view. With a largest offset of 100 it goes 37, 74, 11. The list must be longer than its
    // view, since fmod by zero gives no number.
    for (float offset = 0; auto _ : state)
    {
        list.SetOffset({0, offset = std::fmod(offset + 37, list.MaxOffset().y)});
        game.application.Step(1.0 / 60);
    }
}

BENCHMARK(ScrolledFrameOfALeague)->Unit(benchmark::kMicrosecond);

/// After a victory: trophies fly into the row, and it rises past the others.
void FrameInWhichThePlayerRises(benchmark::State& state)
{
    Duels game;
    const auto victory =
        std::make_shared<PvpResultReceipt>(PvpResultReceipt{.Won = true, .PreviousTrophies = 6, .Trophies = 13});
    game.Get<CommandsFactory>().Create<ShowPvpLeagueProgressCommand>()->WithResult(victory)->Execute();
    // Half a second for the screen to come, so that the timed frames fall into the rise from 6 to
    // 13 trophies.
    game.Play(0.5);
    game.StepThrough(state);
}

// The count is fixed because the animation ends: 150 frames are 2.5 seconds. Left to choose, the
// library could run on and average in frames where nothing moves.
BENCHMARK(FrameInWhichThePlayerRises)->Unit(benchmark::kMicrosecond)->Iterations(150);

void FrameOfTheLeagueRoad(benchmark::State& state)
{
    Duels game;
    game.Get<CommandsFactory>().Create<OpenPvpLeaguesCommand>()->Execute();
    game.Play(3);
    game.StepThrough(state);
}

BENCHMARK(FrameOfTheLeagueRoad)->Unit(benchmark::kMicrosecond);

/// Thirty-five frames work on it.
void MakeAnOpponent(benchmark::State& state)
{
    Duels game;
    const VehicleBuildPointer build = game.Get<PlayerVehicleDataManager>().GetBuild("Scout");
    // The time includes the application's steps until the task is done, not only the search for a
    // build.
    for (auto _ : state)
        benchmark::DoNotOptimize(
            game.application.Finish(game.Get<GeneratedPvpOpponentProvider>().GenerateBuild(build, {})));
}

BENCHMARK(MakeAnOpponent)->Unit(benchmark::kMillisecond);

} // namespace
