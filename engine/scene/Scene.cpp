/*
 * Gives access to a scene through a handle and makes objects in it. Queries on an empty or
 * outdated handle answer false, an empty name or no roots, while both forms of Create throw before
 * they make anything.
 */
#include "engine/scene/Scene.h"

#include "engine/scene/SceneObject.h"
#include "engine/scene/SceneState.h"

namespace Engine
{

Scene::Scene(SceneState* state) : state(state) {}

bool Scene::IsLoaded() const
{
    return state && state->IsAwake;
}

std::string Scene::Name() const
{
    return state ? state->Name : std::string();
}

std::vector<SceneObject*> Scene::Roots() const
{
    if (!state) return {};
    return {state->Roots.begin(), state->Roots.end()};
}

SceneObject& Scene::Create(std::string name) const
{
    SceneState& living = *state; // throws before anything is made
    SceneObject& object = *SceneObject::Make(std::move(name));
    object.Join(nullptr, &living);
    // After Join, because whether the object may be active depends on its parent or scene.
    object.Refresh();
    return object;
}

SceneObject& Scene::Create(std::string name, SceneObject& parent) const
{
    SceneObject& living = *Ref(parent);
    SceneObject& object = *SceneObject::Make(std::move(name));
    object.Join(&living, nullptr);
    object.Refresh();
    return object;
}

} // namespace Engine
