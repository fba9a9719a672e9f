/*
 * Plays careers in one of five ways, chosen by the settings: quick ones without battles, random
 * ones in search of faults, fully played ones, duels after purchases, or a search for a campaign
 * seed. The fully played ones run in forked processes; each writes its log as JSON into a
 * temporary folder, and the parent waits, reads the logs back and describes them. RunningGame
 * holds a whole game for the played careers and the paid duels, while the other ways share the
 * Application made in Run.
 */
#include "engine/core/Errors.h"
#include "engine/core/Files.h"
#include "engine/core/Text.h"
#include "engine/data/Assets.h"
#include "engine/data/Json.h"
#include "engine/host/Application.h"
#include "engine/host/Folders.h"
#include "engine/host/Program.h"
#include "game/app/Game.h"
#include "game/levels/LevelLoader.h"
#include "game/pvp/matchmaking/PvpMatchmakingConfig.h"
#include "game/rehearsal/RehearsalStage.h"
#include "game/rehearsal/career/CampaignSeed.h"
#include "game/rehearsal/career/RandomCareer.h"
#include "game/rehearsal/proving/Figures.h"
#include "tools/career/PaidDuels.h"
#include "tools/career/PlayedCareer.h"
#include "tools/career/QuickCareer.h"

#include <chrono>
#include <csignal>
#include <cstdio>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace KV;

namespace
{

constexpr const char* Usage = R"(Plays careers, and tells what became of them.
    career [--battles 200] [--wins 0.6] [--seed 3]      without battles: of a player who buys what is cheapest
    career --random 1000 [--seed 3]                     in which anything happens; those with a fault are printed
    career --played [--player Gunner] [--days 60] [--careers 3] [--at-once 3] [--renew]
                                                        with battles and duels, played by a bot; says which figures
                                                        have changed, or writes them down anew
    career --paid [--player Gunner] [--battles 400]     duels of players who have paid, among others who haven't
    career --find-seed [--seed 1]                       a seed that shuffles the campaign well, once a place is new
)";

const Setting BattlesSetting("battles", "N", "is how many the player fights");
const Setting WinsSetting("wins", "SHARE", "is how many of them are won, from 0 to 1");
const Setting RandomSetting("random", "COUNT", "draws so many careers");
const Setting PlayedSetting("played", "", "fights real battles");
const Setting PlayerSetting("player", "NAME", "is the opponent who plays as well as the player");
const Setting DaysSetting("days", "N", "is how long the player plays");
const Setting CareersSetting("careers", "N", "is how many players there are");
const Setting AtOnceSetting("at-once", "N", "is how many of them play at the same time");
const Setting PaidSetting("paid", "", "shows what money buys");
const Setting FindSeedSetting("find-seed", "", "looks for a seed of the campaign");
const Setting RenewSetting("renew", "", "writes the figures down anew");

constexpr const char* CareerFile = "tools/career/Figures.txt"; // from the project's top

// Each career has a seed of its own, seed + i, so one that is printed can be played again alone
// with --random 1 --seed and its number. Only the first fault of each is shown, and a single
// faulty career makes the result 1.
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

int PrintCampaignSeed(int first)
{
    const auto campaign = Assets::Current().Load<LevelsProgressionConfig>("Configs/LevelsProgression");
    std::printf("%d\n", FindCampaignSeed(*campaign, first));
    return 0;
}

int PlayWithoutBattles(int count, float wins, std::uint64_t seed)
{
    Random random(seed);
    QuickCareer career;
    std::printf("battles  something new  %s\n", Shopper::Heading());
    int successes = 0; // battles after which he had something new, since the last line
    for (int battle = 1; battle <= count; battle++)
    {
        // A copy taken before the fight, as the fight changes what the player owns.
        const Shopper::Wealth before = career.Player().Owns();
        career.Fight(random.Value() < wins);
        successes += career.Player().Owns() != before;
        // True whenever another tenth of the battles is done, so there are at most ten lines: with
        // 200 battles the first comes at 20, where 200 / 200 = 1 exceeds 190 / 200 = 0. The count
        // of successes starts anew with each line.
        if (battle * 10 / count > (battle - 1) * 10 / count)
            std::printf("%7d  %13d  %s\n", battle, std::exchange(successes, 0), career.Player().Describe().c_str());
    }
    return 0;
}

/// The game itself, without display and partners, at its first level.
class RunningGame
{
public:
    RunningGame(const Settings& given, std::uint64_t seed)
        : application(SettingsFor(given, data)), random(seed), current(Random::MakeCurrent(random))
    {
        // The callback stores the scope while the game starts; Services() may be used only after
        // that.
        application.Finish(StartGame([this](Builder& builder) {
            InstallNoPartners(builder);
            builder.OnBuilt([this](Scope& built) { scope = &built; });
        }));
        // Steps until the first level is there, so whoever makes a RunningGame can use it at once.
        while (!Services().Get<LevelLoader>().GetScene().IsLoaded())
            application.Step(1.0 / 50);
    }

    Scope& Services() const { return *scope; }

private:
    // Static because it runs while the application is still to be made. Display and data are set
    // last and so win over what was given: each game keeps its data in a folder of its own.
    static Settings SettingsFor(const Settings& given, const TemporaryFolder& data)
    {
        Settings settings = Settings::ForPlayer("career", given);
        settings.Set("display", "none");
        settings.Set("data", data.Path());
        return settings;
    }

