#include "engine/core/Errors.h"
#include "engine/core/Files.h"
#include "engine/core/Text.h"
#include "engine/data/Json.h"
#include "engine/host/Application.h"
#include "engine/host/Program.h"
#include "game/rehearsal/RandomBattle.h"
#include "game/rehearsal/RehearsalStage.h"
#include "tools/battle/Photographer.h"

#include <chrono>
#include <cstdio>

using namespace Engine;
using namespace KV;

namespace
{

constexpr const char* Usage = R"(Plays battles and tells their story.
    battle FILE                      a battle as a script
    battle FILE --pictures FOLDER [--size 540x960]
                                     the same, with a picture of each view that is reached
    battle --random COUNT [--seed S] battles in which anything happens; those with a fault are printed as scripts
)";

int PlayFile(const std::string& path, const std::string& pictures = {}, const std::string& size = "540x960")
{
    const std::optional<std::string> text = ReadFile(path);
    if (!text)
    {
        std::fprintf(stderr, "%s can't be read.\n", path.c_str());
        return 1;
    }
    Settings settings;
    const std::size_t x = size.find('x');
    if (!pictures.empty())
        settings = {{"display", "offscreen"}, {"width", size.substr(0, x)}, {"height", size.substr(x + 1)}};
    Application application(settings);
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

int ToNumber(std::string_view text)
{
    const std::optional<int> number = ParseNumber<int>(text);
    if (!number) throw InvalidDataError(std::string(text) + " is no number.");
    return *number;
}

int Run(Arguments arguments)
{
    if (arguments.size() == 1 && !arguments[0].starts_with("--")) return PlayFile(std::string(arguments[0]));
    const auto text = [&](std::size_t i) { return std::string(arguments[i]); };
    if (arguments.size() == 3 && arguments[1] == "--pictures") return PlayFile(text(0), text(2));
    if (arguments.size() == 5 && arguments[1] == "--pictures" && arguments[3] == "--size")
        return PlayFile(text(0), text(2), text(4));
    if (arguments.size() == 2 && arguments[0] == "--random") return PlayRandom(ToNumber(arguments[1]), 1);
    if (arguments.size() == 4 && arguments[0] == "--random" && arguments[2] == "--seed")
        return PlayRandom(ToNumber(arguments[1]), static_cast<std::uint64_t>(ToNumber(arguments[3])));
    std::fputs(Usage, stderr);
    return 2;
}

} // namespace

int main(int count, char** arguments)
{
    return RunProgram(count, arguments, &Run);
}
