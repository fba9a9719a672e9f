/*
 * Lets computer opponents fight battles in the real game and prints how they did. PlayBots starts
 * the game with seeded random numbers and a temporary data folder, and then runs duels, a
 * tournament, many battles or a single one, depending on the settings. In a series of battles,
 * BotTour draws a plan for each, the battle plays out, and its report goes into a Table. A single
 * battle is told line by line instead, and an Album can add pictures. Both return 1 if there were
 * faults, and 0 otherwise.
 */
#include "tools/battle/Bots.h"

#include "engine/core/Errors.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/data/Assets.h"
#include "engine/data/Suggest.h"
#include "engine/host/Application.h"
#include "engine/host/Program.h"
#include "engine/render/Graphics.h"
#include "game/app/Game.h"
#include "game/common/WeightedRandom.h"
#include "game/common/WireboxProvider.h"
#include "game/hud/toasts/GameplayToastsConfig.h"
#include "game/levels/LevelLoader.h"
#include "game/levels/LevelsCheck.h"
#include "game/levels/opponents/MissionDifficultyService.h"
#include "tools/battle/Duels.h"
#include "tools/battle/Settings.h"
#include "tools/battle/Tournament.h"

#include <chrono>
#include <cstdio>
#include <fmt/format.h>

namespace KV
{

const Setting BotsSetting("bots", "NAMES", "lets these opponents play, the first one with the player's tank; or any");
const Setting DuelsSetting("duels", "", "fights duels against whomever the game finds");

namespace
{

const Setting TankSetting("tank", "KIND", "fights duels in the player's Newest tank, or in a Plain one");
const Setting LevelSetting("level", "NAME", "plays there, and not everywhere");
const Setting StageSetting("stage", "N", "gives both what opponents have in that level of the campaign");
const Setting DriveSetting("drive", "HOW",
                           "what the player does with his drive buttons: Forward, Back, Chance, or Curious");
const Setting PoolSetting("pool", "NAME", "takes opponents from this pool, which follows the player's wins and losses");

const Setting TournamentSetting("tournament", "KIND", "compares all vehicles or all projectiles");

// Print compares each name with the one before it, so the order decides which pairs are shown.
// Each name is also that of a config to load.
constexpr std::string_view Names[] = {"Recruit", "Gunner", "Veteran", "Ace"}; // the weakest first
constexpr int MaxStage = 40;

std::shared_ptr<BotDifficultyConfig> LoadBot(std::string_view name)
{
    return Assets::Current().Load<BotDifficultyConfig>(fmt::format("Configs/Opponents/{}", name));
}

std::shared_ptr<LevelConfig> FindLevel(const std::string& name)
{
    std::vector<std::string> names;
    for (const auto& level : WireboxProvider::Resolve<LevelsConfig>()->Configs)
    {
        if (level->Id() == name) return level;
        names.push_back(level->Id());
    }
    throw KeyNotFoundError(DescribeMissing("level", name, names));
}

/// The first kind without the setting.
template <class T>
T ReadKind(const Settings& given, const Setting& setting)
{
    // This is the kind with the value 0, so that one has to be the default.
    if (!given.Has(setting)) return {};
    const std::string name = given.Text(setting);
    std::vector<std::string_view> kinds;
    for (const EnumValue& kind : TypeOf<T>().Values())
    {
        if (EqualsIgnoringCase(kind.Name, name)) return static_cast<T>(kind.Value);
        kinds.push_back(kind.Name);
    }
    throw ArgumentError(fmt::format("--{} is one of {}, and not '{}'.", setting.Name, fmt::join(kinds, ", "), name));
}

/// The one that was asked for, or all, as far as they have a place for each opponent.
std::vector<std::shared_ptr<LevelConfig>> FindLevels(const Settings& given, std::size_t opponents)
{
    // A copy, so that erasing levels below leaves the game's own list alone.
    auto levels = WireboxProvider::Resolve<LevelsConfig>()->Configs;
    if (given.Has(LevelSetting)) levels = {FindLevel(given.Text(LevelSetting))};
    // This goes for a level asked for by name, too: if it is too small, the list ends up empty and
    // the call fails rather than playing elsewhere.
    std::erase_if(levels, [&](const std::shared_ptr<LevelConfig>& level) {
        return CountOpponentPlaces(Assets::Current(), *level) < opponents;
    });
    if (levels.empty()) throw ArgumentError(fmt::format("There is no place for {} opponents.", opponents));
    return levels;
}

/// What all battles of one difficulty, of one against another, or in one place have come to.
struct Record
{
    int Battles = 0, Wins = 0;
    BotSide Sum;
    double Seconds = 0;

