/*
 * Runs the yard in one of three ways: rain, a script, or a window for a person. Run reads the
 * settings and the script before there is an application, then builds the application, the types
 * and the assets in a block of their own, and Play loads the scene and chooses the way. Rain and
 * scripts move the game on by fixed sixtieths of a second, while the window is left to
 * Application::Run. The native blocks still alive after that block decide the exit code.
 */
#include "engine/core/Errors.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/core/ProfileScope.h"
#include "engine/data/Assets.h"
#include "engine/data/DataTypes.h"
#include "engine/data/TypeRegistry.h"
#include "engine/host/Application.h"
#include "engine/host/Program.h"
#include "engine/jobs/NativeMemory.h"
#include "engine/jobs/RunOnWorker.h"
#include "engine/physics/Physics.h"
#include "engine/physics/PhysicsTypes.h"
#include "engine/render/RenderTypes.h"
#include "engine/scene/SceneLoad.h"
#include "engine/scene/SceneTypes.h"
#include "engine/scene/Scenes.h"
#include "tools/yard/MouseAndKeys.h"
#include "voxels/VoxelTypes.h"

#include <algorithm>
#include <cstdio>

using namespace Engine;

namespace
{

constexpr const char* Usage = R"(A yard full of voxel objects to break.
    yard                                      in a window: see tools/yard/MouseAndKeys.h
    yard --script FILE                        plays a script: see tools/yard/Script.h
    yard --rain [--seconds 6] [--seed 1]      balls and shots everywhere, and what that costs
)";

const Setting PicturesSetting("pictures", "FOLDER", "takes the pictures, in place of /tmp/yard");
const Setting ScriptSetting("script", "FILE", "says what happens");
const Setting RainSetting("rain", "", "lets balls and shots fall everywhere");

void PrintProfile()
{
    std::printf("%-45s %8s %10s %10s\n", "section", "times", "mean ms", "worst ms");
    // Times are kept in seconds and shown in milliseconds: an average of 0.0025 is printed as
    // 2.500.
    for (const ProfileTimes& times : ReadProfile())
        std::printf("%-45s %8lld %10.3f %10.3f\n", times.Name.c_str(), static_cast<long long>(times.Count),
                    1e3 * times.Average, 1e3 * times.Worst);
}

void PlayScript(ShootingRange& range, std::vector<Step> steps)
{
    // The sort is stable, so steps with the same time keep the order that they have in the script.
    std::ranges::stable_sort(steps, {}, &Step::At);
    ClearProfile();
    double now = 0;
    for (const Step& step : steps)
    {
        // The time runs on from step to step. A first step at 0.04 waits for three frames, which
        // bring it to about 0.05, and a next one at 0.045 follows without another frame. This loop
        // plays no frames after the last step, so a script that wants to see an outcome needs a
        // later step.
        for (; now < step.At; now += 1.0 / 60)
        {
            Application::Current().Step(1.0 / 60);
            range.PrintTimes();
        }
        range.Do(step);
    }
}

void Rain(ShootingRange& range, Yard& yard, int frames)
{
    range.SavePicture("before.png");
    yard.PrintObjects();
    // Cleared only now, so that the first picture doesn't count in the table printed at the end.
    ClearProfile();
    for (int frame = 0; frame < frames; frame++)
    {
        // Frame 0 has both a ball and a shot, and they meet again every 40 frames. The usual 360
        // frames make 45 balls and 72 shots.
        if (frame % 8 == 0) yard.DropBall();
        if (frame % 5 == 0) range.Shoot(Yard::AnyPlace(), {0, -1, 0}, {Random::Current().Range(0.4f, 1.6f)});
        Application::Current().Step(1.0 / 60);
        if (frame == frames / 2) range.SavePicture("meanwhile.png");
    }
    range.SavePicture("after.png");
    yard.PrintObjects();
    yard.PrintBalls();
    PrintProfile();
}

void Play(Application& application, const std::vector<Step>& steps)
{
    Physics::Current().SetSettings(Assets::Current().Load<PhysicsSettings>("Configs/Physics"));
    const std::shared_ptr<SceneLoad> load = Scenes::Current().LoadAdditive("Yard");
    if (!load) throw KeyNotFoundError("There is no scene Yard.");
    // The scene has to be there before it is made active and before the yard is built on it.
    application.Finish(load->Done());
    Scenes::Current().SetActive(load->GetScene());
    Yard yard(load->GetScene());
    application.Finish(yard.Ready());

    const Settings& settings = application.Settings();
    ShootingRange range(yard, settings.Text(PicturesSetting, "/tmp/yard"));
    // Rain goes first: if a script is given too, its steps are read but not played. Six seconds
    // are 360 frames.
    if (settings.Flag(RainSetting))
        Rain(range, yard, static_cast<int>(60 * settings.Number(SecondsSetting, 6)));
    else if (!steps.empty())
        PlayScript(range, steps);
    else
    {
        const MouseAndKeys person(range, yard);
        // Held in a local, so the times are printed at each Draw for as long as Run lasts.
        const Subscription times = application.On(FrameStep::Draw, [&] { range.PrintTimes(); });
        application.Run();
        return;
    }
    application.Finish(Scenes::Current().Unload(load->GetScene()));
}

std::vector<Step> ReadSteps(const Settings& settings)
{
    if (!settings.Has(ScriptSetting)) return {};
    const std::optional<std::string> text = ReadFile(settings.Text(ScriptSetting));
    if (!text) throw KeyNotFoundError(settings.Text(ScriptSetting) + " can't be read.");
    return ReadScript(*text);
}

int Run(const Settings& given)
{
    if (!given.Words().empty()) return WronglyUsed;
    const Subscription console = Log::AddConsole();
    Settings settings = Settings::ForPlayer("yard", given.Over({{"seed", "1"}, {"size", "720x540"}}));
    const std::vector<Step> steps = ReadSteps(settings);
    // A script without steps counts as none, here and in Play, and so opens the window.
    if (!steps.empty() || settings.Flag(RainSetting)) settings.Set("display", "offscreen");
    // Counted before the block below, so whatever is made inside has to be released by its end to
    // reach the same number again.
    const std::int64_t blocks = NativeMemory::LiveBlocks();
    {
        // The order matters: locals are destroyed in reverse, so the assets go before the types
        // that they were built with, and the application goes last.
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
        Play(application, steps);
    }
    std::printf("Buffers left behind: %lld\n", static_cast<long long>(NativeMemory::LiveBlocks() - blocks));
    return NativeMemory::LiveBlocks() == blocks ? 0 : 1;
}

} // namespace

int main(int count, char** arguments)
{
    return RunProgram(count, arguments, &Run, Usage);
}
