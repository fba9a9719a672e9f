/*
 * Chooses the direction in which a piece of debris flies from a hit. The constructor turns profile
 * and impact into an origin, an axis and the cosines of the angles; DirectionAt then points away
 * from the origin, strays at random and, in cone mode, stays within the cone. Directions are of
 * unit length throughout, so a dot product is a cosine.
 */
#include "voxels/effects/VoxelScatter.h"

#include "engine/core/Random.h"
#include "engine/data/Marks.h"
#include "voxels/effects/VoxelScatterProfileDefinition.h"

#include <cmath>

namespace Cindrel
{

using namespace Engine;

namespace
{

Vec3 NormalizeOr(Vec3 fallback, Vec3 vector)
{
    const Vec3 unit = NormalizeOrZero(vector);
    return unit == Vec3(0) ? fallback : unit;
}

Vec3 AxisOf(VoxelScatterConeAxis axis, const DamageImpact& impact)
{
    // The fallbacks form a chain: a missing shot direction gives the normal, and a missing normal
    // gives up.
    const Vec3 outwards = NormalizeOr(Axis::Up, impact.WorldNormal);
    return axis == VoxelScatterConeAxis::WorldDirection ? NormalizeOr(outwards, impact.WorldDirection) : outwards;
}

float ToAngle(float degrees)
{
    return ToRadians(std::clamp(degrees, 0.f, 90.f));
}

} // namespace

void VoxelScatterProfileDefinition::Mark(Marks<VoxelScatterProfileDefinition>& marks)
{
    marks[&VoxelScatterProfileDefinition::ConeHalfAngle].Range(0, 90);
    marks[&VoxelScatterProfileDefinition::DirectionJitter].Range(0, 90);
}

VoxelScatter::VoxelScatter(const VoxelScatterProfileDefinition& profile, const DamageImpact& impact,
                           const DamageShape& shape)
    : isCone(profile.Mode == VoxelScatterMode::Cone), axis(AxisOf(profile.ConeAxis, impact)), origin(impact.WorldPoint),
      jitterCosine(std::cos(ToAngle(profile.DirectionJitter)))
{
    if (!isCone) return;
    const float angle = ToAngle(profile.ConeHalfAngle);
    coneCosine = std::max(std::cos(angle), 0.f);
    // With a radius of 1 and a half angle of 30 degrees the sine is 0.5, so the origin moves back
    // by 2.
    coneSine = std::sin(angle);
    // The cone begins so far behind the hit that it just holds the ball that goes.
    if (coneSine > 0) origin -= axis * (std::max(shape.Radius, 0.f) / coneSine);
}

Vec3 VoxelScatter::DirectionAt(Vec3 worldPosition) const
{
    const Vec3 away = NormalizeOr(axis, worldPosition - origin);
    if (!isCone) return Jitter(away);
    // Clamped again after the jitter, which can lead out of the cone: 35 degrees plus 5 would be
    // 40.
    return ClampToCone(Jitter(ClampToCone(away)));
}

/// Evenly spread over the cap around the direction.
Vec3 VoxelScatter::Jitter(Vec3 direction) const
{
    if (jitterCosine >= 1) return direction;
    // Even steps in the cosine cover equal areas of the cap. For 60 degrees, a draw of 0.5 gives
    // 0.75, about 41 degrees; even steps in the angle would crowd the middle.
    const float cosine = 1 + (jitterCosine - 1) * Random::Current().Value();
    const float turn = 2 * std::numbers::pi_v<float> * Random::Current().Value();
    const float sine = std::sqrt(std::max(0.f, 1 - cosine * cosine));
    // The reference must not run along the direction, or the cross product vanishes and leaves no
    // tangent.
    const Vec3 reference = std::abs(direction.y) < 0.999f ? Axis::Up : Axis::Right;
    const Vec3 tangent = NormalizeOrZero(Cross(reference, direction));
    const Vec3 side = tangent * std::cos(turn) + Cross(direction, tangent) * std::sin(turn);
    return NormalizeOr(direction, direction * cosine + side * sine);
}

/// The nearest direction in the cone.
Vec3 VoxelScatter::ClampToCone(Vec3 direction) const
{
    if (coneSine <= 0) return axis;
    const float along = Dot(axis, direction);
    if (along >= coneCosine) return direction;
    const Vec3 aside = NormalizeOrZero(direction - axis * along);
    // Straight against the axis no side is nearer than another, so the axis itself is taken.
    return aside == Vec3(0) ? axis : axis * coneCosine + aside * coneSine;
}

} // namespace Cindrel