    void Add(bool hasWon, const BotSide& side, double seconds)
    {
        Battles++;
        Wins += hasWon;
        Sum += side;
        Seconds += seconds;
    }
};

/// Counts who has won against whom, and how.
class Table
{
public:
    void Add(const BotBattlePlan& plan, const BotBattleReport& report)
    {
        // Several opponents are counted together under the name of the first.
        const std::string player = plan.Player->Name(), opponent = plan.Opponents[0]->Name();
        const bool hasWon = report.Outcome == MatchOutcome::PlayerWon;
        // Each battle counts once for either side. A bot that plays against itself gets two
        // battles in its row, one from each side.
        AddSide(player, opponent, hasWon, report.Player, report.Seconds);
        AddSide(opponent, player, !hasWon, report.Opponents, report.Seconds);
        endless += report.Outcome == MatchOutcome::InProgress;
        players += report.Player;
        opponents += report.Opponents;
        for (const auto& [toast, count] : report.Toasts)
            toasts[toast] += count;
        places[plan.Level->Id()].Add(hasWon, report.Player, report.Seconds);
    }

    void Print()
    {
        std::printf("              battles  won  turns  hits  seconds  drives  stuck\n");
        // A record exists only once a battle was added, so Battles is at least 1, but a bot may
        // not have fired a shot. Percentages are cut off: 2 wins in 3 battles show as 66. Drives
        // and stuck are totals, unlike turns and seconds.
        for (const auto& [name, all] : records)
            std::printf("%-12s %8d %3d %% %6d %3d %% %8.0f %7d %6d\n", name.c_str(), all.Battles,
                        100 * all.Wins / all.Battles, all.Sum.Turns / all.Battles,
                        100 * all.Sum.Hits / std::max(all.Sum.Shots, 1), all.Seconds / all.Battles, all.Sum.Drives,
                        all.Sum.Stuck);
        // Looks up the stronger of two neighbours first, as in Gunner against Recruit. It uses
        // find because [] would add an empty pair, whose 0 battles can't be divided by.
        for (std::size_t i = 1; i < std::size(Names); i++)
            if (const auto pair = pairs.find({std::string(Names[i]), std::string(Names[i - 1])}); pair != pairs.end())
                std::printf("%s beats %s in %d %% of %d battles\n", pair->first.first.c_str(),
                            pair->first.second.c_str(), 100 * pair->second.Wins / pair->second.Battles,
                            pair->second.Battles);
        std::printf(
            "%d without end; the player saw no opponent for %.1f %% of his aiming time; while opponents aimed, he "
            "wasn't in the picture for %.1f %%, and they for %.1f %%\n",
            endless, 100 * players.Blind / std::max(players.Aiming, 1.0),
            100 * opponents.Blind / std::max(opponents.Aiming, 1.0),
            100 * opponents.Unseen / std::max(opponents.Aiming, 1.0));
        std::printf("toasts:");
        // Goes through the game's toasts and not the counted ones, so that those that didn't come
        // up are listed with 0.
        for (const auto& toast : WireboxProvider::Resolve<GameplayToastsConfig>()->Configs)
            std::printf(" %s %d", toast->title.Entry.c_str(), toasts[toast->title.Entry]);
        std::puts("");
        PrintPlaces();
    }

private:
    /// What there is to die of, too, for a player who drives where he likes.
    void PrintPlaces() const
    {
        std::string table = "the player    battles  won  died of:";
        for (const EnumValue& killer : TypeOf<Killer>().Values())
            table += fmt::format(" {}", killer.Name);
        for (const auto& [name, all] : places)
        {
            // These columns take 36 characters, as many as the start of the header, so the deaths
            // line up below their names as long as the level's name fits into 12.
            table += fmt::format("\n{:12} {:8} {:3} %         ", name, all.Battles, 100 * all.Wins / all.Battles);
            for (const EnumValue& killer : TypeOf<Killer>().Values())
            {
                const auto deaths = all.Sum.Deaths.find(static_cast<Killer>(killer.Value));
                table += fmt::format(" {:{}}", deaths == all.Sum.Deaths.end() ? 0 : deaths->second, killer.Name.size());
            }
        }
        std::puts(table.c_str());
    }

