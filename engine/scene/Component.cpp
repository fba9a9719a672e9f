/*
 * Answers for a component mostly by asking its object, which must be set before these calls, and
 * leaves it to Lifecycle to act on the switch.
 */
#include "engine/scene/Component.h"

#include "engine/data/TypeOf.h"
#include "engine/scene/Lifecycle.h"
#include "engine/scene/SceneObject.h"

namespace Engine
{

const std::string& Component::Name() const
{
    return object->Name();
}

Transform& Component::GetTransform() const
{
    return object->GetTransform();
}

Scene Component::GetScene() const
{
    return object->GetScene();
}

Token Component::DestroyToken()
{
    if (!end)
    {
        end = std::make_unique<CancellationSource>();
        // A token first asked for after destruction is cancelled from the start.
        if (IsDestroyed()) end->Cancel();
    }
    return end->GetToken();
}

bool Component::IsActive() const
{
    return isEnabled && !isEnding && object->IsActive();
}

void Component::SetEnabled(bool value)
{
    if (isEnabled == value) return;
    isEnabled = value;
    // Under an inactive object only the flag changes, as the component can't be active anyway.
    if (!object->IsActive()) return;
    Lifecycle::Current().Refresh(*this);
}

void Component::Mark(Marks<Component>& marks)
{
    marks[&Component::isEnabled].Named("Enabled");
}

} // namespace Engine
