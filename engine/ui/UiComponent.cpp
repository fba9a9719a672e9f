/*
 * Enters an enabled component in the parts of its object's RectTransform and takes it out when
 * disabled; enabling throws if there is no such transform.
 */
#include "engine/ui/UiComponent.h"

#include "engine/core/Errors.h"

#include <fmt/format.h>

namespace Engine
{

void UiComponent::OnEnabled()
{
    RectTransform* rect = GetTransform().As<RectTransform>();
    if (!rect)
        throw InvalidOperationError(fmt::format("The object {} needs a RectTransform to be part of a canvas.", Name()));
    rect->parts.push_back(this);
}

void UiComponent::OnDisabled()
{
    if (RectTransform* rect = GetTransform().As<RectTransform>()) std::erase(rect->parts, this);
}

} // namespace Engine
