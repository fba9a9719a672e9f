/*
 * Takes ended objects and components apart but keeps their memory until Free, so that pointers to
 * them don't dangle while further callbacks run. Take also collects what waits on a component, and
 * CancelWaits then cancels it.
 */
#include "engine/scene/Remains.h"

#include "engine/core/Log.h"
#include "engine/scene/Transform.h"

namespace Engine
{

void Remains::Take(SceneObject& root)
{
    // Asked for before Leave cuts the root off from its parents.
    root.transform->LocalToWorld();
    root.Leave();
    TakeTree(root);
}

void Remains::TakeTree(SceneObject& object)
{
    object.transform->LocalToWorld(); // while the parents are there
    for (auto& component : std::exchange(object.components, {}))
        Take(std::move(component));
    for (SceneObject* child : std::exchange(object.children, {}))
        TakeTree(*child);
    object.parent = nullptr;
    Ownership::End(object);
    memory.push_back(std::exchange(object.hold, nullptr));
}

void Remains::Take(std::shared_ptr<Component> component)
{
    Ownership::End(*component);
    SceneObject& object = *component->object;
    if (component != object.transform) component->ownerMemory = object.hold; // a transform is kept by its object
    if (component->end) waits.push_back(std::move(component->end));
    memory.push_back(std::move(component));
}

void Remains::CancelWaits()
{
    // The list is swapped out first, so a Cancel that leads to new waits doesn't disturb the loop.
    for (const auto& source : std::exchange(waits, {}))
        LogErrors([&] { source->Cancel(); });
}

void Remains::Free()
{
    std::exchange(memory, {}).clear();
}

} // namespace Engine
