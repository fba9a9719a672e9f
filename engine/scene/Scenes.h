#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Scene.h"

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

    /// Destroys the scene with all its objects when the logic of this frame is over.
    void Unload(const Scene& scene);

    /// Its objects are gone.
    Event<Scene> Unloaded;

private:
    void Forget(SceneState& scene);
    void EndEverything();

    std::vector<std::shared_ptr<SceneState>> scenes;
    SceneState* active;
    Subscription ended, ending;
};

} // namespace Engine
