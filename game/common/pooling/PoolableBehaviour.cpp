/*
 * Returns the object to its pool by handing itself to PoolingSystem.
 */
#include "game/common/pooling/PoolableBehaviour.h"

#include "game/common/pooling/PoolingSystem.h"

namespace KV
{

void PoolableBehaviour::PushToPool()
{
    PoolingSystem::Push(*this);
}

} // namespace KV
