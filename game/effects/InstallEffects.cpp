#include "game/effects/InstallEffects.h"

#include "engine/data/Assets.h"
#include "game/effects/LevelVoxelParticleCullingSystem.h"
#include "voxels/effects/PooledVoxelFragment.h"

namespace KV
{

void RegisterEffectTypes(TypeRegistry& types)
{
    types.Add<VoxelParticleKillHeight>();
}

void InstallEffects(Builder& root)
{
    root.Add<VoxelParticlePool>().With(Assets::Current().Load<Cindrel::VoxelParticlesSystem>("Debris/SprayTemplate"));
    // The first pieces are made behind the load screen, not by the first shot.
    root.OnBuilt([](Scope&) {
        Cindrel::SharedPools::Current().Get(
            *Assets::Current().Load<Cindrel::PooledVoxelFragment>("Debris/LumpTemplate"));
    });
}

} // namespace KV