    void AddSide(const std::string& name, const std::string& other, bool hasWon, const BotSide& side, double seconds)
    {
        // Adds to the bot's total over all opponents and to its record against this one.
        for (Record* record : {&records[name], &pairs[{name, other}]})
            record->Add(hasWon, side, seconds);
    }

    int endless = 0;
    BotSide players, opponents;
    std::map<std::string, int> toasts;
    std::map<std::string, Record> records, places;
    std::map<std::pair<std::string, std::string>, Record> pairs;
};

/// A strip of pictures for each turn, shot and death that the story tells: what one sees in the seconds after it.
class Album
{
public:
    explicit Album(std::filesystem::path folder) : folder(std::move(folder)) {}

    // Strips that are still short when the battle ends are saved here; full ones have left the
    // list by then.
    ~Album()
    {
        for (const Strip& strip : strips)
            Save(strip);
    }

    void Note(const std::string& line)
    {
        if (std::ranges::none_of(Moments, [&](const char* moment) { return line.contains(moment); })) return;
        // If the third moment is "Ace fires", its title becomes 003-Ace-fires, so that the files
        // sort by time.
        std::string title = fmt::format("{:03}", ++count);
        std::istringstream words(line);
        for (std::string word; words >> word;)
            title += "-" + word;
        strips.push_back({.Title = std::move(title), .Next = Clock::Current().Now()});
    }

private:
    static constexpr const char* Moments[] = {"has the turn", "fires", "is dead"};
    static constexpr int Columns = 6, Length = 2 * Columns;
    static constexpr double Interval = 0.35; // seconds

    struct Strip
    {
        std::string Title;
        double Next = 0;
        std::vector<Picture> Pictures;
    };

    static bool IsDue(const Strip& strip) { return Clock::Current().Now() >= strip.Next; }

    /// Frames that nobody looks at aren't drawn.
    void Look()
    {
        // A reference to the engine's own flag. It still says whether the last frame was drawn, so
        // Take has to come before it is set for the next one.
        bool& draws = Graphics::Current().DrawsFrames;
        if (draws) Take();
        draws = std::ranges::any_of(strips, &IsDue);
    }

    void Take()
    {
        // Strips can overlap. The frame is captured when the first one needs it and then shared.
        std::optional<Picture> picture;
        for (Strip& strip : strips)
        {
            if (!IsDue(strip)) continue;
            if (!picture) picture = CaptureFrame();
            strip.Pictures.push_back(*picture);
            // Counted from the time it was due and not from now, so that late frames don't add up
            // to a drift.
            strip.Next += Interval;
            if (strip.Pictures.size() == Length) Save(strip);
        }
        // Erased after the loop, since erasing within it would upset the iteration. If full strips
        // stayed, the destructor would save them again.
        std::erase_if(strips, [](const Strip& strip) { return strip.Pictures.size() == Length; });
    }

