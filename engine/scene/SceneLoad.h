#pragma once

#include "engine/async/Task.h"
#include "engine/inject/Builder.h"
#include "engine/scene/Scene.h"

#include <chrono>
#include <functional>

namespace Engine
{

class ScopeComponent;

/// For the container scopes on the objects of a scene that is being loaded.
struct SceneLoadOptions
{
    Ref<Scope> Parent; // of the outer ones; none: that of the application. Its end cancels the load

    /// Sees each of them before it is built, and may add registrations.
    std::function<void(ScopeComponent& scope, Builder& builder)> Install;
};

/// A scene on its way in. The load goes on whether or not somebody holds this.
class SceneLoad : public Living
{
public:
    explicit SceneLoad(const Scene& scene) : scene(scene) {}

    /// From 0 to 1.
    float Progress() const { return progress; }

    /// Ends when everything has woken. An error in the build of a container scope fails it, and removes what was made.
    const Task<>& Done() const { return done; }

    /// Valid from the beginning, loaded at the end.
    const Scene& GetScene() const { return scene; }

private:
    friend class Scenes;

    Task<> Run(std::string path, SceneLoadOptions options);
    Task<> ReadFiles(std::string path);
    Task<> Pause();
    void Fill(const std::string& path, SceneLoadOptions options);

    Scene scene;
    float progress = 0;
    std::chrono::steady_clock::time_point sliceStart = std::chrono::steady_clock::now();
    int pieces = 0; // in this slice
    Task<> done;
};

} // namespace Engine
