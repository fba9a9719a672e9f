/*
 * Numbers the classes that casts aim at and remembers where each lies inside a component.
 */
#include "engine/scene/ComponentType.h"

#include "engine/scene/Component.h"

namespace Engine
{

int ComponentType::NewTarget()
{
    static int last = 0;
    return last++;
}

// New slots start as Unknown; None records a failed cast, so it isn't tried again.
int ComponentType::Remember(int target, const Component& component, const void* found) const
{
    if (target >= static_cast<int>(places.size())) places.resize(target + 1, Unknown);
    places[target] =
        found ? static_cast<int>(static_cast<const char*>(found) - reinterpret_cast<const char*>(&component)) : None;
    return places[target];
}

} // namespace Engine
