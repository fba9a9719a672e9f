#include "game/effects/InstallEffects.h"

#include "engine/data/Assets.h"
#include "game/effects/LevelVoxelParticleCullingSystem.h"

namespace KV
{

void RegisterEffectTypes(TypeRegistry& types)
{
    types.Add<VoxelParticleKillHeight>();
}

void InstallEffects(Builder& root)
{
    root.Add<VoxelParticlePool>().With(Assets::Current().Load<Cindrel::VoxelParticlesSystem>("Debris/SprayTemplate"));
}

} // namespace KV
