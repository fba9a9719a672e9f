#pragma once

#include "engine/scene/Transform.h"
#include "game/common/UsingEngine.h"

#include <string>
#include <string_view>

namespace KV
{

class TransformUtils
{
public:
    /// The first object of that name below, inactive ones included; a direct child comes before any deeper one. Null
    /// when there is none.
    static Transform* FindRecursively(const Transform* transform, std::string_view name);

    /// "Canyon/Houses/Door", for people.
    static std::string GetFullPath(const Transform* transform);
};

} // namespace KV
