/*
 * Searches a transform's descendants by name and builds readable paths, both by recursion.
 */
#include "game/common/TransformUtils.h"

namespace KV
{

Transform* TransformUtils::FindRecursively(const Transform* transform, std::string_view name)
{
    if (!transform || name.empty()) return nullptr;
    if (Transform* found = transform->Find(name)) return found;
    // Below the direct children the search goes depth first: a deep match under the first child
    // wins over a shallower one under the second.
    for (int i = 0; i < transform->ChildCount(); i++)
        if (Transform* found = FindRecursively(&transform->Child(i), name)) return found;
    return nullptr;
}

std::string TransformUtils::GetFullPath(const Transform* transform)
{
    if (!transform) return "<null>";
    const Transform* parent = transform->Parent();
    return parent ? GetFullPath(parent) + "/" + transform->Name() : transform->Name();
}

} // namespace KV
