#include "engine/core/Errors.h"
#include "engine/core/Files.h"
#include "engine/core/Math.h"
#include "engine/data/Assets.h"
#include "engine/data/Json.h"
#include "engine/host/Application.h"
#include "engine/host/Program.h"
#include "game/app/Game.h"
#include "game/rehearsal/BotCampaign.h"
#include "game/rehearsal/RandomBattle.h"
#include "game/rehearsal/RehearsalStage.h"
#include "tools/battle/Photographer.h"

#include <chrono>
#include <cstdio>
#include <fmt/format.h>

using namespace Engine;
using namespace KV;

namespace
{

constexpr const char* Usage = R"(Plays battles and tells their story.
    battle FILE [--pictures FOLDER]      a battle as a script
    battle --random COUNT [--seed 1]     battles in which anything happens; those with a fault are printed as scripts
    battle --bots Veteran,Recruit [--count 10] [--seed 1]
                                         the campaign, without anybody at the controls; the first one has the player's tank
)";

const Setting PicturesSetting("pictures", "FOLDER", "takes a picture of each view that is reached");
const Setting BotsSetting("bots", "NAMES", "lets these two opponents play against each other");
const Setting CountSetting("count", "COUNT", "ends after so many battles, in place of 10");
const Setting RandomSetting("random", "COUNT", "draws so many battles");

int PlayFile(const std::string& path, const Settings& given)
{
    const std::optional<std::string> text = ReadFile(path);
    if (!text)
    {
        std::fprintf(stderr, "%s can't be read.\n", path.c_str());
        return 1;
    }
    const std::string pictures = given.Text(PicturesSetting);
    Application application(given.Over({{"display", pictures.empty() ? "none" : "offscreen"}}));
    const RehearsalStage stage;

    std::optional<Photographer> photographer;
    Audience audience{.HearLine = [](const std::string& line) { std::fputs(line.c_str(), stdout); }};
    if (!pictures.empty())
    {
        audience.TakeSeats = [&](Rehearsal& rehearsal) { photographer.emplace(rehearsal, pictures); };
        audience.SeeFrame = [&] { photographer->Look(); };
    }
    try
    {
        BattleScript script = ReadBattleScript(*text);
        if (audience.SeeFrame) script.Frame = std::max(script.Frame, 0.04f); // drawing takes its time
        const Performance performance = Perform(script, audience);
        return performance.Faults.empty() ? 0 : 1;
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
        Random random(seed + static_cast<std::uint64_t>(i));
        const BattleScript script = DrawBattle(random);
        const Performance performance = Perform(script);
        turns += performance.Turns;
        seconds += performance.Seconds;
        if (performance.Faults.empty()) continue;
        faulty++;
        std::printf("// Seed %llu: %s\n%s\n", static_cast<unsigned long long>(seed) + i, performance.Faults[0].c_str(),
                    WriteBattleScript(script).c_str());
    }
    const std::chrono::duration<double> watch = std::chrono::steady_clock::now() - start;
    std::printf("%d battles, %d turns, %.0f minutes of them in %.1f s; %d with faults\n", count, turns, seconds / 60,
                watch.count(), faulty);
    return faulty > 0 ? 1 : 0;
}

std::shared_ptr<BotDifficultyConfig> LoadBot(std::string_view name)
{
    return Assets::Current().Load<BotDifficultyConfig>(fmt::format("Configs/Opponents/{}", name));
}

void PrintSum(const std::string& name, const BotSide& side, int wins, int count)
{
    std::printf("%-9s %4d of %d won, %3d %% of %d shots hit\n", name.c_str(), wins, count,
                100 * side.Hits / std::max(side.Shots, 1), side.Shots);
}

int PlayBots(const Settings& given)
{
    const std::string names = given.Text(BotsSetting);
    const std::size_t comma = names.find(',');
    if (comma == std::string::npos) return WronglyUsed;
    const std::string first = names.substr(0, comma), second = names.substr(comma + 1);
    const int count = ToInt32(given.Number(CountSetting, 10));

    const TemporaryFolder data;
    Settings settings = Settings::ForPlayer("battle", given);
    settings.Set("display", "none");
    settings.Set("data", data.Path());
    Application application(settings);
    Random random(static_cast<std::uint64_t>(given.Number(SeedSetting, 1)));
    const Subscription seed = Random::MakeCurrent(random);
    application.Finish(StartGame());
    BotCampaign campaign(LoadBot(first), LoadBot(second));
    BotSide sides[2];
    int wins = 0;
    for (int i = 0; i < count; i++)
    {
        const Task<BotBattle> play = campaign.PlayLevelAsync({});
        while (!play.IsDone())
            application.Step(1.0 / 50);
        const BotBattle battle = play.Result();
        std::printf("%-12s %-9s wins after %3d and %3d shots, %4.0f s\n", battle.Level.c_str(),
                    (battle.IsWon ? first : second).c_str(), battle.Player.Shots, battle.Opponents.Shots,
                    battle.Seconds);
        wins += battle.IsWon;
        for (const auto& [sum, part] : {std::pair(&sides[0], battle.Player), {&sides[1], battle.Opponents}})
        {
            sum->Shots += part.Shots;
            sum->Hits += part.Hits;
        }
    }
    PrintSum(first, sides[0], wins, count);
    PrintSum(second, sides[1], count - wins, count);
    return 0;
}

int Run(const Settings& given)
{
    if (given.Has(BotsSetting)) return PlayBots(given);
    if (given.Words().size() == 1) return PlayFile(given.Words()[0], given);
    if (!given.Words().empty() || !given.Has(RandomSetting)) return WronglyUsed;
    return PlayRandom(ToInt32(given.Number(RandomSetting)), static_cast<std::uint64_t>(given.Number(SeedSetting, 1)));
}

} // namespace

int main(int count, char** arguments)
{
    return RunProgram(count, arguments, &Run, Usage);
}
