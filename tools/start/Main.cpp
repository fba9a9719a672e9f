#include "engine/core/Log.h"
#include "engine/host/Application.h"
#include "engine/host/Program.h"
#include "engine/render/Graphics.h"
#include "engine/ui/UIFrame.h"
#include "game/app/Game.h"
#include "game/common/WireboxProvider.h"
#include "game/hud/LoadScreens.h"

#include <chrono>
#include <cstdio>
#include <fmt/format.h>

using namespace KV;

namespace
{

constexpr const char* Usage =
    R"(Starts the game without a display, saves pictures of its load screen and its first level, and tells when they came.
    start [--pictures=FOLDER] [--width=540] [--height=960] [--live]
Time goes by in even steps, or as it does for a player with --live.
)";

/// Looks at each frame when it is complete: takes a picture whenever the bar has passed another third, and ends the
/// program with the first one of the level.
class Photographer
{
public:
    explicit Photographer(std::filesystem::path folder) : folder(std::move(folder)) {}

    void Look()
    {
        auto* frame = WireboxProvider::Resolve<UIFrame>();
        const float progress = frame ? WireboxProvider::Resolve<GameLoadScreenViewModel>()->Progress.Value() : 0;
        const float shown = std::exchange(last, progress); // it was set after the picture had been drawn
        const UIView* screen = frame ? frame->Find<GameLoadScreen>() : nullptr;
        if (screen && screen->IsVisible() && shown >= next)
        {
            Save(fmt::format("{:03.0f}-percent", 100 * shown));
            next = next < 0.9f ? next + 0.33f : 2;
        }
        if (screen || shown < 1) return;
        Save("level");
        Application::Current().Quit();
    }

private:
    void Save(const std::string& name) const
    {
        const std::chrono::duration<double> passed = std::chrono::steady_clock::now() - start;
        std::printf("%5.2f s  %s\n", passed.count(), name.c_str());
        CaptureFrame().Save(folder / (name + ".png"));
    }

    std::chrono::steady_clock::time_point start = std::chrono::steady_clock::now();
    std::filesystem::path folder;
    float next = 0, last = 0;
};

int Run(Arguments arguments)
{
    const Subscription console = Log::AddConsole();
    Settings settings = Settings::ForPlayer("start", arguments);
    settings.Set("display", "offscreen");
    if (!settings.Has("width")) settings.Set("width", "540");
    if (!settings.Has("height")) settings.Set("height", "960");
    Photographer photographer(settings.Text("pictures", "/tmp/start"));
    Application application(settings);
    const Subscription look = application.On(FrameStep::WindowEvents, [&] { photographer.Look(); });

    const Task<> start = StartGame();
    if (settings.Flag("live")) return application.Run();
    while (!application.IsOver())
    {
        application.Step(1.0 / 60);
        if (start.IsFailed()) start.Result();
    }
    return 0;
}

} // namespace

int main(int count, char** arguments)
{
    return RunProgram(count, arguments, &Run, Usage);
}
