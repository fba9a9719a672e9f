/*
 * Starts, stops and watches the particle systems below a fire's object, which are looked up anew
 * at each call.
 */
#include "game/combat/hazards/FireAreaVisual.h"

#include "engine/scene/SceneObject.h"

namespace KV
{

std::vector<Ref<ParticleSystem>> FireAreaVisual::FindAll() const
{
    std::vector<Ref<ParticleSystem>> all;
    Object().GetAllInChildren<ParticleSystem>(all);
    return all;
}

void FireAreaVisual::Begin(float radius)
{
    // The radius is set before the restart below, so that the new particles already spawn within
    // it. Empty slots are skipped.
    for (const Ref<ParticleSystem>& particles : AreaParticles)
        if (particles) particles->Shape.Radius = radius;
    for (const Ref<ParticleSystem>& particles : FindAll())
    {
        particles->StopAndClear();
        particles->Play();
    }
}

void FireAreaVisual::Stop()
{
    for (const Ref<ParticleSystem>& particles : FindAll())
        particles->Stop();
}

bool FireAreaVisual::IsBurning() const
{
    return std::ranges::any_of(FindAll(), [](const auto& particles) { return particles->IsAlive(); });
}

} // namespace KV
