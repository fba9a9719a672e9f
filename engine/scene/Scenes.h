#pragma once

#include "engine/core/Event.h"
#include "engine/scene/SceneLoad.h"
#include "engine/scene/SceneObject.h"

#include <memory>
#include <string_view>

namespace Engine
{

/// All scenes of the running application, side by side.
class Scenes
{
public:
    static Scenes& Current();

    Scenes();
    ~Scenes();

    /// Where new objects go when nobody says otherwise: at first, and when the active scene was unloaded, the permanent
    /// one.
    Scene Active() const;
    void SetActive(const Scene& scene);

    /// Survives every load.
    Scene Permanent() const;

    /// A new, empty scene.
    Scene Create(std::string name);

    /// The first one of that name, or none.
    Scene Find(std::string_view name) const;

    /// In the order in which they came, the permanent one first.
    std::vector<Scene> All() const;

    /// Begins to load the scene file of that name, "Canyon", beside all other scenes. Its files are read in slices, so
    /// that the frames go on; then everything in it wakes at once. Null when there is no such scene.
    ///
    ///     auto load = scenes.LoadAdditive("Canyon", {.Parent = &rootScope, .Install = installLevel});
    ///     co_await load->Done();
    std::shared_ptr<SceneLoad> LoadAdditive(std::string_view name, SceneLoadOptions options = {});

    /// Destroys the scene with all its objects when the logic of this frame is over.
    Task<> Unload(const Scene& scene);

    /// Its objects are gone.
    Event<Scene> Unloaded;

private:
    static std::string FindFile(std::string_view name);
    void Forget(SceneState& scene);
    void EndEverything();

    std::vector<std::shared_ptr<SceneState>> scenes;
    SceneState* active;
    Subscription ended, ending;
};

} // namespace Engine
