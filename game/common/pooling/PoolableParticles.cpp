#include "game/common/pooling/PoolableParticles.h"

#include "engine/core/Clock.h"
#include "engine/scene/SceneObject.h"

namespace KV
{

void PoolableParticles::OnCreated()
{
    if (!Particles) Particles = Get<ParticleSystem>();
    if (Particles) stopped = Particles->Stopped.Subscribe([this] { PushWhenDead(); });
}

void PoolableParticles::OnEnabled()
{
    nextLook = Clock::Current().Now() + (Particles ? Particles->Duration : 0);
}

/// Looks once a round: a system that emits in bursts is empty now and then.
void PoolableParticles::Update()
{
    if (Clock::Current().Now() < nextLook) return;
    nextLook = Clock::Current().Now() + (Particles ? Particles->Duration : 0);
    PushWhenDead();
}

void PoolableParticles::PushWhenDead()
{
    if (AutoPushToPool && !(Particles && Particles->IsAlive())) PushToPool();
}

} // namespace KV
