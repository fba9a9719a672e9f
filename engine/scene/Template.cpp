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

void InjectHierarchy(Scope& scope, SceneObject& top)
{
    std::vector<Ref<Component>> components;
    top.GetAllInChildren<Component>(components, Inactive::Include);
    for (const Ref<Component>& reference : components)
    {
        Component* component = reference.Get();
        if (!component || !component->Type().WantsServices) continue;
        if (!component->Type().Inject)
            throw InvalidOperationError(fmt::format(
                "A component of \"{}\" wants services, but its class isn't registered.", component->Name()));
        component->Type().Inject(scope, *component);
    }
}

} // namespace Engine
