#pragma once

#include "engine/physics/internal/MeshTree.h"

#include <optional>

namespace Engine
{

/// Where something first meets a surface: the part of its way, the point of touch, and the direction back out.
struct Touch
{
    float Share = 0;
    Vec3 Point, Normal;
};

/// Less than this much into a surface for each unit of the way counts as sliding along it.
inline constexpr float SlidingSlope = 0.001f;

Vec3 ClosestPoint(const Triangle& triangle, Vec3 point);

/// A ray sees the outside of a triangle only.
std::optional<Touch> CastRay(const Triangle& triangle, Vec3 from, Vec3 way, float reach);

/// A moving ball against face, edges and corners, in closed form. A ball that starts in touch reports 0 when it moves
/// into the surface, and nothing when it moves along it or away.
std::optional<Touch> SweepBall(const Triangle& triangle, Vec3 center, float radius, Vec3 way, float reach);

} // namespace Engine
