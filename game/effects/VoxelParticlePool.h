#pragma once

#include "game/common/UsingEngine.h"
#include "voxels/effects/VoxelParticlesSystem.h"

#include <vector>

namespace KV
{

/// The flying cubes of the running game. One for the whole run.
class VoxelParticlePool : public Living
{
public:
    /// All sprays have to name this template.
    explicit VoxelParticlePool(Template<Cindrel::VoxelParticlesSystem> prefab) : prefab(std::move(prefab)) {}

    /// That one system shows at a time.
    int MaxParticles() const { return prefab->Particles().MaxParticles; }

    /// Those that show something. One that is released gives its place to the last one.
    const std::vector<Cindrel::ISharedPooledItem*>& ActiveItems() const
    {
        return Cindrel::SharedPools::Current().Get(*prefab).ActiveItems();
    }

    /// Takes back everything that flies or lies about, pieces as well as cubes: their level is gone or put aside.
    void ReleaseAll() { Cindrel::SharedPools::Current().ReleaseAll(); }

private:
    const Template<Cindrel::VoxelParticlesSystem> prefab;
};

} // namespace KV
