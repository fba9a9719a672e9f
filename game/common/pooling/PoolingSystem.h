#pragma once

#include "engine/scene/Template.h"
#include "game/common/pooling/PoolableBehaviour.h"

namespace KV
{

/// Uses objects again instead of making and destroying them. Each template has a pool of its own, which grows as
/// needed:
///
///     Ref<PoolableParticles> smoke = PoolingSystem::Pool(explosion, {.Position = hit, .Rotation = up});
///     smoke->PushToPool();
///
/// Pools belong to the root scene and last for the whole run, unless they are preloaded for a scene.
class PoolingSystem
{
public:
    /// Where pools keep their objects. The first thing that a run says here.
    static void SetRootScene(const Scene& scene);

    /// An active object: the one pushed last, or a new one. It stands where and how it stood before, but for what
    /// `placing` says. None without a template.
    template <class T>
    static Ref<T> Pool(const Template<T>& model, const Placing& placing = {})
    {
        return model ? Ref<T>(static_cast<T&>(Take(*model, placing))) : Ref<T>();
    }

    /// Never makes a new one: none when the pool of that template is empty or doesn't exist.
    static Ref<PoolableBehaviour> Pool(int templateId);

    /// Makes objects ahead of their use until there are `count` in all, those in use included. Without a scene they
    /// last for the whole run.
    static void Preload(const Template<PoolableBehaviour>& model, int count, const Scene& scene = {});

    /// Switches the object off and keeps it for its next use, where it is. Once is enough, twice does no harm.
    static void Push(Ref<PoolableBehaviour> instance);

    /// The same, and takes it out of its surroundings, which may be about to go.
    static void PushToMainSceneRoot(Ref<PoolableBehaviour> instance);

    /// All that are on the component's object or below.
    static void PushAllChildren(const Component& component, bool ignoreSelf = false);

    /// Before a scene is unloaded: saves what stands at its top and belongs to a lasting pool.
    static void PushAllRoots(const Scene& scene);

    /// Forgets the pools that were preloaded for the scene. The end of a scene does so by itself.
    static void ReleaseScene(const Scene& scene);

    /// Destroys what lies in the pool. What is in use can still be pushed.
    static void Unload(const Template<PoolableBehaviour>& model);

private:
    struct Entry;
    struct State;

    static State& Current();
    static bool BelongsToRun(const PoolableBehaviour& instance);
    static PoolableBehaviour& Take(const PoolableBehaviour& model, const Placing& placing);
};

} // namespace KV
