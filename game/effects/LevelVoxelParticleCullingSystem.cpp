/*
 * Removes, on each tick, the cubes and ruins below the kill height, which is read anew each time
 * so that a moved marker counts at once. Cubes are filtered system by system through the reused
 * buffer kept, while a ruin is destroyed whole.
 */
#include "game/effects/LevelVoxelParticleCullingSystem.h"

#include "engine/core/ProfileScope.h"
#include "voxels/effects/PersistentVoxelFragment.h"

#include <algorithm>

namespace KV
{

using namespace Cindrel;

LevelVoxelParticleCullingSystem::LevelVoxelParticleCullingSystem(const VoxelParticlePool& pool,
                                                                 const VoxelParticleKillHeight& killHeight)
    : pool(pool), killHeight(killHeight)
{
    // Room for one full system of the template, so that filtering needn't allocate during play.
    kept.reserve(static_cast<std::size_t>(pool.MaxParticles()));
}

void LevelVoxelParticleCullingSystem::Tick()
{
    const float height = killHeight.WorldY();
    if (!pool.ActiveItems().empty()) CullParticles(height);
    CullRuins(height);
}

void LevelVoxelParticleCullingSystem::CullParticles(float height)
{
    const ProfileScope scope("Skarnhold.VoxelParticles.Cull");
    const std::vector<ISharedPooledItem*>& items = pool.ActiveItems();
    // Backwards, because a release moves the last item into the freed place: of A, B, C, releasing
    // A puts C first, and C has been looked at already.
    for (std::size_t i = items.size(); i-- > 0;)
    {
        // The cast is unchecked and relies on this template's pool holding nothing but
        // VoxelParticlesSystem.
        ParticleSystem& system = static_cast<VoxelParticlesSystem*>(items[i])->Particles();
        const std::span<const Particle> all = system.Particles();
        kept.clear();
        std::ranges::copy_if(all, std::back_inserter(kept),
                             [height](const Particle& particle) { return particle.Position.y >= height; });
        // Nothing fell, so the system needn't be written to.
        if (kept.size() == all.size()) continue;
        if (kept.empty())
            items[i]->RequestPoolRelease();
        else
            system.SetParticles(kept);
    }
}

void LevelVoxelParticleCullingSystem::CullRuins(float height)
{
    for (PersistentVoxelFragment* ruin : PersistentVoxelFragment::Awake())
        if (ruin->Body().Position().y < height) Destroy(ruin->Object());
}

} // namespace KV
