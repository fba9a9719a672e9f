/*
 * Throws for ObjectPool::Return when an item already lies in the pool.
 */
#include "engine/core/ObjectPool.h"

#include "engine/core/Errors.h"

namespace Engine
{

void ThrowReturnedTwice()
{
    throw InvalidOperationError("Trying to release an object that has already been released to the pool.");
}

} // namespace Engine
