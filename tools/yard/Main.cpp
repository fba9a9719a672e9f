#include "engine/core/Log.h"
#include "engine/core/ProfileScope.h"
#include "engine/data/Assets.h"
#include "engine/data/DataTypes.h"
#include "engine/data/TypeRegistry.h"
#include "engine/host/Application.h"
#include "engine/jobs/NativeMemory.h"
#include "engine/jobs/RunOnWorker.h"
#include "engine/physics/PhysicsTypes.h"
#include "engine/render/Graphics.h"
#include "engine/render/RenderTypes.h"
#include "engine/scene/SceneLoad.h"
#include "engine/scene/SceneTypes.h"
#include "engine/scene/Scenes.h"
#include "tools/yard/Yard.h"
#include "voxels/VoxelTypes.h"

#include <cstdio>

using namespace Engine;

namespace
{

constexpr const char* Usage =
    R"(Loads the scene Yard, drops balls on it while holes open everywhere, and tells what that cost.
    yard [--seconds=6] [--seed=1] [--pictures=FOLDER]
)";

void PrintProfile()
{
    std::printf("%-45s %8s %10s %10s\n", "section", "times", "mean ms", "worst ms");
    for (const ProfileTimes& times : ReadProfile())
        std::printf("%-45s %8lld %10.3f %10.3f\n", times.Name.c_str(), static_cast<long long>(times.Count),
                    1e3 * times.Average, 1e3 * times.Worst);
}

void Play(Application& application)
{
    const std::filesystem::path pictures = application.Settings().Text("pictures", "/tmp/yard");
    const std::shared_ptr<SceneLoad> load = Scenes::Current().LoadAdditive("Yard");
    if (!load) throw KeyNotFoundError("There is no scene Yard.");
    application.Finish(load->Done());
    Scenes::Current().SetActive(load->GetScene());

    Yard yard(load->GetScene());
    application.Finish(yard.Ready());
    CaptureFrame().Save(pictures / "before.png");
    yard.PrintObjects();
    ClearProfile();

    const int frames = static_cast<int>(60 * application.Settings().Number("seconds", 6));
    for (int frame = 0; frame < frames; frame++)
    {
        yard.Act();
        application.Step(1.0 / 60);
        if (frame == frames / 2) CaptureFrame().Save(pictures / "meanwhile.png");
    }
    CaptureFrame().Save(pictures / "after.png");
    yard.PrintObjects();
    yard.PrintBalls();
    PrintProfile();
    application.Finish(Scenes::Current().Unload(load->GetScene()));
}

int Run(std::span<const char* const> arguments)
{
    Settings settings = Settings::ForPlayer("yard", arguments);
    if (!settings.Has("pictures")) settings.Set("pictures", "/tmp/yard");
    settings.Set("display", "offscreen");
    settings.Set("width", "720");
    settings.Set("height", "540");
    const std::int64_t blocks = NativeMemory::LiveBlocks();
    {
        Application application(settings);
        TypeRegistry types;
        RegisterDataTypes(types);
        RegisterSceneTypes(types);
        RegisterRenderTypes(types);
        RegisterPhysicsTypes(types);
        Cindrel::RegisterVoxelTypes(types);
        Assets assets(types, FindAssetFolders());
        assets.RunElsewhere = &RunOnWorker;
        AddRenderDecoders(assets);
        Cindrel::AddVoxelDecoders(assets);
        Play(application);
    }
    std::printf("Buffers left behind: %lld\n", static_cast<long long>(NativeMemory::LiveBlocks() - blocks));
    return NativeMemory::LiveBlocks() == blocks ? 0 : 1;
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
