#pragma once

#include "engine/core/Ref.h"
#include "engine/render/particles/ParticleRenderer.h"
#include "voxels/effects/SharedPool.h"
#include "voxels/effects/VoxelParticleCells.h"
#include "voxels/effects/VoxelScatter.h"

namespace Cindrel
{

/// How the particles of one hole start.
struct VoxelParticleEmissionSettings
{
    VoxelScatter Scatter;
    float SpeedScale = 0; // 0: they are as fast as the system says
    Engine::Vec2 MagnitudeMultiplierRange{1, 1};
};

/// Shows removed cells as flying cubes. What it shows at a time has one material; it returns to its pool when the last
/// of it has died.
class VoxelParticlesSystem : public Engine::Component, public ISharedPooledItem
{
public:
    SharedPoolSettings PoolSettings;

    const SharedPoolSettings& GetPoolSettings() const override { return PoolSettings; }

    /// The object's own.
    Engine::ParticleSystem& Particles() const;

    /// How many more it can show.
    int AvailableCapacity() const;

    /// It shows this material already, and has room. Null stands for the template's own.
    bool CanAppend(const std::shared_ptr<Engine::Material>& material) const;

    /// Adds particles from the given one on, as many as there is room for, and tells how many.
    int Append(const VoxelParticleCells& cells, int firstElementIndex,
               const std::shared_ptr<Engine::Material>& material, const VoxelParticleEmissionSettings& settings);

    /// The same with one particle for every n-th cell from `sourceIndex` on.
    int Append(RemovedVoxelBuffer removedVoxels, int sourceIndex, int samplingStride,
               const Engine::Matrix4& localToWorldMatrix, const std::shared_ptr<Engine::Material>& material,
               const VoxelParticleEmissionSettings& settings);

    void OnDestroyed() override { LeavePool(); }

    static void Mark(Engine::Marks<VoxelParticlesSystem>& marks);

private:
    void OnMade() override;
    Engine::Task<> PutAway() override;
    bool ShouldReturnToPool() const override;

    mutable Engine::Ref<Engine::ParticleSystem> particles;
    std::shared_ptr<Engine::Material> ownMaterial, activeMaterial;
    bool isShowing = false; // something, since it was rented

    BOOST_DESCRIBE_CLASS(VoxelParticlesSystem, (Component), (PoolSettings), (), ())
};

} // namespace Cindrel
