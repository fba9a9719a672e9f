/*
 * Looks the type up in the current registry, and falls back to the name of the C++ class.
 */
#include "game/core/FullTypeName.h"

#include "engine/core/ClassName.h"
#include "engine/data/TypeRegistry.h"
#include "game/common/UsingEngine.h"

namespace KV
{

std::string FullTypeName(const std::type_info& type)
{
    const TypeInfo* known = TypeRegistry::Current().Find(type);
    return std::string(known ? known->FullName() : FullClassName(type));
}

} // namespace KV
