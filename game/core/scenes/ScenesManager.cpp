/*
 * Puts a scene to sleep by hanging its roots under an inactive container, and wakes it by taking
 * them out again. The ParkedScene on that container is the only record of the sleep: it tells
 * whether a scene is active and remembers the order of its roots. Handlers run only when a scene
 * was really woken, after its objects are back in place.
 */
#include "game/core/scenes/ScenesManager.h"

#include "engine/scene/Scenes.h"
#include "engine/scene/Transform.h"
#include "game/common/scenes/SceneUtils.h"

#include <algorithm>

namespace KV
{

namespace
{

/// The container stands at the origin, so that a place in it is the same as one in the scene, to the last bit.
void Restore(ParkedScene& parked)
{
    Transform& container = parked.GetTransform();
    // The remembered roots come out first, unless they were destroyed or moved elsewhere in the
    // meantime. The loop below then frees whatever else was put into the container.
    for (const Ref<SceneObject>& root : parked.Roots)
        if (root && root->Parent() == &parked.Object()) root->GetTransform().SetParent(nullptr, Keeping::Local);
    // Each child that leaves shortens the list, so index 0 is the next one until none is left.
    while (container.ChildCount() > 0)
        container.Child(0).SetParent(nullptr, Keeping::Local);

    const int last = static_cast<int>(parked.GetScene().Roots().size()) - 1;
    // With the container out of the way at the end, remembered roots A, B and C can take the
    // places 0, 1 and 2.
    container.SetSiblingIndex(last);
    for (int i = 0; i < static_cast<int>(parked.Roots.size()); i++)
        if (const Ref<SceneObject>& root = parked.Roots[i];
            root && !root->Parent() && root->GetScene() == parked.GetScene())
            root->GetTransform().SetSiblingIndex(std::min(i, last));
}

} // namespace

Task<> ScenesManager::SetSceneActiveAsync(Scene scene, bool active, Token cancellation)
{
    cancellation.ThrowIfCancelled();
    if (active) co_return co_await ActivateSceneAsync(scene, cancellation);
    DeactivateScene(scene);
}

Task<> ScenesManager::ActivateSceneAsync(Scene scene, Token cancellation)
{
    if (!scene.IsLoaded()) co_return;
    Scenes& scenes = Scenes::Current();
    if (scenes.Active() != scene) scenes.SetActive(scene);
    ParkedScene* parked = ParkedScene::Find(scene);
    if (!parked) co_return;
    Restore(*parked);
    parked->End();

    // Handlers may come and go while one is awaited, so the loop runs over a copy. Its weak
    // pointers let it skip those removed meanwhile, and a new one waits for the next waking.
    std::vector<std::weak_ptr<ActivationHandler>> present(handlers.begin(), handlers.end());
    for (const std::weak_ptr<ActivationHandler>& one : present)
    {
        cancellation.ThrowIfCancelled();
        if (const auto handler = one.lock()) co_await (*handler)(scene, cancellation);
    }
}

void ScenesManager::DeactivateScene(const Scene& scene)
{
    if (!scene.IsLoaded() || ParkedScene::Find(scene)) return;
    // Taken before the container is created, or the container would be among the roots and become
    // its own child.
    const std::vector<SceneObject*> roots = scene.Roots();
    SceneObject& container = scene.Create("SceneRoot");
    // Inactive before the roots arrive, so that they fall asleep by being moved into it.
    container.SetActive(false);
    container.Add<ParkedScene>().Roots.assign(roots.begin(), roots.end());
    for (SceneObject* root : roots)
        root->GetTransform().SetParent(&container.GetTransform(), Keeping::Local);
}

bool ScenesManager::IsSceneActive(const Scene& scene) const
{
    return !ParkedScene::Find(scene);
}

Subscription ScenesManager::OnSceneActivated(ActivationHandler handler)
{
    const auto entry = handlers.emplace_back(std::make_shared<ActivationHandler>(std::move(handler)));
    return Subscription([manager = Ref(*this), weak = std::weak_ptr(entry)] {
        // If the handler is already gone, lock() gives null, which matches no entry.
        if (manager) std::erase(manager->handlers, weak.lock());
    });
}

} // namespace KV
