#pragma once

#include "engine/render/particles/ParticleSystem.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Shows how far a fire reaches, at the top of its template. All particle systems below belong to it.
class FireAreaVisual : public Component
{
public:
    std::vector<Ref<ParticleSystem>> AreaParticles; // those that take the fire's radius

    void Begin(float radius);

    /// The flames that there are burn out.
    void Stop();

    bool IsBurning() const;

private:
    std::vector<Ref<ParticleSystem>> FindAll() const;

    BOOST_DESCRIBE_CLASS(FireAreaVisual, (Component), (AreaParticles), (), ())
};

} // namespace KV
