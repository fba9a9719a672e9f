/*
 * Throws for Ref, telling an object that has gone from a reference never set.
 */
#include "engine/core/Ref.h"

#include "engine/core/Errors.h"

namespace Engine
{

void ThrowGone(bool wasSet)
{
    if (wasSet) throw ObjectDisposedError("The object was used after it had been destroyed.");
    throw InvalidOperationError("An empty reference was used.");
}

} // namespace Engine
