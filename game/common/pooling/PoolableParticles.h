#pragma once

#include "engine/core/Subscription.h"
#include "engine/render/particles/ParticleSystem.h"
#include "game/common/pooling/PoolableBehaviour.h"

namespace KV
{

/// A particle effect that returns to its pool by itself when all its particles have died, those of systems below
/// included.
class PoolableParticles : public PoolableBehaviour
{
public:
    /// The object's own system, unless another one is given.
    Ref<ParticleSystem> Particles;
    bool AutoPushToPool = true;

    void OnCreated() override;
    void OnEnabled() override;
    void Update() override;

private:
    void PushWhenDead();

    Subscription stopped;
    double nextLook = 0; // in the battle's time

    BOOST_DESCRIBE_CLASS(PoolableParticles, (PoolableBehaviour), (Particles, AutoPushToPool), (), ())
};

} // namespace KV
