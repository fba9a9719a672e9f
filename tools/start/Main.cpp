#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/data/Localization.h"
#include "engine/host/Application.h"
#include "engine/host/Program.h"
#include "engine/render/Graphics.h"
#include "engine/ui/UIFrame.h"
#include "game/app/Game.h"
#include "game/common/WireboxProvider.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/hud/LoadScreens.h"
#include "game/meta/chests/DailyChestCommands.h"
#include "game/pvp/PvpService.h"
#include "game/rehearsal/CampaignWay.h"
#include "game/rehearsal/MenuWalk.h"
#include "game/rehearsal/soak/Soak.h"
#include "tools/start/ChestStrip.h"

#include <chrono>
#include <cstdio>
#include <fmt/format.h>

using namespace KV;

namespace
{

constexpr const char* Usage =
    R"(Starts the game without a display, saves pictures of its load screen and its first level, and tells when they came.
    start [--pictures FOLDER] [--size 540x960] [--data FOLDER] [--menus] [--chests 3] [--levels 3] [--duels 2] [--live]
    start --soak 8 [--seed 3]     plays for so many hours, in any weather, and tells what went wrong
)";

const Setting PicturesSetting("pictures", "FOLDER", "takes the pictures, in place of /tmp/start");
const Setting LevelsSetting("levels", "N", "lets a scripted thumb play so many levels; each stage leaves a picture");
const Setting ChestsSetting("chests", "N", "opens so many chests of the day first; each leaves a strip of pictures");
const Setting MenusSetting("menus", "", "lets it walk through all menus first");
const Setting LanguageSetting("language", "de", "plays in that one");
const Setting DuelsSetting("duels", "N", "lets it fight so many duels after that");
const Setting SoakSetting("soak", "HOURS", "plays for so long without pictures, in any weather");
const Setting LiveSetting("live", "", "lets time go by as it does for a player, not in even steps");

/// Saves numbered pictures, and tells when each was taken.
class Photographer : public Living
{
public:
    explicit Photographer(std::filesystem::path folder) : chests(folder), folder(std::move(folder)) {}

    void LookAtChests() { chests.Look(); }

    void Save(std::string_view name)
    {
        const std::string title = fmt::format("{:03}-{}", ++count, name);
        const std::chrono::duration<double> passed = std::chrono::steady_clock::now() - start;
        std::printf("%6.2f s, %6.2f s played  %s\n", passed.count(), Clock::Current().UnscaledNow(), title.c_str());
        CaptureFrame().Save(folder / (title + ".png"));
    }

private:
    std::chrono::steady_clock::time_point start = std::chrono::steady_clock::now();
    ChestStrip chests;
    std::filesystem::path folder;
    int count = 0;
};

/// Looks at each frame when it is complete: takes a picture whenever the bar has passed another third, and the last one
/// when the load screen has gone.
class LoadScreenWatch
{
public:
    explicit LoadScreenWatch(Photographer& photographer) : photographer(photographer) {}

    /// True until the level can be seen.
    bool Look()
    {
        auto* frame = WireboxProvider::Resolve<UIFrame>();
        const float progress = frame ? WireboxProvider::Resolve<GameLoadScreenViewModel>()->Progress.Value() : 0;
        const float shown = std::exchange(last, progress); // it was set after the picture had been drawn
        const UIView* screen = frame ? frame->Find<GameLoadScreen>() : nullptr;
        if (screen && screen->IsVisible() && shown >= next)
        {
            photographer.Save(fmt::format("{:.0f}-percent", 100 * shown));
            next = next < 0.9f ? next + 0.33f : 2;
        }
        if (screen || shown < 1) return true;
        photographer.Save("level");
        return false;
    }

private:
    Photographer& photographer;
    float next = 0, last = 0;
};

/// As if he had just won them.
Task<> OpenChests(int count, CampaignWay& way)
{
    for (int i = 0; i < count; i++)
        WireboxProvider::Resolve<DailyChestsService>()->DebugEarn();
    WireboxProvider::Resolve<CommandsFactory>()->Create<TryShowDailyChestCommand>()->Execute();
    co_await way.ReachStartAsync();
}

/// A beginner has to wait for them.
void UnlockDuels()
{
    auto& progression = *WireboxProvider::Resolve<PlayerProgressionDataManager>();
    const int level = WireboxProvider::Resolve<PvpService>()->GetUnlockLevel();
    if (progression.Level() < level) progression.SetLevel(level);
}

Task<> Play(bool hasMenus, int chests, int levels, int duels, Photographer& photographer)
{
    std::string stage; // its picture comes with the next complete frame
    const Subscription pictures = Application::Current().On(FrameStep::WindowEvents, [&] {
        if (!stage.empty()) photographer.Save(std::exchange(stage, {}));
        photographer.LookAtChests();
    });
    const auto note = [&](std::string_view reached) {
        stage = reached;
        std::ranges::replace(stage, '/', '-');
    };
    const Token exit = Application::Current().ExitToken();
    CampaignWay way(exit, note);
    if (hasMenus || chests > 0) // they come after the first victory
    {
        co_await way.PlayLevelAsync();
        co_await way.ReachStartAsync();
    }
    if (hasMenus) co_await MenuWalk(exit, note).WalkAsync();
    if (chests > 0) co_await OpenChests(chests, way);
    for (int i = 0; i < levels; i++)
        co_await way.PlayLevelAsync();
    if (duels > 0) UnlockDuels();
    for (int i = 0; i < duels; i++)
        co_await way.PlayDuelAsync();
    Application::Current().Quit();
}

int PlaySoak(const Settings& given)
{
    Settings settings = Settings::ForPlayer("start", given);
    settings.Set("display", "none");
    Soak soak(settings, static_cast<std::uint64_t>(settings.Number(SeedSetting, 1)), [](const std::string& line) {
        std::puts(line.c_str());
        std::fflush(stdout);
    });
    const int faults = soak.Play(settings.Number(SoakSetting));
    for (const auto& [window, count] : soak.Windows())
        std::printf("%6d  %s\n", count, window.c_str());
    return faults > 0 ? 1 : 0;
}

int Run(const Settings& given)
{
    if (given.Has(SoakSetting)) return PlaySoak(given);
    const Subscription console = Log::AddConsole();
    Settings settings = Settings::ForPlayer("start", given);
    settings.Set("display", "offscreen");
    const int levels = static_cast<int>(settings.Number(LevelsSetting));
    const int chests = static_cast<int>(settings.Number(ChestsSetting));
    const int duels = static_cast<int>(settings.Number(DuelsSetting));
    Photographer photographer(settings.Text(PicturesSetting, "/tmp/start"));
    LoadScreenWatch loadScreen(photographer);
    Application application(settings);
    Task<> play;
    const Subscription look = application.On(FrameStep::WindowEvents, [&, isLoading = true]() mutable {
        if (!isLoading || loadScreen.Look()) return;
        isLoading = false;
        if (const std::string language = given.Text(LanguageSetting, ""); !language.empty())
            Localization::Find()->Select(language);
        play = Play(given.Flag(MenusSetting), chests, levels, duels, photographer);
    });

    const Task<> start = StartGame();
    if (settings.Flag(LiveSetting)) return application.Run();
    while (!application.IsOver())
    {
        application.Step(1.0 / 60);
        for (const Task<>& part : {start, play})
            if (part.IsFailed()) part.Result();
    }
    return 0;
}

} // namespace

int main(int count, char** arguments)
{
    return RunProgram(count, arguments, &Run, Usage);
}
