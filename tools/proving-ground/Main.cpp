#include "engine/core/Errors.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/data/Assets.h"
#include "engine/host/Application.h"
#include "engine/host/Program.h"
#include "engine/jobs/RunOnWorker.h"
#include "game/app/GameTypes.h"
#include "tools/proving-ground/Hand.h"

#include <cstdio>

using namespace Engine;
using namespace KV::Skarnhold;

namespace
{

constexpr const char* Usage = R"(A tank to drive and aim on lanes of voxel ground.
    proving-ground [--wind=DEGREES] [--lane=NAME]          in a window: mouse, W and S
    proving-ground --script=FILE [--pictures=FOLDER]       a script holds the finger
Lanes: Flat, Steps, Gaps, Craters, Gentle, Rough, Pool, Slope
)";

int Run(Arguments arguments)
{
    const Subscription console = Log::AddConsole();
    Settings settings = Settings::ForPlayer("proving-ground", arguments);
    const std::string script = settings.Text("script");
    if (!script.empty()) settings.Set("display", "offscreen");
    if (!settings.Has("width")) settings.Set("width", "540");
    if (!settings.Has("height")) settings.Set("height", "960");
    Application application(settings);
    TypeRegistry types;
    KV::RegisterGameTypes(types);
    Assets assets(types, FindAssetFolders());
    assets.RunElsewhere = &RunOnWorker;
    KV::AddGameDecoders(assets);

    ProvingGround ground(static_cast<float>(settings.Number("wind")));
    ground.Enter(settings.Text("lane", "Flat"));
    if (script.empty()) return application.Run();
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
