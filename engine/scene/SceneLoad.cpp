/*
 * Brings in a scene over several frames and wakes it in one go. Run waits a frame, has ReadFiles
 * work out and read the files, then lets Fill copy the tree into the scene and wake it. Pause,
 * called between pieces of work, ends the slice of a frame. If Fill fails, the scene is unloaded
 * before the error goes on to whoever awaits the load.
 */
#include "engine/scene/SceneLoad.h"

#include "engine/async/Waits.h"
#include "engine/core/Errors.h"
#include "engine/host/Application.h"
#include "engine/scene/Lifecycle.h"
#include "engine/scene/LoadingPlan.h"
#include "engine/scene/SceneFiles.h"
#include "engine/scene/SceneState.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/TemplateFile.h"
#include "engine/scene/TreeCopy.h"

namespace Engine
{

Task<> SceneLoad::Run(std::string path, SceneLoadOptions options)
{
    co_await NextFrame(Application::Current().ExitToken()); // nothing wakes inside the call that begins the load
    sliceStart = std::chrono::steady_clock::now();
    co_await ReadFiles(path);
    std::exception_ptr error;
    try
    {
        Fill(path, std::move(options));
    }
    catch (...)
    {
        error = std::current_exception();
    }
    // Out here because a coroutine can't await inside a catch block.
    if (error)
    {
        co_await Scenes::Current().Unload(scene);
        std::rethrow_exception(error);
    }
    // Only now that the new scene's files are noted, so that those it shares with a gone scene
    // stay.
    SceneFiles::Current().ReleaseOthers();
    progress = 1;
}

Task<> SceneLoad::ReadFiles(std::string path)
{
    Assets& assets = Assets::Current();
    LoadingPlan plan(assets, std::move(path));
    while (plan.Step())
        co_await Pause();
    const std::vector<std::string> files = plan.TakeFiles();
    SceneFiles::Current().Note(scene, files);
    for (std::size_t i = 0; i < files.size(); i++)
    {
        const auto found = assets.FindAsync<Asset>(files[i]);
        const bool wasThere = found.IsDone();
        co_await found;
        // Waiting for a file isn't work, so the slice begins anew.
        if (!wasThere) sliceStart = std::chrono::steady_clock::now();
        // The last tenth is left for Fill: with 4 files, the second brings 0.45.
        progress = 0.9f * static_cast<float>(i + 1) / static_cast<float>(files.size());
        co_await Pause();
    }
}

/// Goes on in the next frame when the work has taken its share of this one. On a stepped clock that doesn't depend on
/// the machine.
Task<> SceneLoad::Pause()
{
    constexpr std::chrono::milliseconds share(4);
    constexpr int steppedShare = 8;
    const bool isOver = Application::Current().IsStepped() ? ++pieces >= steppedShare
                                                           : std::chrono::steady_clock::now() - sliceStart > share;
    if (!isOver) co_return;
    co_await NextFrame(Application::Current().ExitToken());
    if (!scene.IsValid()) throw Cancelled(); // unloaded meanwhile
    pieces = 0;
    sliceStart = std::chrono::steady_clock::now();
}

void SceneLoad::Fill(const std::string& path, SceneLoadOptions options)
{
    SceneState* const state = scene.state.Get();
    // A parent that was given but has ended, as opposed to none given.
    const bool hasLostParent = !options.Parent.IsEmpty() && !options.Parent;
    if (!state || hasLostParent) throw Cancelled();
    const auto file = Assets::Current().Load<SceneFile>(path);
    // This and Install must be set before Wake, because scopes read them while they are built.
    state->ParentScope = options.Parent;
    state->Install = std::move(options.Install);
    TreeCopy(file->Top()).MoveChildrenTo(*state);
    Lifecycle::Current().Wake(*state);
    // Scopes built later don't see it, while ParentScope stays for them.
    state->Install = nullptr;
}

} // namespace Engine
