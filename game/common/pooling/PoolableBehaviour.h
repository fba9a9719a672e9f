#pragma once

#include "engine/scene/Component.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Base of components whose objects are taken from PoolingSystem again and again: projectiles, explosions, flying
/// coins. It keeps its state between two uses, so it resets itself when it is enabled.
class PoolableBehaviour : public Component
{
public:
    /// The id of the template it was made from; 0 when no pool has made it.
    int PoolId() const { return poolId; }

    /// Back to its pool: switches the object off. Who has to put something away first overrides this and ends with it.
    virtual void PushToPool();

private:
    friend class PoolingSystem;

    int poolId = 0;
    int pool = 0;        // the number of the pool that counts it
    bool isIdle = false; // lies in that pool

    BOOST_DESCRIBE_CLASS(PoolableBehaviour, (Component), (PushToPool), (), ())
};

} // namespace KV
