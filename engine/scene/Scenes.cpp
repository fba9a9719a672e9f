/*
 * Owns the scenes of the application, from making or loading them to their removal. The permanent
 * scene is made first and stays at the front of the list, which Permanent and the fallback in
 * Forget rely on. Unload only asks the Lifecycle to end a scene; once that reports the end, Forget
 * drops the state, tells the listeners and completes the task that Unload gave out.
 */
#include "engine/scene/Scenes.h"

#include "engine/core/Errors.h"
#include "engine/core/Text.h"
#include "engine/data/Assets.h"
#include "engine/host/Application.h"
#include "engine/scene/Lifecycle.h"
#include "engine/scene/SceneState.h"
#include "engine/scene/TemplateFile.h"

#include <algorithm>

namespace Engine
{

Scenes& Scenes::Current()
{
    return Application::Current().Shared<Scenes>();
}

Scenes::Scenes()
    : scenes{std::make_shared<SceneState>("Permanent")}, active(scenes.front().get()),
      ended(Lifecycle::Current().SceneEnded.Subscribe([this](SceneState& scene) { Forget(scene); })),
      ending(Application::Current().Ending.Subscribe([this] { EndEverything(); }))
{}

Scenes::~Scenes()
{
    EndEverything();
}

void Scenes::EndEverything()
{
    for (const auto& scene : scenes)
        Lifecycle::Current().EndLater(*scene);
    // Keeps Forget out of what ends now. It would take the permanent scene off the list too, and
    // scenes.front() needs one there.
    ended.Reset();
    Lifecycle::Current().EndAll();
}

Scene Scenes::Active() const
{
    return Scene(active);
}

void Scenes::SetActive(const Scene& scene)
{
    if (!scene.IsLoaded()) throw ArgumentError("Only a loaded scene can be the active one.", "scene");
    active = scene.state.Get();
}

Scene Scenes::Permanent() const
{
    return Scene(scenes.front().get());
}

Scene Scenes::Create(std::string name)
{
    return Scene(scenes.emplace_back(std::make_shared<SceneState>(std::move(name))).get());
}

Scene Scenes::Find(std::string_view name) const
{
    const auto found = std::ranges::find(scenes, name, &SceneState::Name);
    return found == scenes.end() ? Scene() : Scene(found->get());
}

std::vector<Scene> Scenes::All() const
{
    std::vector<Scene> result;
    for (const auto& scene : scenes)
        result.push_back(Scene(scene.get()));
    return result;
}

std::shared_ptr<SceneLoad> Scenes::LoadAdditive(std::string_view name, SceneLoadOptions options)
{
    std::string path = FindFile(name);
    if (path.empty()) return nullptr;
    // "Maps/Canyon" gives "Canyon". Without a slash rfind returns npos, and npos + 1 is 0, so the
    // whole path is the name.
    const Scene scene = Create(path.substr(path.rfind('/') + 1));
    // Keeps the copied objects inactive until Fill wakes the scene as a whole.
    scene.state->IsAwake = false;
    auto load = std::make_shared<SceneLoad>(scene);
    load->done = load->Run(std::move(path), std::move(options));
    return load;
}

/// The path of the scene file that is called so. Other files may have the same name.
std::string Scenes::FindFile(std::string_view name)
{
    Assets& assets = Assets::Current();
    // The slash ties the match to whole parts of the path: "canyon" fits "Maps/Canyon", but not
    // "Maps/GrandCanyon".
    const std::string wanted = "/" + ToLower(name);
    for (std::string& path : assets.Paths())
    {
        if (!("/" + ToLower(path)).ends_with(wanted)) continue;
        const TypeInfo* type = nullptr;
        if (assets.Peek(path, type) ? type->Is(TypeOf<SceneFile>()) : assets.Find<SceneFile>(path) != nullptr)
            return std::move(path);
    }
    return {};
}

// Not a coroutine, so the error for the permanent scene comes out of the call itself and not out
// of the task.
Task<> Scenes::Unload(const Scene& scene)
{
    if (scene == Permanent()) throw ArgumentError("The permanent scene can't be unloaded.", "scene");
    SceneState* const state = scene.state.Get();
    if (!state) return {};
    Lifecycle::Current().EndLater(*state);
    return state->Gone.GetTask();
}

void Scenes::Forget(SceneState& scene)
{
    const Scene gone(&scene);
    // Taken out of the state first, which may be freed when the list lets go of it below.
    CompletionSource<> unloading = std::move(scene.Gone);
    if (active == &scene) active = scenes.front().get();
    std::erase_if(scenes, [&](const auto& each) { return each.get() == &scene; });
    Unloaded.RaiseEach("A listener to the unloading of a scene failed: {0}", gone);
    // Last, so that whoever awaits the unloading finds the scene off the list and the listeners
    // told.
    unloading.TrySetResult();
}

} // namespace Engine
