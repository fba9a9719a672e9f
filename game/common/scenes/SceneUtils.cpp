/*
 * Lists a scene's top objects, even while a ParkedScene holds them as children of its own object.
 * Find looks for a holder that hasn't ended, and GetRoots puts the holder's children in its place.
 */
#include "game/common/scenes/SceneUtils.h"

#include "engine/scene/Transform.h"

namespace KV
{

ParkedScene* ParkedScene::Find(const Scene& scene)
{
    for (const SceneObject* root : scene.Roots())
        if (auto* parked = root->Get<ParkedScene>(); parked && !parked->isOver) return parked;
    return nullptr;
}

void ParkedScene::End()
{
    // Set before Destroy, so that Find skips this holder even if it is still among the roots.
    isOver = true;
    Destroy(Object());
}

std::vector<SceneObject*> SceneUtils::GetRoots(const Scene& scene)
{
    std::vector<SceneObject*> roots = scene.Roots();
    const ParkedScene* parked = ParkedScene::Find(scene);
    if (!parked) return roots;
    // erase returns the place where the holder stood: roots A, P, B with X and Y below P become A,
    // X, Y, B.
    const auto place = roots.erase(std::ranges::find(roots, &parked->Object()));
    std::vector<SceneObject*> sleeping;
    for (const Transform* child : parked->GetTransform().Children())
        sleeping.push_back(&child->Object());
    roots.insert(place, sleeping.begin(), sleeping.end());
    return roots;
}

bool SceneUtils::AreShown(const std::vector<Ref<Cindrel::VoxelsContainer>>& things)
{
    return std::ranges::all_of(things, [](const Ref<Cindrel::VoxelsContainer>& thing) {
        // Missing and inactive containers don't hold up the answer, and an empty list gives true.
        return !thing || !thing->IsActive() || thing->IsInitialized();
    });
}

} // namespace KV
