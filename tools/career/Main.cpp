#include "engine/core/Errors.h"
#include "engine/core/Text.h"
#include "engine/host/Application.h"
#include "engine/host/Program.h"
#include "game/rehearsal/RehearsalStage.h"
#include "game/rehearsal/career/RandomCareer.h"
#include "tools/career/SensiblePlayer.h"

#include <chrono>
#include <cstdio>

using namespace KV;

namespace
{

constexpr const char* Usage = R"(Plays careers without battles, and tells what became of them.
    career [--battles 200] [--wins 0.6] [--seed 3]      one of a player who buys what is cheapest
    career --random 1000 [--seed 3]                     careers in which anything happens; those with a fault are printed
)";

const Setting BattlesSetting("battles", "N", "is how many the player fights");
const Setting WinsSetting("wins", "SHARE", "is how many of them are won, from 0 to 1");
const Setting RandomSetting("random", "COUNT", "draws so many careers");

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

int PlayBattles(int count, float wins, std::uint64_t seed)
{
    Random random(seed);
    SensiblePlayer player;
    std::fputs(SensiblePlayer::Heading(), stdout);
    for (int battle = 1; battle <= count; battle++)
    {
        player.Play(random.Value() < wins);
        if (battle * 10 / count > (battle - 1) * 10 / count) std::fputs(player.Sum().c_str(), stdout);
    }
    return 0;
}

int Run(const Settings& given)
{
    const Application application(given);
    const RehearsalStage stage;
    const auto seed = static_cast<std::uint64_t>(given.Number(SeedSetting, 1));
    if (given.Has(RandomSetting)) return PlayRandom(static_cast<int>(given.Number(RandomSetting)), seed);
    return PlayBattles(static_cast<int>(given.Number(BattlesSetting, 200)),
                       static_cast<float>(given.Number(WinsSetting, 0.6)), seed);
}

} // namespace

int main(int count, char** arguments)
{
    return RunProgram(count, arguments, &Run, Usage);
}
