#include "engine/core/Errors.h"
#include "engine/core/Files.h"
#include "engine/core/Text.h"
#include "engine/data/Assets.h"
#include "engine/host/Application.h"
#include "engine/host/Program.h"
#include "game/app/Game.h"
#include "game/common/WireboxProvider.h"
#include "game/levels/LevelLoader.h"
#include "game/meta/chests/DailyChestsService.h"
#include "game/meta/rewards/BattleRewardsService.h"
#include "game/pvp/matchmaking/PvpMatchmakingConfig.h"
#include "game/rehearsal/RehearsalStage.h"
#include "game/rehearsal/career/CareerGame.h"
#include "game/rehearsal/career/RandomCareer.h"
#include "game/rehearsal/proving/Figures.h"
#include "tools/career/PlayedCareer.h"

#include <chrono>
#include <cstdio>

using namespace KV;

namespace
{

constexpr const char* Usage = R"(Plays careers, and tells what became of them.
    career [--battles 200] [--wins 0.6] [--seed 3]      without battles: of a player who buys what is cheapest
    career --random 1000 [--seed 3]                     in which anything happens; those with a fault are printed
    career --played [--player Gunner] [--days 14] [--renew]
                                                        with battles and duels, played by a bot; says which figures
                                                        have changed, or writes them down anew
)";

const Setting BattlesSetting("battles", "N", "is how many the player fights");
const Setting WinsSetting("wins", "SHARE", "is how many of them are won, from 0 to 1");
const Setting RandomSetting("random", "COUNT", "draws so many careers");
const Setting PlayedSetting("played", "", "fights real battles");
const Setting PlayerSetting("player", "NAME", "is the opponent who plays as well as the player");
const Setting DaysSetting("days", "N", "is how long the player plays");
const Setting RenewSetting("renew", "", "writes the figures down anew");

constexpr const char* CareerFile = "tools/career/Figures.txt"; // from the project's top

int PlayRandom(int count, std::uint64_t seed)
{
    const auto start = std::chrono::steady_clock::now();
    int faulty = 0, saves = 0, starts = 0;
    for (int i = 0; i < count; i++)
    {
        const CareerReport report = PlayRandomCareer(seed + static_cast<std::uint64_t>(i), 200);
        saves += report.Saves;
        starts += report.Starts;
        if (report.Faults.empty()) continue;
        faulty++;
        std::printf("Seed %llu: %s\n%s\n", static_cast<unsigned long long>(seed) + i, report.Faults[0].c_str(),
                    report.Story.c_str());
    }
    const std::chrono::duration<double> watch = std::chrono::steady_clock::now() - start;
    std::printf("%d careers, %d saves, %d starts in %.1f s; %d with faults\n", count, saves, starts, watch.count(),
                faulty);
    return faulty > 0 ? 1 : 0;
}

int PlayWithoutBattles(int count, float wins, std::uint64_t seed)
{
    constexpr int BattlesPerDay = 6;
    Random random(seed);
    CareerGame game;
    Shopper shopper(game.Services(), [&game] {
        if (game.Ads.IsShowing()) game.Ads.Close(true);
    });
    std::printf("battles  %s\n", Shopper::Heading());
    for (int battle = 1; battle <= count; battle++)
    {
        const bool hasWon = random.Value() < wins;
        if (battle % BattlesPerDay == 0) game.Get<DailyChestsService>().DebugStartNewDay();
        auto& rewards = game.Get<BattleRewardsService>();
        rewards.CompleteBattle(rewards.BeginBattle(), hasWon ? MatchOutcome::PlayerWon : MatchOutcome::PlayerLost);
        if (hasWon) game.Get<DailyChestsService>().DebugEarn();
        shopper.ShopAsync().Result();
        if (battle * 10 / count > (battle - 1) * 10 / count)
            std::printf("%7d  %s\n", battle, shopper.Describe().c_str());
    }
    return 0;
}

int PlayBattles(const Settings& given)
{
    const TemporaryFolder data;
    Settings settings = Settings::ForPlayer("career", given);
    settings.Set("display", "none");
    settings.Set("data", data.Path());
    Application application(settings);
    Random random(static_cast<std::uint64_t>(given.Number(SeedSetting, 1)));
    const Subscription current = Random::MakeCurrent(random);
    Scope* game = nullptr;
    application.Finish(StartGame([&](Builder& builder) {
        InstallNoPartners(builder);
        builder.OnBuilt([&](Scope& scope) { game = &scope; });
    }));
    while (!game->Get<LevelLoader>().GetScene().IsLoaded())
        application.Step(1.0 / 50);
    game->Get<PvpMatchmakingConfig>().SearchDurationSeconds = {0, 0};

    const std::string player = given.Text(PlayerSetting, "Gunner");
    PlayedCareer career(*game, Assets::Current().Load<BotDifficultyConfig>("Configs/Opponents/" + player));
    std::puts(PlayedCareer::Heading().c_str());
    for (int days = ToInt32(given.Number(DaysSetting, 14)); days > 0; days--)
    {
        const Task<> day = career.PlayDayAsync();
        while (!day.IsDone())
            application.Step(1.0 / 50);
        day.Result();
        std::puts(career.LastDay().c_str());
        std::fflush(stdout);
    }

    const std::string figures = career.Figures();
    std::printf("\n%s", figures.c_str());
    if (given.Has(RenewSetting))
        WriteFile(CareerFile, "// What a career comes to, as the developers want it: " + player +
                                  " plays two weeks, six levels and four duels a day, and never pays.\n"
                                  "// After a wanted change: build/dev/career --played --renew\n\n" +
                                  figures);
    else if (const auto wanted = ReadFile(CareerFile))
        std::printf("\n%s", FindStrayFigures(*wanted, figures).c_str());
    return 0;
}

int Run(const Settings& given)
{
    if (given.Has(PlayedSetting)) return PlayBattles(given);
    const Application application(given);
    const RehearsalStage stage;
    const auto seed = static_cast<std::uint64_t>(given.Number(SeedSetting, 1));
    if (given.Has(RandomSetting)) return PlayRandom(static_cast<int>(given.Number(RandomSetting)), seed);
    return PlayWithoutBattles(static_cast<int>(given.Number(BattlesSetting, 200)),
                              static_cast<float>(given.Number(WinsSetting, 0.6)), seed);
}

} // namespace

int main(int count, char** arguments)
{
    return RunProgram(count, arguments, &Run, Usage);
}
