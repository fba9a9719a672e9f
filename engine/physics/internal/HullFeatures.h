#pragma once

#include "engine/core/Math.h"

#include <BulletCollision/CollisionShapes/btConvexPolyhedron.h>
#include <btBulletCollisionCommon.h>
#include <memory>
#include <span>

namespace Engine
{

/// Corners, edges and faces of a convex hull. Finding them is dear, scaling them isn't: a hull is worked out once, on a
/// worker, and each collider gets a shape of its own size from it.
struct HullFeatures
{
    /// Null when the points span no volume.
    static std::unique_ptr<HullFeatures> Around(std::span<const Vec3> points);

    /// Around its balance point. Flat hulls and margins don't go together: the shape has none.
    std::unique_ptr<btConvexHullShape> MakeShape(Vec3 scale) const;

    /// Gives a copy of the polyhedron, whatever its size was, another one. No memory is asked for.
    void Scale(btConvexPolyhedron& copy, Vec3 scale) const;

    btConvexPolyhedron Polyhedron;
    Vec3 Center; // where the polyhedron's origin, on which it balances, lies among the given points
};

/// A box with faces and without margin.
class BoxShape final : public btBoxShape
{
public:
    explicit BoxShape(Vec3 halfSize);

    /// Only for a box that isn't in the world.
    void Resize(Vec3 halfSize);

private:
    static const HullFeatures& Unit();
};

} // namespace Engine
