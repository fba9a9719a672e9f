/*
 * Answers geometric questions about placed shapes: where a ray, ball or convex shape moving along
 * a way first touches another, which point is closest, whether two overlap and how to part them.
 * Balls, meshes and shapes with flat faces are told apart by type and take different routes,
 * mostly in the target's own space, with results turned back into the world. A Share is a part of
 * `way`, not a distance, and nothing beyond `reach` counts. Searches over many triangles lower
 * `reach` with each touch, so the nearest one remains. Sweeps that begin in touch report it only
 * if they press further in.
 */
#include "engine/physics/internal/ShapeQueries.h"

#include "engine/physics/internal/HullFeatures.h"
#include "engine/physics/internal/MeshShape.h"

#include <BulletCollision/CollisionShapes/btTriangleShape.h>
#include <BulletCollision/NarrowPhaseCollision/btContinuousConvexCollision.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkEpa2.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkEpaPenetrationDepthSolver.h>
#include <BulletCollision/NarrowPhaseCollision/btVoronoiSimplexSolver.h>
#include <limits>

namespace Engine
{

namespace
{

constexpr float TouchSlack = 1e-4f; // closer than this is touch

const btSphereShape* AsBall(const btCollisionShape* shape)
{
    return shape->getShapeType() == SPHERE_SHAPE_PROXYTYPE ? static_cast<const btSphereShape*>(shape) : nullptr;
}

// The cast relies on every shape of this type being a MeshShape; a plain Bullet mesh with the same
// type would be misread.
const MeshShape* AsMesh(const btCollisionShape* shape)
{
    return shape->getShapeType() == FAST_CONCAVE_MESH_PROXYTYPE ? static_cast<const MeshShape*>(shape) : nullptr;
}

// Balls and meshes must be ruled out before. The shape also needs its polyhedral features set up
// beforehand, or there is no polyhedron to refer to.
const btConvexPolyhedron& Faces(const btCollisionShape* shape)
{
    return *static_cast<const btPolyhedralConvexShape*>(shape)->getConvexPolyhedron();
}

Vec3 NormalOf(const btFace& face)
{
    return {face.m_plane[0], face.m_plane[1], face.m_plane[2]};
}

// Positive in front of the face, negative behind it. With normal (0, 1, 0) and constant -2, a
// point at y = 5 is 3 above.
float HeightOver(const btFace& face, Vec3 point)
{
    return Dot(NormalOf(face), point) + face.m_plane[3];
}

/// visit(triangle) for the fan of each face that `wanted` lets through.
template <class Wanted, class Visit>
void ForFaceTriangles(const btConvexPolyhedron& hull, Wanted wanted, Visit visit)
{
    for (int i = 0; i < hull.m_faces.size(); i++)
    {
        const btFace& face = hull.m_faces[i];
        if (!wanted(face)) continue;
        const Vec3 normal = NormalOf(face), first = FromBullet(hull.m_vertices[face.m_indices[0]]);
        // A face of n corners gives n - 2 triangles that share its first corner: with 5 corners, k
        // runs from 1 to 3.
        for (int k = 1; k + 1 < face.m_indices.size(); k++)
        {
            Triangle triangle{first, FromBullet(hull.m_vertices[face.m_indices[k]]),
                              FromBullet(hull.m_vertices[face.m_indices[k + 1]])};
            // The tests on triangles look at them from one side, so each must wind the way its
            // face points.
            if (Dot(triangle.Outwards(), normal) < 0) std::swap(triangle.B, triangle.C);
            visit(triangle);
        }
    }
}

/// The face from which the point is least deep inside; null when it is outside.
const btFace* NearestFaceFromInside(const btConvexPolyhedron& hull, Vec3 point, float& height)
{
    const btFace* nearest = nullptr;
    height = -std::numeric_limits<float>::max();
    for (int i = 0; i < hull.m_faces.size(); i++)
    {
        const float over = HeightOver(hull.m_faces[i], point);
        // A hull is the space behind all of its faces, so being in front of a single one settles
        // it.
        if (over > 0) return nullptr;
        // Heights are zero or negative here, so the greatest is the nearest face: -0.1 wins over
        // -3.
        if (over > height) height = over, nearest = &hull.m_faces[i];
    }
    return nearest;
}

// Share stays as it is, because a pose doesn't stretch lengths. The normal is turned but not
// shifted.
Touch ToWorld(const btTransform& pose, const Touch& touch)
{
    return {touch.Share, FromBullet(pose * ToBullet(touch.Point)),
            FromBullet(pose.getBasis() * ToBullet(touch.Normal))};
}

// Clips the ray by each face: those it runs against push the start up, those it leaves by pull the
// end down. From x = -3 along (4, 0, 0), a box from -1 to 1 is entered at 0.5 and left at 1, so
// the touch is at x = -1.
std::optional<Touch> RayMeetsHull(const btConvexPolyhedron& hull, Vec3 from, Vec3 way, float reach)
{
    float start = -1, end = reach;
    const btFace* entered = nullptr;
    for (int i = 0; i < hull.m_faces.size(); i++)
    {
        const float height = HeightOver(hull.m_faces[i], from), approach = Dot(NormalOf(hull.m_faces[i]), way);
        if (std::abs(approach) < 1e-12f)
        {
            // Parallel to the face: from in front of it the ray can never get in, from behind it
            // this face sets no limit.
            if (height > 0) return {};
            continue;
        }
        const float share = -height / approach;
        if (approach < 0)
        {
            if (share > start) start = share, entered = &hull.m_faces[i];
        }
        else
            end = std::min(end, share);
    }
    // A negative start means that the ray began inside or that the hull lies behind it. A start
    // past the end means that it misses, or comes too late for `reach`.
    if (!entered || start < 0 || start > end) return {};
    return Touch{start, from + way * start, NormalOf(*entered)};
}

std::optional<Touch> BallMeetsBall(Vec3 target, float targetRadius, Vec3 center, float radius, Vec3 way, float reach)
{
    const Vec3 out = center - target;
    const float sum = targetRadius + radius, distance = Length(out);
    // With both centres in one place there is no direction between them, so the normal is taken
    // against the movement.
    const Vec3 back = distance > 1e-6f ? out / distance : -NormalizeOrZero(way);
    if (distance <= sum)
    {
        // Already in touch: moving apart, or so flat that it counts as sliding, is no hit.
        // Otherwise a ball resting on another could never get away.
        if (Dot(way, back) > -SlidingSlope * Length(way)) return {};
        return Touch{0, target + back * targetRadius, back};
    }
    // Solves |out + share * way| = sum for the earlier share. With out (5, 0, 0), way (-10, 0, 0)
    // and sum 1: a = 100, b = -50, c = 24, root = 100, share = 0.4. Doubles keep the digits that
    // the difference of two large squares would lose.
    const double a = Dot(way, way), b = Dot(out, way), c = double(distance) * distance - double(sum) * sum;
    const double root = b * b - a * c;
    // Without movement there is nothing to solve, and a negative root means that the ball passes
    // by.
    if (a <= 0 || root < 0) return {};
    const double share = (-b - std::sqrt(root)) / a;
    if (share < 0 || share > reach) return {};
    const Vec3 normal = NormalizeOrZero(out + way * static_cast<float>(share));
    return Touch{static_cast<float>(share), target + normal * targetRadius, normal};
}

std::optional<Touch> BallMeetsHull(const btConvexPolyhedron& hull, Vec3 center, float radius, Vec3 way, float reach)
{
    float depth = 0;
    // With its centre inside, the ball is judged by the nearest face alone. The depth is negative,
    // so subtracting it moves the point outwards onto that face.
    if (const btFace* face = NearestFaceFromInside(hull, center, depth))
    {
        const Vec3 normal = NormalOf(*face);
        if (Dot(way, normal) > -SlidingSlope * Length(way)) return {};
        return Touch{0, center - normal * depth, normal};
    }
    std::optional<Touch> first;
    // Only faces that look against the movement and have the centre in front of them can be hit
    // first. The rest aren't cut into triangles at all.
    ForFaceTriangles(
        hull, [&](const btFace& face) { return Dot(NormalOf(face), way) < 0 && HeightOver(face, center) >= 0; },
        [&](const Triangle& triangle) {
            if (const auto touch = SweepBall(triangle, center, radius, way, reach)) first = touch, reach = touch->Share;
        });
    return first;
}

/// Two convex shapes, one of them moving. A start in touch is judged by the direction back out.
std::optional<Touch> ConvexMeetsConvex(const btConvexShape& target, const btTransform& targetPose,
                                       const btConvexShape& moving, const btTransform& from, Vec3 way, float reach)
{
    btGjkEpaSolver2::sResults results;
    // The small offset keeps the starting direction from being zero when both origins coincide.
    const btVector3 guess = from.getOrigin() - targetPose.getOrigin() + btVector3(1e-3f, 1e-3f, 1e-3f);
    const bool apart = btGjkEpaSolver2::Distance(&moving, from, &target, targetPose, guess, results);
    const float sliding = SlidingSlope * Length(way);
    if (!apart || results.distance <= TouchSlack)
    {
        // The way back leads from the target to the moving shape. While they are apart it is
        // witness 0 minus witness 1; once they overlap, the witnesses have passed each other and
        // the difference turns round.
        Vec3 back;
        if (apart)
            back = NormalizeOrZero(FromBullet(results.witnesses[0] - results.witnesses[1]));
        else if (btGjkEpaSolver2::Penetration(&moving, from, &target, targetPose, guess, results, false))
            back = NormalizeOrZero(FromBullet(results.witnesses[1] - results.witnesses[0]));
        // The witnesses may coincide or the solver may fail; the line between the origins then has
        // to do.
        if (back == Vec3(0)) back = NormalizeOrZero(FromBullet(guess));
        if (Dot(way, back) > -sliding) return {};
        return Touch{0, FromBullet(results.witnesses[1]), back};
    }

    btVoronoiSimplexSolver simplex;
    btGjkEpaPenetrationDepthSolver depth;
    btContinuousConvexCollision cast(&moving, &target, &simplex, &depth);
    btConvexCast::CastResult result;
    result.m_fraction = reach;
    btTransform to = from;
    // Only the origin differs between start and end, and the target gets the same pose twice, so
    // the cast is a pure shift of one shape.
    to.setOrigin(from.getOrigin() + ToBullet(way));
    if (!cast.calcTimeOfImpact(from, to, targetPose, targetPose, result)) return {};
    // The cast covers the whole way, so a touch beyond `reach` has to be dropped here, as does one
    // without a usable direction.
    if (result.m_fraction > reach || result.m_normal.length2() < 1e-8f) return {};
    Vec3 normal = NormalizeOrZero(FromBullet(result.m_normal));
    if (Dot(normal, way) > 0) normal = -normal;
    return Touch{static_cast<float>(result.m_fraction), FromBullet(result.m_hitPoint), normal};
}

// Works in the mesh's space: `from` and `way` must already be given there, and the touch comes
// back there too.
std::optional<Touch> ShapeMeetsMesh(const MeshShape& mesh, const btConvexShape& moving, const btTransform& from,
                                    Vec3 way, float reach)
{
    btVector3 low, high;
    moving.getAabb(from, low, high);
    const Vec3 half = FromBullet(high - low) * 0.5f, center = FromBullet(high + low) * 0.5f;
    // Radius of a ball around the shape's box, used for a cheap test ahead of the costly one for
    // convex shapes.
    const float around = Length(half);
    std::optional<Touch> first;
    const btTransform still = btTransform::getIdentity();
    mesh.Along(center, way, half, reach, [&](int, const Triangle& triangle) {
        const Vec3 cross = triangle.Outwards();
        // Triangles are solid from their front only; one that the shape would reach from behind is
        // passed through.
        if (Dot(cross, way) >= 0) return;
        // A triangle is skipped if the surrounding ball neither sweeps into it nor reaches it at
        // the start. The second test keeps triangles that are near from the beginning, for which
        // the sweep may report nothing.
        if (!SweepBall(triangle, center, around, way, reach) &&
            Distance(ClosestPoint(triangle, center), center) > around)
            return;
        btTriangleShape side(ToBullet(triangle.A), ToBullet(triangle.B), ToBullet(triangle.C));
        // Bullet's default margin would thicken the triangle and make the shape stop short of it.
        side.setMargin(0);
        const auto touch = ConvexMeetsConvex(side, still, moving, from, way, reach);
        if (!touch) return;
        first = touch;
        // In a start that overlaps, the direction found for a thin triangle may point sideways or
        // through it, so the triangle's own side decides.
        if (touch->Share == 0) first->Normal = NormalizeOrZero(cross);
        reach = touch->Share;
    });
    return first;
}

} // namespace

std::optional<Touch> CastRay(const Placed& target, Vec3 from, Vec3 way, float reach)
{
    const Vec3 localFrom = FromBullet(target.Pose.invXform(ToBullet(from)));
    // A vector times the basis is turned by its transpose, which undoes the rotation. The position
    // is ignored, as it should be for a direction.
    const Vec3 localWay = FromBullet(ToBullet(way) * target.Pose.getBasis());
    std::optional<Touch> first;
    if (const btSphereShape* ball = AsBall(target.Shape))
    {
        // From inside the ball there is no hit, just as with hulls. BallMeetsBall, which treats
        // the ray as a ball of radius 0, would otherwise report a touch at 0.
        if (Length(localFrom) > ball->getRadius())
            first = BallMeetsBall({}, ball->getRadius(), localFrom, 0, localWay, reach);
    }
    else if (const MeshShape* mesh = AsMesh(target.Shape))
        mesh->Along(localFrom, localWay, {}, reach, [&](int, const Triangle& triangle) {
            if (const auto touch = CastRay(triangle, localFrom, localWay, reach)) first = touch, reach = touch->Share;
        });
    else
        first = RayMeetsHull(Faces(target.Shape), localFrom, localWay, reach);
    if (first) first = ToWorld(target.Pose, *first);
    return first;
}

// Share means the same in both spaces, since the way is only turned. A mesh is searched with a box
// of half size `radius` around the path.
std::optional<Touch> SweepBall(const Placed& target, Vec3 center, float radius, Vec3 way, float reach)
{
    const Vec3 localCenter = FromBullet(target.Pose.invXform(ToBullet(center)));
    const Vec3 localWay = FromBullet(ToBullet(way) * target.Pose.getBasis());
    std::optional<Touch> first;
    if (const btSphereShape* ball = AsBall(target.Shape))
        first = BallMeetsBall({}, ball->getRadius(), localCenter, radius, localWay, reach);
    else if (const MeshShape* mesh = AsMesh(target.Shape))
        mesh->Along(localCenter, localWay, Vec3(radius), reach, [&](int, const Triangle& triangle) {
            if (const auto touch = SweepBall(triangle, localCenter, radius, localWay, reach))
                first = touch, reach = touch->Share;
        });
    else
        first = BallMeetsHull(Faces(target.Shape), localCenter, radius, localWay, reach);
    if (first) first = ToWorld(target.Pose, *first);
    return first;
}

// Reduces every pairing to one that a function above can handle. A moving ball goes first; then a
// moving mesh or a target ball swaps the roles, at most once, because the new mover is neither a
// mesh nor paired with another mesh.
std::optional<Touch> SweepShape(const Placed& target, const Placed& moving, Vec3 way, float reach)
{
    if (const btSphereShape* ball = AsBall(moving.Shape))
        return SweepBall(target, FromBullet(moving.Pose.getOrigin()), ball->getRadius(), way, reach);
    if (AsMesh(moving.Shape) && AsMesh(target.Shape)) return {};
    if (AsMesh(moving.Shape) || AsBall(target.Shape))
    {
        // The other way round: the target comes to the shape.
        auto touch = SweepShape(moving, target, -way, reach);
        // The swapped sweep kept the moving shape at its start, so the point has to be carried
        // along: found at x = 1 with share 0.4 of a way of 10, it really lies at x = 5. The normal
        // turns round with the roles.
        if (touch) touch->Point += way * touch->Share, touch->Normal = -touch->Normal;
        return touch;
    }
    const auto& shape = static_cast<const btConvexShape&>(*moving.Shape);
    if (const MeshShape* mesh = AsMesh(target.Shape))
    {
        const Vec3 localWay = FromBullet(ToBullet(way) * target.Pose.getBasis());
        auto touch = ShapeMeetsMesh(*mesh, shape, target.Pose.inverseTimes(moving.Pose), localWay, reach);
        if (touch) touch = ToWorld(target.Pose, *touch);
        return touch;
    }
    return ConvexMeetsConvex(static_cast<const btConvexShape&>(*target.Shape), target.Pose, shape, moving.Pose, way,
                             reach);
}

// A point inside a ball, box or hull is returned as it is. A mesh has no inside, so there the
// nearest point on a triangle is the answer.
Vec3 ClosestPoint(const Placed& shape, Vec3 point)
{
    const Vec3 local = FromBullet(shape.Pose.invXform(ToBullet(point)));
    Vec3 nearest = local;
    float distance2 = std::numeric_limits<float>::max();
    const auto take = [&](const Triangle& triangle) {
        const Vec3 candidate = ClosestPoint(triangle, local);
        const float away = Dot(candidate - local, candidate - local);
        if (away < distance2) distance2 = away, nearest = candidate;
    };
    if (const btSphereShape* ball = AsBall(shape.Shape))
    {
        // Pulls the point straight in to the surface: at a distance of 4 from a ball of radius 1
        // it is scaled by 0.25.
        if (const float away = Length(local); away > ball->getRadius()) nearest = local * (ball->getRadius() / away);
    }
    else if (const MeshShape* mesh = AsMesh(shape.Shape))
        mesh->Nearest(local, distance2, take);
    else if (shape.Shape->getShapeType() == BOX_SHAPE_PROXYTYPE)
    {
        const Vec3 half = FromBullet(static_cast<const btBoxShape*>(shape.Shape)->getHalfExtentsWithMargin());
        // Clamping each axis by itself is exact for a box: with half size (1, 1, 1), the point (3,
        // 0.5, -2) goes to (1, 0.5, -1).
        nearest = Min(Max(local, -half), half);
    }
    else
        ForFaceTriangles(Faces(shape.Shape), [&](const btFace& face) { return HeightOver(face, local) > 0; }, take);
    return FromBullet(shape.Pose * ToBullet(nearest));
}

// Bare contact counts as meeting. A centre inside a solid shape is its own closest point, so the
// distance is 0 and any radius will do.
bool MeetsBall(const Placed& shape, Vec3 center, float radius)
{
    if (const MeshShape* mesh = AsMesh(shape.Shape))
    {
        const Vec3 local = FromBullet(shape.Pose.invXform(ToBullet(center)));
        bool meets = false;
        // The box around the ball finds candidates, and its corners reach further than the ball,
        // hence the exact distance. The search is asked to go on only until one triangle is near
        // enough.
        mesh->InBox(Box{local - Vec3(radius), local + Vec3(radius)}, [&](int, const Triangle& triangle) {
            const Vec3 away = ClosestPoint(triangle, local) - local;
            meets = Dot(away, away) <= radius * radius;
            return !meets;
        });
        return meets;
    }
    const Vec3 away = ClosestPoint(shape, center) - center;
    return Dot(away, away) <= radius * radius;
}

bool Meet(const Placed& a, const Placed& b)
{
    if (const btSphereShape* ball = AsBall(a.Shape))
        return MeetsBall(b, FromBullet(a.Pose.getOrigin()), ball->getRadius());
    if (const btSphereShape* ball = AsBall(b.Shape))
        return MeetsBall(a, FromBullet(b.Pose.getOrigin()), ball->getRadius());
    // Two meshes are never compared. With one mesh, the roles are swapped so that it is always `b`
    // below.
    if (AsMesh(a.Shape) && AsMesh(b.Shape)) return false;
    if (AsMesh(a.Shape)) return Meet(b, a);

    const auto& shape = static_cast<const btConvexShape&>(*a.Shape);
    btGjkEpaSolver2::sResults results;
    // Any direction that isn't zero will do as a start, as only yes or no is wanted here and the
    // witnesses go unused.
    const btVector3 guess(1, 0, 0);
    if (const MeshShape* mesh = AsMesh(b.Shape))
    {
        const btTransform pose = b.Pose.inverseTimes(a.Pose), still = btTransform::getIdentity();
        btVector3 low, high;
        shape.getAabb(pose, low, high);
        bool meets = false;
        mesh->InBox(Box{FromBullet(low), FromBullet(high)}, [&](int, const Triangle& triangle) {
            btTriangleShape side(ToBullet(triangle.A), ToBullet(triangle.B), ToBullet(triangle.C));
            side.setMargin(0);
            // Distance fails exactly when it finds no gap, so its failure is the overlap that is
            // looked for.
            meets = !btGjkEpaSolver2::Distance(&shape, pose, &side, still, guess, results);
            return !meets;
        });
        return meets;
    }
    return !btGjkEpaSolver2::Distance(&shape, a.Pose, static_cast<const btConvexShape*>(b.Shape), b.Pose, guess,
                                      results);
}

// The direction is the one in which `a` has to move by the depth; `b` stays. Nothing comes back
// for meshes or for shapes that don't overlap.
std::optional<WayOut> FindWayOut(const Placed& a, const Placed& b)
{
    if (AsMesh(a.Shape) || AsMesh(b.Shape)) return {};
    const btSphereShape *ballA = AsBall(a.Shape), *ballB = AsBall(b.Shape);
    if (!ballA && ballB)
    {
        auto way = FindWayOut(b, a);
        if (way) way->Direction = -way->Direction;
        return way;
    }
    if (ballA)
    {
        const Vec3 center = FromBullet(a.Pose.getOrigin());
        const float radius = ballA->getRadius();
        if (ballB)
        {
            const Vec3 out = center - FromBullet(b.Pose.getOrigin());
            const float distance = Length(out), depth = radius + ballB->getRadius() - distance;
            if (depth <= 0) return {};
            // Radii of 1 and 2 with centres 2.5 apart give a depth of 0.5. If the centres
            // coincide, every direction is equally good, and up is chosen.
            return WayOut{distance > 1e-6f ? out / distance : Vec3(0, 1, 0), depth};
        }
        float height = 0;
        const Vec3 local = FromBullet(b.Pose.invXform(ToBullet(center)));
        // The centre is inside, so the ball must first come up to the face and then clear it by
        // its radius: with radius 0.5 and height -0.2 the depth is 0.7.
        if (const btFace* face = NearestFaceFromInside(Faces(b.Shape), local, height))
            return WayOut{FromBullet(b.Pose.getBasis() * ToBullet(NormalOf(*face))), radius - height};
        const Vec3 out = center - ClosestPoint(b, center);
        const float distance = Length(out);
        // Too far away to overlap, or so close to the surface that the difference gives no
        // reliable direction.
        if (distance >= radius || distance < 1e-6f) return {};
        return WayOut{out / distance, radius - distance};
    }
    btGjkEpaSolver2::sResults results;
    const btVector3 guess = a.Pose.getOrigin() - b.Pose.getOrigin() + btVector3(1e-3f, 1e-3f, 1e-3f);
    if (!btGjkEpaSolver2::Penetration(static_cast<const btConvexShape*>(a.Shape), a.Pose,
                                      static_cast<const btConvexShape*>(b.Shape), b.Pose, guess, results, false))
        return {};
    // Going from witness 0, on `a`, to witness 1, on `b`, carries `a` out by just the depth of the
    // overlap.
    const Vec3 out = FromBullet(results.witnesses[1] - results.witnesses[0]);
    const float depth = Length(out);
    if (depth < 1e-6f) return {};
    return WayOut{out / depth, depth};
}

} // namespace Engine
