#pragma once

#include "engine/scene/Template.h"
#include "voxels/damage/VoxelDestructionEffect.h"
#include "voxels/effects/VoxelParticlesSystem.h"

#include <string>

namespace Cindrel
{

/// The cheapest debris: each removed cell flies off as a cube.
class ParticleDestructionEffectDefinition : public VoxelDestructionEffectDefinition
{
public:
    using VoxelDestructionEffectDefinition::VoxelDestructionEffectDefinition;

    Engine::Template<VoxelParticlesSystem> Prefab;
    int SamplingStride = 1; // only every n-th cube is shown
    std::shared_ptr<VoxelScatterProfileDefinition> ScatterProfile;
    float StrengthToSpeed = 0.25f;                       // for each unit of the hit's strength
    Engine::Vec2 MagnitudeMultiplierRange{0.75f, 1.25f}; // of the speed; in any order, negative ends count as 0

    /// What CreateProcessor would throw, or an empty text.
    std::string FindFault() const;

    std::unique_ptr<IVoxelDestructionEffectProcessor> CreateProcessor() override;

    static void Mark(Engine::Marks<ParticleDestructionEffectDefinition>& marks);

private:
    BOOST_DESCRIBE_CLASS(ParticleDestructionEffectDefinition, (VoxelDestructionEffectDefinition),
                         (Prefab, SamplingStride, ScatterProfile, StrengthToSpeed, MagnitudeMultiplierRange), (), ())
};

/// The same with cubes of one size, whatever the object's scale: one large cell becomes many of them.
class FixedSizeParticleDestructionEffectDefinition : public VoxelDestructionEffectDefinition
{
public:
    using VoxelDestructionEffectDefinition::VoxelDestructionEffectDefinition;

    std::shared_ptr<ParticleDestructionEffectDefinition> SourceEffect; // has all other settings
    float ParticleVoxelSize = 0.1f;                                    // edge length in the world

    std::string FindFault() const;

    std::unique_ptr<IVoxelDestructionEffectProcessor> CreateProcessor() override;

private:
    BOOST_DESCRIBE_CLASS(FixedSizeParticleDestructionEffectDefinition, (VoxelDestructionEffectDefinition),
                         (SourceEffect, ParticleVoxelSize), (), ())
};

} // namespace Cindrel
