#pragma once

#include "engine/data/Asset.h"
#include "engine/input/InputAction.h"

#include <memory>

namespace Engine
{

class TypeRegistry;

/// The actions of one file:
///
///     { "$type": "InputActions", "Actions": [
///         { "Name": "Move", "Bindings": ["Move", { "Control": "Key/W", "Gives": [0, 1] }] },
///         { "Name": "Fire", "Kind": "Release", "Bindings": ["AimTouch"] } ] }
class InputActions : public Asset
{
public:
    std::vector<std::shared_ptr<InputAction>> Actions;

    /// KeyNotFoundError when there is none of that name.
    InputAction& Get(std::string_view name) const;

    BOOST_DESCRIBE_CLASS(InputActions, (Asset), (Actions), (), ())
};

void RegisterInputTypes(TypeRegistry& types);

} // namespace Engine
