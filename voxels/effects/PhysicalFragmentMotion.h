#pragma once

#include "engine/physics/RigidBody.h"
#include "voxels/damage/VoxelDestructionEffect.h"

#include <boost/describe/enum.hpp>
#include <string>

namespace Cindrel
{

enum class PhysicalFragmentMassMode : std::uint8_t
{
    Density, // by its volume in the world
    MassPerVoxel,
    Fixed
};
BOOST_DESCRIBE_ENUM(PhysicalFragmentMassMode, Density, MassPerVoxel, Fixed)

enum class PhysicalFragmentForceMode : std::uint8_t
{
    Impulse, // heavy pieces are slower
    VelocityChange
};
BOOST_DESCRIBE_ENUM(PhysicalFragmentForceMode, Impulse, VelocityChange)

/// How pieces start that physics moves. Ranges may stand in any order, and negative values count as 0.
class PhysicalFragmentMotionProfileDefinition : public Engine::Asset
{
public:
    using Asset::Asset;

    /// For hits that bring no profile of their own. Required.
    std::shared_ptr<VoxelScatterProfileDefinition> DefaultScatterProfile;

    PhysicalFragmentMassMode MassMode = PhysicalFragmentMassMode::Density;
    float Density = 1000;
    float MassPerVoxel = 1;
    float FixedMass = 1;
    float MaxMass = 0; // no limit

    PhysicalFragmentForceMode ForceMode = PhysicalFragmentForceMode::Impulse;
    float StrengthMultiplier = 1; // of the hit's strength
    Engine::Vec2 MagnitudeMultiplierRange{0.75f, 1.25f};
    float MassInfluence = 0.5f; // 0: all pieces get the same impulse; 1: the same speed

    Engine::Vec2 AngularSpeedRange{0, 4};         // of what a hit throws off, in radians a second
    Engine::Vec2 CollapseAngularSpeedRange{0, 0}; // of what has lost its support
    float SourceMotionMultiplier = 1;             // how much it keeps of the motion that the whole had

    /// What is wrong with an effect that has this profile, or an empty text.
    static std::string FindFault(const Engine::Asset& effect, const PhysicalFragmentMotionProfileDefinition* profile);

    static void Mark(Engine::Marks<PhysicalFragmentMotionProfileDefinition>& marks);

private:
    BOOST_DESCRIBE_CLASS(PhysicalFragmentMotionProfileDefinition, (Asset),
                         (DefaultScatterProfile, MassMode, Density, MassPerVoxel, FixedMass, MaxMass, ForceMode,
                          StrengthMultiplier, MagnitudeMultiplierRange, MassInfluence, AngularSpeedRange,
                          CollapseAngularSpeedRange, SourceMotionMultiplier),
                         (), ())
};

struct FragmentLaunchData
{
    float Mass = 1;
    Engine::Vec3 LinearVelocity, AngularVelocity; // in radians a second, about the world's axes
    Engine::Vec3 Force;
    Engine::ForceMode ForceMode = Engine::ForceMode::Impulse;
};

namespace PhysicalFragmentMotionResolver
{

/// For a piece of these cells.
FragmentLaunchData Resolve(const PhysicalFragmentMotionProfileDefinition& profile,
                           const VoxelDestructionEffectContext& context, const RemovedVoxelSummary& cells);

/// Anything between the two ends, which come in any order and count as 0 when they are negative. Draws one random
/// number, none for equal ends.
float ResolveRange(Engine::Vec2 range);

} // namespace PhysicalFragmentMotionResolver

} // namespace Cindrel
