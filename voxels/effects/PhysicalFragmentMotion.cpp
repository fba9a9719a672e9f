/*
 * Works out how a broken-off piece starts to move: its mass, velocities and push. Resolve finds
 * the centroid and the mass first, because the later steps build on them, and then adds the share
 * of the source body's motion. A piece that lost its support gets at most a tipping spin on top
 * and returns early. Others get a direction from the scatter profile, a force scaled by the hit's
 * strength and a spin about a random axis.
 */
#include "voxels/effects/PhysicalFragmentMotion.h"

#include "engine/core/Random.h"
#include "engine/physics/Physics.h"
#include "voxels/effects/VoxelScatter.h"

#include <cmath>

namespace Cindrel
{

using namespace Engine;

namespace
{

using Profile = PhysicalFragmentMotionProfileDefinition;

// Keeps the mass above zero even when the density or the fixed mass is 0.
constexpr float MinimumMass = 0.001f;

float MassOf(const Profile& profile, int cells, const Matrix4& localToWorld)
{
    const float count = static_cast<float>(cells);
    float mass = std::max(profile.FixedMass, 0.f);
    if (profile.MassMode == PhysicalFragmentMassMode::MassPerVoxel) mass = std::max(profile.MassPerVoxel, 0.f) * count;
    // The determinant is the world volume of one cell, and its sign is dropped because mirrored
    // objects have a negative one. Cells scaled to 0.1 have a volume of 0.001, so 50 of them at
    // density 1000 weigh 50.
    if (profile.MassMode == PhysicalFragmentMassMode::Density)
        mass = std::abs(Determinant(localToWorld)) * count * std::max(profile.Density, 0.f);
    if (profile.MaxMass > 0) mass = std::min(mass, profile.MaxMass);
    // NaN, or an infinite mass without a cap, ends as the minimum. The minimum also wins over a
    // smaller MaxMass.
    return std::isfinite(mass) ? std::max(mass, MinimumMass) : MinimumMass;
}

Vec3 CentroidOf(const RemovedVoxelSummary& cells, const Matrix4& localToWorld)
{
    // The half moves from a cell's index to its middle: cells 2 and 3 sum to 5, and 5 / 2 + 0.5 =
    // 3 is the border between them. Count must not be 0.
    const auto middle = [&](std::int64_t sum) {
        return static_cast<float>(static_cast<double>(sum) / cells.Count + 0.5);
    };
    return TransformPoint(localToWorld,
                          {middle(cells.PositionSumX), middle(cells.PositionSumY), middle(cells.PositionSumZ)});
}

/// Over the edge on which it stood, to the side to which gravity pulls it.
Vec3 TippingSpin(const Profile& profile, const VoxelDestructionEffectContext& context, Vec3 centroid)
{
    const float speed = PhysicalFragmentMotionResolver::ResolveRange(profile.CollapseAngularSpeedRange);
    if (speed <= 0 || !context.DetachPivotWorld) return {};
    // Lever arm times gravity gives only the axis, since the length is replaced by speed. A
    // centroid straight above the pivot gives no torque and so no spin.
    const Vec3 torque = Cross(centroid - *context.DetachPivotWorld, Physics::Current().Gravity());
    return IsFinite(torque) ? NormalizeOrZero(torque) * speed : Vec3();
}

} // namespace

void PhysicalFragmentMotionProfileDefinition::Mark(Marks<PhysicalFragmentMotionProfileDefinition>& marks)
{
    // MassOf and Resolve bound these values again where they use them, and don't rely on the
    // marks.
    marks[&Profile::Density].AtLeast(0);
    marks[&Profile::MassPerVoxel].AtLeast(0);
    marks[&Profile::FixedMass].AtLeast(0);
    marks[&Profile::MaxMass].AtLeast(0);
    marks[&Profile::StrengthMultiplier].AtLeast(0);
    marks[&Profile::MassInfluence].Range(0, 1);
    marks[&Profile::SourceMotionMultiplier].AtLeast(0);
}

std::string PhysicalFragmentMotionProfileDefinition::FindFault(const Asset& effect, const Profile* profile)
{
    if (!profile) return effect.Name() + " requires a PhysicalFragmentMotionProfileDefinition.";
    if (!profile->DefaultScatterProfile) return profile->Name() + " requires a default VoxelScatterProfileDefinition.";
    return {};
}

float PhysicalFragmentMotionResolver::ResolveRange(Vec2 range)
{
    // A range of 4 and -1 becomes 0 to 4, and one of -2 and -1 becomes 0 at both ends.
    const float low = std::max(std::min(range.x, range.y), 0.f), high = std::max(std::max(range.x, range.y), 0.f);
    return low == high ? low : Random::Current().Range(low, high);
}

FragmentLaunchData PhysicalFragmentMotionResolver::Resolve(const Profile& profile,
                                                           const VoxelDestructionEffectContext& context,
                                                           const RemovedVoxelSummary& cells)
{
    const Vec3 centroid = CentroidOf(cells, context.LocalToWorldMatrix);
    FragmentLaunchData launch{.Mass = MassOf(profile, cells.Count, context.LocalToWorldMatrix)};
    if (const float kept = profile.SourceMotionMultiplier; kept > 0 && context.SourceRigidbody)
    {
        launch.LinearVelocity = context.SourceRigidbody->VelocityAt(centroid) * kept;
        launch.AngularVelocity = context.SourceRigidbody->AngularVelocity() * kept;
    }
    if (context.Reason == VoxelRemovalReason::DetachedIsland)
    {
        launch.AngularVelocity += TippingSpin(profile, context, centroid);
        return launch;
    }

    const bool isImpulse = profile.ForceMode == PhysicalFragmentForceMode::Impulse;
    const auto& scatter =
        context.ScatterProfileOverride ? context.ScatterProfileOverride : profile.DefaultScatterProfile;
    const Vec3 direction = VoxelScatter(*scatter, context.Impact, context.DamageShape).DirectionAt(centroid);
    float force = ResolveRange(profile.MagnitudeMultiplierRange) * context.Impact.Strength *
                  std::max(profile.StrengthMultiplier, 0.f);
    // An impulse changes speed by impulse / mass. With an influence of 0.5, a piece of mass 4 gets
    // twice the impulse of a piece of mass 1 and so half its speed.
    if (isImpulse) force *= std::pow(launch.Mass, Clamp01(profile.MassInfluence));
    if (const float spin = ResolveRange(profile.AngularSpeedRange); spin > 0)
        launch.AngularVelocity += Random::Current().OnUnitSphere() * spin;
    launch.Force = direction * force;
    launch.ForceMode = isImpulse ? ForceMode::Impulse : ForceMode::VelocityChange;
    return launch;
}

} // namespace Cindrel
