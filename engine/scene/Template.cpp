/*
 * Copies templates and hands services to components. Both copy functions build a whole TreeCopy
 * and then place it; Place comes back to InjectHierarchy when services are given, before the copy
 * wakes.
 */
#include "engine/scene/Template.h"

#include "engine/core/Errors.h"
#include "engine/inject/Scope.h"
#include "engine/scene/TreeCopy.h"

#include <fmt/format.h>

namespace Engine
{

SceneObject& CopyObject(const SceneObject& model, const Placing& placing)
{
    const TreeCopy copy(model);
    copy.Place(placing);
    return copy.Top();
}

Component& CopyComponent(const Component& model, const Placing& placing)
{
    const TreeCopy copy(model.Object());
    auto& twin = static_cast<Component&>(*copy.TwinOf(model));
    copy.Place(placing);
    return twin;
}

void ThrowNoTemplate()
{
    throw ArgumentNullError("model");
}

void InjectComponent(Scope& scope, Component& component)
{
    const ComponentType& type = component.Type();
    // A component that wants nothing passes even if its class has no Inject.
    if (!type.WantsServices) return;
    if (!type.Inject)
        throw InvalidOperationError(
            fmt::format("A component of \"{}\" wants services, but its class isn't registered.", component.Name()));
    type.Inject(scope, component);
}

void InjectHierarchy(Scope& scope, SceneObject& top)
{
    // The list is complete before the first Construct runs, so components added by one aren't
    // visited, and a Ref that has become null is skipped.
    std::vector<Ref<Component>> components;
    top.GetAllInChildren<Component>(components, Inactive::Include);
    for (const Ref<Component>& component : components)
        if (component) InjectComponent(scope, *component);
}

} // namespace Engine
