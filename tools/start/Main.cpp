#include "engine/core/Log.h"
#include "engine/host/Application.h"
#include "engine/render/Graphics.h"
#include "game/app/Game.h"
#include "game/common/WireboxProvider.h"
#include "game/hud/LoadScreens.h"
#include "game/levels/LevelLoader.h"

#include <cstdio>
#include <fmt/format.h>

using namespace KV;
using namespace KV::Skarnhold;

namespace
{

constexpr const char* Usage =
    R"(Starts the game without a display, and saves pictures of its load screen and its first level.
    start [--pictures=FOLDER] [--width=540] [--height=960] [--seconds=3]
)";

/// Takes a picture whenever the bar has passed another third.
class Photographer
{
public:
    explicit Photographer(std::filesystem::path folder) : folder(std::move(folder)) {}

    void Look()
    {
        const auto* screen = WireboxProvider::Resolve<GameLoadScreenViewModel>();
        if (!screen || screen->Progress.Value() < next) return;
        Save(fmt::format("{:03.0f}-percent", 100 * screen->Progress.Value()));
        next = next < 0.9f ? next + 0.33f : 2;
    }

    void Save(const std::string& name) const { CaptureFrame().Save(folder / (name + ".png")); }

private:
    std::filesystem::path folder;
    float next = 0;
};

int Run(std::span<const char* const> arguments)
{
    Settings settings = Settings::ForPlayer("start", arguments);
    settings.Set("display", "offscreen");
    if (!settings.Has("width")) settings.Set("width", "540");
    if (!settings.Has("height")) settings.Set("height", "960");
    Application application(settings);
    Photographer photographer(settings.Text("pictures", "/tmp/start"));

    const Task<> start = StartGame();
    const double end = settings.Number("seconds", 3);
    while (Clock::Current().Realtime() < end)
    {
        application.Step(1.0 / 60);
        photographer.Look();
        if (start.IsFailed()) start.Result();
    }
    photographer.Save("level");
    return 0;
}

} // namespace

int main(int count, char** arguments)
{
    const Subscription console = Log::AddConsole();
    try
    {
        return Run(std::span<const char* const>(arguments, static_cast<std::size_t>(count)).subspan(1));
    }
    catch (const std::exception& error)
    {
        std::fprintf(stderr, "%s\n%s", error.what(), Usage);
        return 1;
    }
}
