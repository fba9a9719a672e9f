#pragma once

#include "engine/core/Living.h"
#include "engine/scene/Siblings.h"

#include <string>

namespace Engine
{

class SceneObject;

/// What a Scene stands for. Known to the scenes themselves only.
class SceneState final : public Living
{
public:
    explicit SceneState(std::string name) : Name(std::move(name)) {}

    std::string Name;
    Siblings Roots;
    bool IsAwake = true;   // false while it is being loaded: nothing in it is active
    bool IsDoomed = false; // waits for its end
};

} // namespace Engine
