/*
 * Throws the error of OrderedMap::At, for all key and value types.
 */
#include "engine/core/OrderedMap.h"

#include "engine/core/Errors.h"

namespace Engine
{

void ThrowKeyNotFound()
{
    throw KeyNotFoundError("The given key was not present in the dictionary.");
}

} // namespace Engine
