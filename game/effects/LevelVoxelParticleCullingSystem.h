#pragma once

#include "engine/inject/Roles.h"
#include "engine/scene/Component.h"
#include "engine/scene/Transform.h"
#include "game/effects/VoxelParticlePool.h"

namespace KV
{

/// Stands in a level below its lowest ground. What falls deeper is lost.
class VoxelParticleKillHeight : public Component
{
public:
    float WorldY() const { return GetTransform().Position().y; }

private:
    BOOST_DESCRIBE_CLASS(VoxelParticleKillHeight, (Component), (), (), ())
};

/// Ends what falls off the edge of a level's world: cubes, and ruins, which would fall for ever.
class LevelVoxelParticleCullingSystem : public Living, public ITickable
{
public:
    LevelVoxelParticleCullingSystem(const VoxelParticlePool& pool, const VoxelParticleKillHeight& killHeight);

    void Tick() override;

private:
    void CullParticles(float height);
    static void CullRuins(float height);

    const VoxelParticlePool& pool;
    const VoxelParticleKillHeight& killHeight;
    std::vector<Particle> kept;
};

} // namespace KV