    // The order of these members matters: the application is made with the path of data, and goes
    // before the folder does. Likewise current is given up before the random it refers to.
    TemporaryFolder data;
    Application application;
    Random random;
    Subscription current;
    Scope* scope = nullptr;
};

std::shared_ptr<BotDifficultyConfig> LoadPlayer(const Settings& given)
{
    return Assets::Current().Load<BotDifficultyConfig>("Configs/Opponents/" + given.Text(PlayerSetting, "Gunner"));
}

CareerLog PlayCareer(const Settings& given, std::uint64_t seed)
{
    RunningGame game(given, seed);
    // No time is spent on searching for an opponent.
    game.Services().Get<PvpMatchmakingConfig>().SearchDurationSeconds = {0, 0};
    PlayedCareer career(game.Services(), LoadPlayer(given));
    for (int days = given.Count(DaysSetting, 60); days > 0; days--)
    {
        PlayOut(career.PlayDayAsync());
        std::printf("%4llu  %s\n", static_cast<unsigned long long>(seed), career.LastDay().c_str());
        // PlayChild leaves by _exit, which doesn't write out what stdio still holds, so each line
        // has to be flushed here.
        std::fflush(stdout);
    }
    return career.Log();
}

/// A fault ends it at once: what the parent has on its stack stays the parent's.
[[noreturn]] void PlayChild(const Settings& given, std::uint64_t seed, const std::filesystem::path& log) noexcept
{
    // Has the kernel kill this child when its parent dies, so that no career plays on alone.
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    // An exception that reached this noexcept function would terminate the process; the parent
    // then sees a status other than 0.
    WriteFile(log, WriteJson(PlayCareer(given, seed), Json::Plain));
    // Skips destructors and exit handlers, which in a forked child would act on copies of the
    // parent's objects, the folder of logs among them.
    _exit(0);
}

/// Each in a process of its own, some at once.
std::vector<CareerLog> PlayCareers(const Settings& given)
{
    const TemporaryFolder logs;
    const auto first = static_cast<std::uint64_t>(given.Number(SeedSetting, 1));
    const int count = given.Count(CareersSetting, 3), atOnce = given.Count(AtOnceSetting, 3);
    const auto file = [&](int career) { return logs.Path() / std::to_string(career); };
    const auto awaitOne = [] {
        int status = 0;
        // Takes whichever child ends next. An exit code or a signal both make the status differ
        // from 0, and one such career gives up the whole run.
        if (wait(&status) < 0 || status != 0) throw InvalidOperationError("A career has ended too early.");
    };
    std::printf("seed  %s\n", PlayedCareer::Heading().c_str());
    // Must come before fork: an unwritten heading would be copied into each child and printed
    // again by it.
    std::fflush(stdout);
    for (int i = 0; i < count; i++)
    {
        // Once atOnce children run, one must end before the next starts. With 5 careers, 3 at
        // once, this waits twice and the loop below three times, so each child is awaited once.
        if (i >= atOnce) awaitOne();
        if (fork() != 0) continue;
        PlayChild(given, first + static_cast<std::uint64_t>(i), file(i));
    }
    for (int i = 0; i < std::min(count, atOnce); i++)
        awaitOne();
    std::vector<CareerLog> careers;
    // Read by number, not in the order of finishing, so careers stay in the order of their seeds.
    for (int i = 0; i < count; i++)
        careers.push_back(ReadJson<CareerLog>(ReadFile(file(i)).value(), Json::Plain));
    return careers;
}

int PlayBattles(const Settings& given)
{
    const std::vector<CareerLog> careers = PlayCareers(given);
    const std::string figures = DescribeCareers(careers);
    std::printf("\n%s\n%s\n%s", DescribePlaces(careers).c_str(), DescribeDefeats(careers).c_str(), figures.c_str());
    // Either writes the figures down or compares them with those on file; without such a file
    // nothing is compared. Figures that differ don't change the result, which is 0.
    if (given.Has(RenewSetting))
        RenewFigures(CareerFile, figures);
    else if (const auto wanted = ReadFile(CareerFile))
        std::printf("\n%s", FindStrayFigures(*wanted, figures).c_str());
    return 0;
}

int Run(const Settings& given)
{
    if (!given.Words().empty()) return WronglyUsed;
    const auto seed = static_cast<std::uint64_t>(given.Number(SeedSetting, 1));
    // Played careers and paid duels get their Application from RunningGame, the former in each
    // child, so both branch off before the one below is made. Where several ways are asked for,
    // the first one checked here wins.
    if (given.Has(PlayedSetting)) return PlayBattles(given);
    if (given.Has(PaidSetting))
    {
        RunningGame game(given, seed);
        PlayPaidDuels(LoadPlayer(given), given.Count(BattlesSetting, 400));
        return 0;
    }
    const Application application(given);
    const RehearsalStage stage;
    if (given.Has(FindSeedSetting)) return PrintCampaignSeed(static_cast<int>(seed));
    if (given.Has(RandomSetting)) return PlayRandom(given.Count(RandomSetting), seed);
    return PlayWithoutBattles(given.Count(BattlesSetting, 200), static_cast<float>(given.Number(WinsSetting, 0.6)),
                              seed);
}

} // namespace

int main(int count, char** arguments)
{
    return RunProgram(count, arguments, &Run, Usage);
}
