/*
 * Reads the command line and hands over to one of three ways to play: a script from a file, the
 * bots with their duels, or randomly drawn battles. Scripts and random battles both go through
 * Perform, which reports the faults it met, and any fault turns the exit code into 1. That lets a
 * calling script notice a bad run without reading the output.
 */
#include "engine/core/Errors.h"
#include "engine/core/Files.h"
#include "engine/core/Math.h"
#include "engine/data/Assets.h"
#include "engine/data/Json.h"
#include "engine/host/Application.h"
#include "engine/host/Program.h"
#include "game/rehearsal/RandomBattle.h"
#include "game/rehearsal/RehearsalStage.h"
#include "tools/battle/Bots.h"
#include "tools/battle/Settings.h"

#include <chrono>
#include <cstdio>
#include <fmt/format.h>

using namespace Engine;
using namespace KV;

// The header declares these two as extern; without that, constants at namespace level would be
// visible in this source alone.
const Setting KV::PicturesSetting("pictures", "FOLDER", "takes a strip of pictures of each turn, shot and death");
const Setting KV::CountSetting("count", "COUNT", "plays so many battles");

namespace
{

constexpr const char* Usage = R"(Plays battles and tells their story.
    battle FILE                          a battle as a script
    battle --random COUNT [--seed 1]     battles in which anything happens; those with a fault are printed as scripts
    battle --bots Veteran,Recruit [--level Quarry] [--stage 8] [--seed 7] [--pictures FOLDER]
                                         the real game, with nobody at the controls
    battle --bots any --count 1000       the same in all levels, for a table and the stories of those with a fault
    battle --bots any --drive Forward --count 120
                                         the same, and the player holds that drive button
    battle --bots any --drive Curious --count 480
                                         the same, and he first drives on for five seconds: what does he die of?
    battle --bots Gunner --pool Recruits --count 300
                                         the same against opponents who follow wins and losses
    battle --bots Veteran --tournament vehicles|projectiles [--count 400]
                                         how often each wins against the others of its kind
    battle --duels [--bots Gunner] [--tank Newest|Plain] [--count 500]
                                         duels of a player who rises through the levels of the game, in his
                                         strongest tank, or in another
)";

const Setting RandomSetting("random", "COUNT", "draws so many battles");

// Returns 0 only for a battle without faults; an unreadable file, broken JSON and a faulty battle
// all give 1.
int PlayFile(const std::string& path)
{
    const std::optional<std::string> text = ReadFile(path);
    if (!text)
    {
        std::fprintf(stderr, "%s can't be read.\n", path.c_str());
        return 1;
    }
    // Neither object is used by name below, but both live until the battle is over. The stage goes
    // before the application, in reverse order of creation.
    const Application application;
    const RehearsalStage stage;
    try
    {
        // Unlike puts, fputs adds no line break, so each line has to bring its own.
        const auto print = [](const std::string& line) { std::fputs(line.c_str(), stdout); };
        return Perform(ReadBattleScript(*text), {.HearLine = print}).Faults.empty() ? 0 : 1;
    }
    catch (const JsonError& fault)
    {
        std::fprintf(stderr, "%s:%d:%d: %s\n", path.c_str(), fault.Line(), fault.Column(), fault.what());
        return 1;
    }
}

int PlayRandom(int count, std::uint64_t seed)
{
    Application application;
    const RehearsalStage stage;
    int faulty = 0, turns = 0;
    double seconds = 0;
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < count; i++)
    {
        // Each battle has its own generator, so it can be repeated without those before it. With
        // --seed 1 the battle at i = 36 is printed as seed 37, and --random 1 --seed 37 draws it
        // again. Runs with neighbouring seeds therefore share nearly all their battles.
        Random random(seed + static_cast<std::uint64_t>(i));
        const BattleScript script = DrawBattle(random);
        const Performance performance = Perform(script);
        turns += performance.Turns;
        seconds += performance.Seconds;
        if (performance.Faults.empty()) continue;
        faulty++;
        // Only the first fault is named, but the whole script follows, ready to be saved and
        // played alone.
        std::printf("// Seed %llu: %s\n%s\n", static_cast<unsigned long long>(seed) + i, performance.Faults[0].c_str(),
                    WriteBattleScript(script).c_str());
    }
    const std::chrono::duration<double> watch = std::chrono::steady_clock::now() - start;
    // Two kinds of time meet here: the minutes are those that passed within the battles, the
    // seconds those the computer took.
    std::printf("%d battles, %d turns, %.0f minutes of them in %.1f s; %d with faults\n", count, turns, seconds / 60,
                watch.count(), faulty);
    return faulty > 0 ? 1 : 0;
}

int Run(const Settings& given)
{
    // The order decides: a single word is taken as a file even if settings come with it, more
    // words are an error, and bots or duels go before random battles.
    if (given.Words().size() == 1) return PlayFile(given.Words()[0]);
    if (!given.Words().empty()) return WronglyUsed;
    if (given.Has(BotsSetting) || given.Has(DuelsSetting)) return PlayBots(given);
    if (!given.Has(RandomSetting)) return WronglyUsed;
    return PlayRandom(given.Count(RandomSetting), static_cast<std::uint64_t>(given.Number(SeedSetting, 1)));
}

} // namespace

int main(int count, char** arguments)
{
    return RunProgram(count, arguments, &Run, Usage);
}