    /// The moments go from left to right, the first half above the other. The last ones may have no end.
    void Save(const Strip& strip) const
    {
        if (strip.Pictures.empty()) return;
        std::vector<Picture> pictures = strip.Pictures;
        // With 5 pictures, the last one fills the 7 places left.
        pictures.resize(Length, pictures.back());
        // Now pictures 6 to 11 come before 0 to 5, so that the later half is handed over first.
        std::ranges::rotate(pictures, pictures.begin() + Columns);
        Arrange(pictures, Columns).Save(folder / (strip.Title + ".png"));
    }

    std::filesystem::path folder;
    std::vector<Strip> strips; // that go on
    int count = 0;
    // Declared last and so destroyed first: no frame calls Look once the strips are going away.
    Subscription frames = Application::Current().On(FrameStep::WindowEvents, [this] { Look(); });
};

class BotTour
{
public:
    explicit BotTour(const Settings& given) : given(given), habit(ReadKind<DriveHabit>(given, DriveSetting))
    {
        if (const std::string names = given.Text(BotsSetting); names != "any")
            for (std::size_t from = 0, comma = 0; comma != std::string::npos; from = comma + 1)
            {
                comma = names.find(',', from);
                bots.push_back(LoadBot(names.substr(from, comma - from)));
            }
        // With one bot or none there is still one opponent; three bots make two.
        levels = FindLevels(given, std::max<std::size_t>(bots.size(), 2) - 1);
        if (given.Has(PoolSetting))
            pool = Assets::Current().Load<OpponentPoolConfig>("Configs/Opponents/" + given.Text(PoolSetting));
    }

    /// With two bots, each has the player's controls every other time.
    BotBattlePlan Draw(std::uint64_t seed) const
    {
        // The order of the random calls is part of what a seed means: moving one changes which
        // battle a seed stands for.
        Random& random = Random::Current();
        const auto anyBot = [&] { return LoadBot(Names[static_cast<std::size_t>(random.Range(0, std::size(Names)))]); };
        BotBattlePlan plan{.Player = bots.empty() ? anyBot() : bots[0], .Habit = habit};
        if (pool)
            plan.Opponents = {WireboxProvider::Resolve<MissionDifficultyService>()->Pick(*pool)};
        else if (bots.size() < 2)
            plan.Opponents = {anyBot()};
        else
            plan.Opponents.assign(bots.begin() + 1, bots.end());
        // Skipped with a pool, whose picks follow the results of one and the same player.
        if (seed % 2 == 0 && !pool) std::swap(plan.Player, plan.Opponents[0]);

        plan.Level = given.Has(LevelSetting) ? levels[0] : PickAny(levels);
        // Range leaves out its upper end, so this gives 1 to 40.
        plan.Stage = given.Has(StageSetting) ? ToInt32(given.Number(StageSetting)) : random.Range(1, MaxStage + 1);
        plan.PlayerStarts = random.Value() < 0.5f;
        plan.TurnSeconds = random.Value() < 0.5f ? 0 : 15;
        return plan;
    }

