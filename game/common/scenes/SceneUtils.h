#pragma once

#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "game/common/UsingEngine.h"
#include "voxels/VoxelsContainer.h"

#include <vector>

namespace KV
{

/// Holds all top objects of a scene that sleeps. Its own object is switched off, theirs are as they were.
class ParkedScene : public Component
{
public:
    std::vector<Ref<SceneObject>> Roots; // in their order

    /// Null while the scene is awake.
    static ParkedScene* Find(const Scene& scene);

    /// From now on the scene counts as awake. What still lies here has to be taken out.
    void End();

private:
    bool isOver = false;

    BOOST_DESCRIBE_CLASS(ParkedScene, (Component), (), (), ())
};

class SceneUtils
{
public:
    /// The scene's top objects in their order, also while it is parked.
    static std::vector<SceneObject*> GetRoots(const Scene& scene);

    /// The first T on a top object; null when there is none.
    template <class T>
    static T* TryGetRootComponent(const Scene& scene)
    {
        for (const SceneObject* root : GetRoots(scene))
            if (T* found = root->Get<T>()) return found;
        return nullptr;
    }

    /// Every T of the scene, in the order of the objects.
    template <class T>
    static std::vector<T*> GetAllComponents(const Scene& scene, Inactive inactive = Inactive::Skip)
    {
        std::vector<T*> all, found;
        for (const SceneObject* root : GetRoots(scene))
        {
            root->GetAllInChildren<T>(found, inactive);
            all.insert(all.end(), found.begin(), found.end());
        }
        return all;
    }

    /// Whether all of them can be seen that are there at all.
    static bool AreShown(const std::vector<Ref<Cindrel::VoxelsContainer>>& things);
};

} // namespace KV
