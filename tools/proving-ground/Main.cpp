#include "engine/core/Errors.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/host/Application.h"
#include "engine/host/Program.h"
#include "game/rehearsal/RehearsalStage.h"
#include "game/rehearsal/proving/DriveTrials.h"
#include "game/rehearsal/proving/Figures.h"
#include "tools/proving-ground/Hand.h"
#include "tools/proving-ground/Keys.h"
#include "tools/proving-ground/Parade.h"
#include "tools/proving-ground/Sheets.h"

#include <cstdio>

using namespace Engine;
using namespace KV;

namespace
{

constexpr const char* Usage = R"(A tank to drive and aim on lanes of voxel ground.
    proving-ground [--vehicle=Scout] [--lane=Flat] [--wind=DEGREES]   in a window: see tools/proving-ground/Keys.h
    proving-ground --script=FILE [--pictures=FOLDER]       a script holds the finger
    proving-ground --figures                               how all vehicles drive, and what has changed
    proving-ground --parade=FOLDER                         pictures of all vehicles
    proving-ground --renew                                 the same, and keeps the new figures
    proving-ground --arsenal=FOLDER [--only=NAME]          a sheet of pictures and a line of figures for each projectile
Lanes: Flat, Steps, Gaps, Craters, Gentle, Rough, Pool, Slope, Range
)";

/// Fails when figures have changed and shall stay.
int Measure(bool renews)
{
    const std::string figures = MeasureDriving();
    std::fputs(figures.c_str(), stdout);
    const std::string wanted = ReadFile(FiguresFile).value_or("");
    const std::string strays = FindStrayFigures(wanted, figures);
    if (!strays.empty()) std::printf("\nChanged by more than a tenth:\n%s", strays.c_str());
    if (!renews) return strays.empty() ? 0 : 1;
    const std::size_t heading = wanted.find("\n\n");
    WriteFile(FiguresFile, (heading == std::string::npos ? "" : wanted.substr(0, heading + 2)) + figures);
    return 0;
}

/// Somebody should look at each of them. Those of all kinds renew the figures that a test wants.
int ShowArsenal(const std::string& folder, const std::string& only)
{
    ProvingGround ground;
    Sheets sheets(ground, folder);
    std::string figures;
    for (const std::string& kind : only.empty() ? ListArsenal() : std::vector{only})
    {
        figures += sheets.Save(kind);
        std::fputs(figures.c_str() + figures.rfind(kind), stdout);
    }
    if (only.empty()) WriteFile(ArsenalFile, figures);
    return 0;
}

int Run(Arguments arguments)
{
    const Subscription console = Log::AddConsole();
    Settings settings = Settings::ForPlayer("proving-ground", arguments);
    const std::string script = settings.Text("script");
    const std::string parade = settings.Text("parade");
    const std::string arsenal = settings.Text("arsenal");
    const bool measures = settings.Flag("figures") || settings.Flag("renew");
    if (!script.empty() || !parade.empty() || !arsenal.empty()) settings.Set("display", "offscreen");
    if (!parade.empty())
        for (const char* side : {"width", "height"})
            settings.Set(side, "300");
    if (measures) settings.Set("display", "none");
    if (!settings.Has("width")) settings.Set("width", "540");
    if (!settings.Has("height")) settings.Set("height", "960");
    Application application(settings);
    const RehearsalStage stage;

    if (!parade.empty())
    {
        SaveParade(std::filesystem::path(parade) / "Parade.png");
        SaveHits(std::filesystem::path(parade) / "Hits.png");
        return 0;
    }
    if (!arsenal.empty()) return ShowArsenal(arsenal, settings.Text("only"));
    if (measures) return Measure(settings.Flag("renew"));
    ProvingGround ground(static_cast<float>(settings.Number("wind")));
    ground.Vehicle = settings.Text("vehicle", ground.Vehicle);
    const std::string lane = settings.Text("lane", "Flat");
    ground.Enter(lane);
    if (script.empty())
    {
        const Keys keys(ground, lane, static_cast<float>(settings.Number("wind")));
        return application.Run();
    }
    const std::optional<std::string> text = ReadFile(script);
    if (!text) throw KeyNotFoundError(script + " can't be read.");
    Hand(ground, ReadScript(*text), settings.Text("pictures", "/tmp/proving-ground")).Play();
    return 0;
}

} // namespace

int main(int count, char** arguments)
{
    return RunProgram(count, arguments, &Run, Usage);
}
