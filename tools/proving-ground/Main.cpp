/*
 * Runs one of several jobs on the proving ground, picked by the settings. Run first works out the
 * job, as the display has to be chosen before the Application is made from the settings. Then the
 * branches come in order, and the first that fits ends the run: parade, arsenal, figures, bots. If
 * none does, a lane is entered, and either Keys or a script played by Hand takes over. Measure
 * makes the exit code 1 for strayed figures, unless they are renewed.
 */
#include "engine/core/Errors.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/host/Application.h"
#include "engine/host/Program.h"
#include "game/rehearsal/RehearsalStage.h"
#include "game/rehearsal/proving/BotTrials.h"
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
    proving-ground [--vehicle Scout] [--lane Flat] [--wind DEGREES]     in a window: see tools/proving-ground/Keys.h
    proving-ground --script FILE             a script holds the finger
    proving-ground --figures                 how all vehicles drive, and what has changed
    proving-ground --bots SHOTS              how well opponents of each difficulty shoot
    proving-ground --parade                  pictures of all vehicles
    proving-ground --arsenal [--only NAME]   a sheet of pictures and a line of figures for each projectile
    proving-ground --renew                   keeps new figures of driving, and with --arsenal those of projectiles
)";

const Setting VehicleSetting("vehicle", "NAME", "is driven");
const Setting LaneSetting("lane", "NAME", "is Flat, Steps, Gaps, Craters, Gentle, Rough, Pool, Slope or Range");
const Setting WindSetting("wind", "DEGREES", "blows from the side");
const Setting ScriptSetting("script", "FILE", "holds the finger");
const Setting PicturesSetting("pictures", "FOLDER", "takes the pictures, in place of /tmp/proving-ground");
const Setting FiguresSetting("figures", "", "measures how all vehicles drive");
const Setting RenewSetting("renew", "", "keeps the new figures of driving, or those of the whole arsenal");
const Setting BotsSetting("bots", "SHOTS", "lets opponents of all difficulties fire so many");
const Setting ParadeSetting("parade", "", "draws all vehicles, whole and hit");
const Setting ArsenalSetting("arsenal", "", "fires each projectile");
const Setting OnlySetting("only", "NAME", "fires this one alone");

/// Fails when figures have changed and shall stay.
int Measure(bool renews)
{
    const std::string figures = MeasureDriving();
    std::fputs(figures.c_str(), stdout);
    // Without a kept file the new figures are set against an empty text.
    const std::string strays = FindStrayFigures(ReadFile(FiguresFile).value_or(""), figures);
    if (!strays.empty()) std::printf("\nChanged by more than a tenth:\n%s", strays.c_str());
    // Strays have been printed by now in both cases, but with renewal they are no failure: the new
    // figures take the place of the old.
    if (!renews) return strays.empty() ? 0 : 1;
    RenewFigures(FiguresFile, figures);
    return 0;
}

/// Somebody should look at each of them.
int ShowArsenal(const std::string& folder, const std::string& only, bool renews)
{
    ProvingGround ground;
    Sheets sheets(ground, folder);
    std::string figures;
    for (const std::string& kind : only.empty() ? ListArsenal() : std::vector{only})
    {
        figures += sheets.Save(kind);
        // Prints from the last mention of this kind, so that the figures gathered for earlier
        // kinds aren't repeated.
        std::fputs(figures.c_str() + figures.rfind(kind), stdout);
    }
    // The file is replaced by these figures, so a run with --only leaves it alone; otherwise one
    // projectile would stand for the whole arsenal.
    if (renews && only.empty()) RenewFigures(ArsenalFile, figures);
    return 0;
}

int Run(const Settings& given)
{
    if (!given.Words().empty()) return WronglyUsed;
    const Subscription console = Log::AddConsole();
    Settings settings = Settings::ForPlayer("proving-ground", given);
    const std::string script = settings.Text(ScriptSetting);
    const std::string pictures = settings.Text(PicturesSetting, "/tmp/proving-ground");
    const bool isParade = settings.Flag(ParadeSetting), isArsenal = settings.Flag(ArsenalSetting);
    const bool renews = settings.Flag(RenewSetting);
    // --renew without --arsenal measures the driving, even if --figures isn't given; with
    // --arsenal it goes to ShowArsenal instead.
    const bool measures = settings.Flag(FiguresSetting) || (renews && !isArsenal);
    if (!script.empty() || isParade || isArsenal) settings.Set("display", "offscreen");
    if (isParade) settings.Set("size", "300x300");
    const int botShots = settings.Count(BotsSetting);
    if (measures || botShots > 0) settings.Set("display", "none");
    Application application(settings);
    // Declared before the grounds, and so destroyed after them.
    const RehearsalStage stage;

    if (isParade)
    {
        SaveParade(std::filesystem::path(pictures) / "Parade.png");
        SaveHits(std::filesystem::path(pictures) / "Hits.png");
        return 0;
    }
    if (isArsenal) return ShowArsenal(pictures, settings.Text(OnlySetting), renews);
    if (measures) return Measure(renews);
    if (botShots > 0)
    {
        ProvingGround range;
        std::fputs(MeasureBots(range, botShots).c_str(), stdout);
        return 0;
    }
    ProvingGround ground(static_cast<float>(settings.Number(WindSetting)));
    // Without --vehicle the ground keeps the one it has.
    ground.Vehicle = settings.Text(VehicleSetting, ground.Vehicle);
    const std::string lane = settings.Text(LaneSetting, "Flat");
    ground.Enter(lane);
    if (script.empty())
    {
        // Needs a name: a temporary would end its subscription before the window runs. It gets the
        // same wind as the ground, so that Q and E go on from there.
        const Keys keys(ground, lane, static_cast<float>(settings.Number(WindSetting)));
        return application.Run();
    }
    const std::optional<std::string> text = ReadFile(script);
    if (!text) throw KeyNotFoundError(script + " can't be read.");
    // The script is read before the Hand is made, whose clock starts at that moment, so reading
    // takes none of the script's time.
    Hand(ground, ReadScript(*text), pictures).Play();
    return 0;
}

} // namespace

int main(int count, char** arguments)
{
    return RunProgram(count, arguments, &Run, Usage);
}
