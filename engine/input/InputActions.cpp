/*
 * Looks up an action by its exact name, and adds the input types to the type registry.
 */
#include "engine/input/InputActions.h"

#include "engine/core/Errors.h"
#include "engine/data/TypeRegistry.h"

#include <algorithm>
#include <fmt/format.h>

namespace Engine
{

InputAction& InputActions::Get(std::string_view name) const
{
    const auto found =
        std::ranges::find(Actions, name, [](const auto& action) -> std::string_view { return action->Name; });
    if (found == Actions.end()) throw KeyNotFoundError(fmt::format("There is no input action {} in {}.", name, Name()));
    // Of equal names the first wins; the list keeps its ownership of the action.
    return **found;
}

void RegisterInputTypes(TypeRegistry& types)
{
    types.Add<InputAction>();
    types.Add<InputActions>();
}

} // namespace Engine