    // Changes the state from which the next Draw picks out of a pool, so it has to be called
    // between battles, in their order.
    void Learn(const BotBattleReport& report) const
    {
        if (pool)
            WireboxProvider::Resolve<MissionDifficultyService>()->RecordBattle({pool}, report.Outcome ==
                                                                                           MatchOutcome::PlayerWon);
    }

private:
    // Kept as a reference, so the settings have to outlive the tour.
    const Settings& given;
    const DriveHabit habit;
    std::vector<std::shared_ptr<BotDifficultyConfig>> bots;
    std::vector<std::shared_ptr<LevelConfig>> levels;
    std::shared_ptr<OpponentPoolConfig> pool;
};

std::string Describe(const BotBattlePlan& plan)
{
    return fmt::format("{} against {} in {}, stage {}", plan.Player->Name(), plan.Opponents[0]->Name(),
                       plan.Level->Id(), plan.Stage);
}

int TellStory(const BotTour& tour, std::uint64_t seed, const std::string& pictures)
{
    std::optional<Album> album;
    if (!pictures.empty()) album.emplace(pictures);
    const auto draw = [&] {
        BotBattlePlan plan = tour.Draw(seed);
        std::puts(Describe(plan).c_str());
        return plan;
    };
    const auto tell = [&](const std::string& line) {
        std::puts(line.c_str());
        if (album) album->Note(line);
    };
    const BotBattleReport report = PlayOut(PlaySeededBattleAsync(seed, draw, tell));
    std::printf("%s after %.0f s\n", std::string(EnumName(report.Outcome)).c_str(), report.Seconds);
    return report.Faults.empty() ? 0 : 1;
}

int PlayMany(const BotTour& tour, int count, std::uint64_t seed)
{
    Table table;
    constexpr int Report = 50; // battles after which it tells how things stand
    int faulty = 0, objects = 0, won = 0;
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < count; i++)
    {
        // With seed 100, the eighth battle gets 107. This number is printed with a fault, so that
        // the battle can be asked for on its own.
        const std::uint64_t own = seed + static_cast<std::uint64_t>(i);
        // Declared outside of draw, since the table and the fault message need the plan after the
        // battle.
        BotBattlePlan plan;
        std::string story;
        const auto draw = [&] { return plan = tour.Draw(own); };
        const auto tell = [&](const std::string& line) { story += line + "\n"; };
        const BotBattleReport report = PlayOut(PlaySeededBattleAsync(own, draw, tell));
        tour.Learn(report);
        table.Add(plan, report);
        if (!report.Faults.empty())
            std::printf("Seed %llu, %s:\n%s", static_cast<unsigned long long>(own), Describe(plan).c_str(),
                        story.c_str());
        faulty += !report.Faults.empty();
        won += report.Outcome == MatchOutcome::PlayerWon;
        if ((i + 1) % Report == 0) std::printf("%d battles, the player has won %d %%\n", i + 1, 100 * won / (i + 1));
        // Output into a file or pipe is buffered, and progress would show up late.
        std::fflush(stdout);
        // For 200 battles the count is taken after the 21st, past the start, so that growth from
        // there to the end stands out.
        if (i == count / 10) objects = Living::Count();
    }
    table.Print();
    const std::chrono::duration<double> watch = std::chrono::steady_clock::now() - start;
    std::printf("%d battles in %.0f s, %d with faults; %d objects after a tenth of them, %d at the end\n", count,
                watch.count(), faulty, objects, Living::Count());
    return faulty > 0 ? 1 : 0;
}

} // namespace

int PlayBots(const Settings& given)
{
    // Declared before the application, so the folder is still there while that shuts down.
    const TemporaryFolder data;
    const std::string pictures = given.Text(PicturesSetting);
    Settings settings = Settings::ForPlayer("battle", given);
    // Drawing costs time, so there is a display only for pictures, and then an offscreen one.
    settings.Set("display", pictures.empty() ? "none" : "offscreen");
    settings.Set("data", data.Path());
    Application application(settings);
    const auto seed = static_cast<std::uint64_t>(given.Number(SeedSetting, 1));
    Random random(seed);
    // Made current before the game starts, so that its start already draws from the seed.
    const Subscription current = Random::MakeCurrent(random);
    PlayOut(StartGame(&InstallNoPartners));
    // The start can be over before the level's scene is there, so frames are stepped until it is.
    while (!WireboxProvider::Resolve<LevelLoader>()->GetScene().IsLoaded())
        application.Step(1.0 / 50);

    // If several of these settings are given, the first one wins, in the order duels, tournament,
    // count.
    if (given.Has(DuelsSetting))
        return PlayDuels(LoadBot(given.Text(BotsSetting, "Gunner")), given.Count(CountSetting, 500),
                         ReadKind<DuelTank>(given, TankSetting));
    if (given.Has(TournamentSetting))
        return PlayTournament(given.Text(TournamentSetting), LoadBot(given.Text(BotsSetting)),
                              given.Count(CountSetting, 400), seed);
    const BotTour tour(given);
    if (given.Has(CountSetting)) return PlayMany(tour, given.Count(CountSetting), seed);
    return TellStory(tour, seed, pictures);
}

} // namespace KV
