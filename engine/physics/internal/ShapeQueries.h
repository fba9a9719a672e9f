#pragma once

#include "engine/physics/internal/BulletTypes.h"
#include "engine/physics/internal/TriangleSweep.h"

#include <optional>

namespace Engine
{

// Questions to one shape at a given pose. Shapes are balls, boxes and hulls with faces, and meshes. Directions and
// points are in the world; a mesh answers by its outside only.

/// A shape and where it is.
struct Placed
{
    const btCollisionShape* Shape;
    btTransform Pose;
};

/// Rays don't see the ball, box or hull in which they start.
std::optional<Touch> CastRay(const Placed& target, Vec3 from, Vec3 way, float reach);
std::optional<Touch> SweepBall(const Placed& target, Vec3 center, float radius, Vec3 way, float reach);

/// Two meshes never meet.
std::optional<Touch> SweepShape(const Placed& target, const Placed& moving, Vec3 way, float reach);

/// The point itself when it lies inside; for meshes the nearest one on the surface.
Vec3 ClosestPoint(const Placed& shape, Vec3 point);

bool MeetsBall(const Placed& shape, Vec3 center, float radius);
bool Meet(const Placed& a, const Placed& b);

/// The shortest way that takes `a` out of `b`; nothing when they are apart, or when one of them is a mesh.
struct WayOut
{
    Vec3 Direction;
    float Depth = 0;
};

std::optional<WayOut> FindWayOut(const Placed& a, const Placed& b);

} // namespace Engine
