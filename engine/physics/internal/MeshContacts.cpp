/*
 * Finds where one ball or convex hull touches a triangle mesh and hands the result to Bullet as
 * manifolds, one for each direction of contact. processCollision works in the mesh's space: balls
 * go through FindBallContacts and DropFalseDepths, hulls through the shared HullOnMesh, and both
 * routes end in scratch.Touches. Publish groups these by normal, cuts each group to four points at
 * most and carries the old impulses over. The scratch lists are shared by the pairs of a world, so
 * they mean something only within one call; what a pair keeps between steps is `kept` and
 * `lastPose`.
 */
#include "engine/physics/internal/MeshContacts.h"

#include "engine/core/Clock.h"
#include "engine/physics/Physics.h"
#include "engine/physics/internal/TriangleSweep.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace Engine
{

namespace
{

// A ball that hovers up to this far above a face gets a contact too, with a positive gap.
constexpr float TouchGap = Physics::ContactOffset;
constexpr float TrustedDepth = 0.004f; // a plane that is in deeper has to prove itself
constexpr float SamePlane = 0.001f;

/// Whether the point's foot lies inside the triangle's sides, give or take `slack`.
bool IsOverTriangle(const Triangle& triangle, Vec3 normal, Vec3 point, float slack)
{
    const Vec3 corners[3] = {triangle.A, triangle.B, triangle.C};
    for (int i = 0; i < 3; i++)
    {
        // Points into the triangle as long as its corners run counterclockwise around `normal`. It
        // is perpendicular to `normal`, so the point's height doesn't matter. An edge without
        // length gives zero and turns no point away.
        const Vec3 inwards = NormalizeOrZero(Cross(normal, corners[(i + 1) % 3] - corners[i]));
        if (Dot(point - corners[i], inwards) < -slack) return false;
    }
    return true;
}

/// How the piece has moved against the mesh since the last step, in the mesh's space.
HullOnMesh::Movement MovementOf(const btCollisionObjectWrapper& piece, const btCollisionObjectWrapper& mesh)
{
    const auto step = static_cast<float>(Clock::Current().FixedDelta());
    const btVector3 center = piece.getWorldTransform().getOrigin();
    btVector3 way(0, 0, 0), turn(0, 0, 0);
    if (const btRigidBody* body = btRigidBody::upcast(piece.getCollisionObject()))
    {
        // Taken at the piece's own center, which in a compound is not the body's: a turning body
        // moves its outer children faster. Objects that aren't rigid bodies add nothing.
        way += body->getVelocityInLocalPoint(center - body->getWorldTransform().getOrigin());
        turn += body->getAngularVelocity();
    }
    if (const btRigidBody* body = btRigidBody::upcast(mesh.getCollisionObject()))
    {
        way -= body->getVelocityInLocalPoint(center - body->getWorldTransform().getOrigin());
        turn -= body->getAngularVelocity();
    }
    // The vector stands left of the matrix, which multiplies by the transpose and so turns world
    // directions into the mesh's.
    const btMatrix3x3& axes = mesh.getWorldTransform().getBasis();
    return {FromBullet(way * axes) * step, FromBullet(turn * axes) * step};
}

/// The deepest, the one farthest from it, and the outermost on either side of the line between them.
template <class Points>
int ChooseFour(const Points& points, Vec3 normal, int (&chosen)[4])
{
    const int count = static_cast<int>(points.size());
    if (count <= 4)
    {
        for (int i = 0; i < count; i++)
            chosen[i] = i;
        return count;
    }
    int deepest = 0, farthest = -1, left = -1, right = -1;
    for (int i = 1; i < count; i++)
        if (points[i].Gap < points[deepest].Gap) deepest = i;
    // Points that all lie in one place leave `farthest` at -1, and the deepest alone is returned.
    float most = 0;
    for (int i = 0; i < count; i++)
    {
        const Vec3 way = points[i].OnPiece - points[deepest].OnPiece;
        if (const float distance = Dot(way, way); distance > most) most = distance, farthest = i;
    }
    int size = 0;
    chosen[size++] = deepest;
    if (farthest < 0) return size;
    chosen[size++] = farthest;
    // Lies in the plane, across the line from deepest to farthest. With the corners and the middle
    // of a unit square and the deepest at (0,0), the farthest is (1,1); (1,0) and (0,1) score -1
    // and 1 and are taken, the middle scores 0 and is dropped.
    const Vec3 sideways = Cross(normal, points[farthest].OnPiece - points[deepest].OnPiece);
    float low = -1e-6f, high = 1e-6f;
    for (int i = 0; i < count; i++)
    {
        const float side = Dot(points[i].OnPiece - points[deepest].OnPiece, sideways);
        if (side < low) low = side, left = i;
        if (side > high) high = side, right = i;
    }
    if (left >= 0) chosen[size++] = left;
    if (right >= 0) chosen[size++] = right;
    return size;
}

} // namespace

MeshContacts::MeshContacts(btDispatcher& dispatcher, Scratch& scratch, PointCompleter complete)
    : scratch(scratch), complete(complete)
{
    m_dispatcher = &dispatcher;
}

MeshContacts::~MeshContacts()
{
    // The manifolds come from the dispatcher, but this pair owns them and has to give them back.
    for (const Kept& plane : kept)
        m_dispatcher->releaseManifold(plane.Manifold);
}

void MeshContacts::getAllContactManifolds(btManifoldArray& all)
{
    for (const Kept& plane : kept)
        all.push_back(plane.Manifold);
}

void MeshContacts::processCollision(const btCollisionObjectWrapper* a, const btCollisionObjectWrapper* b,
                                    const btDispatcherInfo&, btManifoldResult*)
{
    // The mesh may come as either object. MeshShape's constructor sets this type, and the cast
    // below relies on it.
    const bool swapped = a->getCollisionShape()->getShapeType() == FAST_CONCAVE_MESH_PROXYTYPE;
    const btCollisionObjectWrapper& piece = swapped ? *b : *a;
    const btCollisionObjectWrapper& ground = swapped ? *a : *b;
    const auto& mesh = static_cast<const MeshShape&>(*ground.getCollisionShape());
    const btTransform pose = ground.getWorldTransform().inverseTimes(piece.getWorldTransform());
    // Only the pose relative to the mesh counts, so two bodies that move as one are still as well.
    // Neither the search nor Publish runs then, and the manifolds keep their points.
    if (lastPose.IsStill(pose))
    {
        for (const Kept& old : kept)
            CompletePoints(*old.Manifold, piece, ground, complete);
        return;
    }

    scratch.Touches.clear();
    if (piece.getCollisionShape()->getShapeType() == SPHERE_SHAPE_PROXYTYPE)
        FindBallContacts(mesh, FromBullet(pose.getOrigin()),
                         static_cast<const btSphereShape*>(piece.getCollisionShape())->getRadius());
    else if (const auto* hull =
                 static_cast<const btPolyhedralConvexShape*>(piece.getCollisionShape())->getConvexPolyhedron())
        scratch.Hull.Find(mesh, *hull, pose, MovementOf(piece, ground), scratch.Touches);
    // Has to run without touches too: that is how a piece that has left the mesh loses its
    // manifolds.
    Publish(piece, ground);
}

int MeshContacts::PlaneOf(Vec3 normal, float offset)
{
    for (std::size_t i = 0; i < scratch.Planes.size(); i++)
    {
        const Scratch::Plane& plane = scratch.Planes[i];
        // Edges are passed over because their offset says nothing. The normals may differ by about
        // 0.8 degrees.
        if (!plane.Edge && std::abs(plane.Offset - offset) < SamePlane && Dot(plane.Normal, normal) > 0.9999f)
            return static_cast<int>(i);
    }
    // The huge gap marks a plane that has no point yet; FindBallContacts and DropFalseDepths both
    // test for it.
    scratch.Planes.push_back({normal, offset, std::numeric_limits<float>::max(), false});
    return static_cast<int>(scratch.Planes.size()) - 1;
}

bool MeshContacts::IsOverPlane(int plane, Vec3 point) const
{
    return std::ranges::any_of(scratch.Faces, [&](const Scratch::Face& face) {
        // The slack closes the seams between neighbouring triangles, where rounding could put a
        // point outside both.
        return face.Plane == plane && IsOverTriangle(face.Corners, scratch.Planes[plane].Normal, point, 1e-5f);
    });
}

void MeshContacts::FindBallContacts(const MeshShape& mesh, Vec3 center, float radius)
{
    scratch.Planes.clear();
    scratch.Points.clear();
    scratch.Faces.clear();
    const float reach = radius + TouchGap;
    mesh.InBox(Box{center - Vec3(reach), center + Vec3(reach)}, [&](int, const Triangle& triangle) {
        const Vec3 cross = triangle.Outwards();
        const float area = Length(cross);
        if (area <= 0) return true;
        const Vec3 normal = cross / area;
        const float height = Dot(center - triangle.A, normal);
        // A center behind the face still counts down to one radius, so a ball that has sunk in
        // past its middle is pushed out along the normal. With radius 0.5, heights from -0.5 to
        // 0.5 plus TouchGap stay.
        if (height > reach || height < -radius) return true;
        scratch.Faces.push_back({PlaneOf(normal, Dot(triangle.A, normal)), triangle});
        return true;
    });

    // The faces must all be gathered before this loop, as IsOverPlane asks whether a plane goes on
    // in any of them.
    const std::size_t faceCount = scratch.Faces.size();
    for (std::size_t i = 0; i < faceCount; i++)
    {
        const Scratch::Face face = scratch.Faces[i];
        // A copy, because adding an edge below may move the planes in memory.
        const Scratch::Plane plane = scratch.Planes[face.Plane];
        const float height = Dot(center, plane.Normal) - plane.Offset;
        if (IsOverTriangle(face.Corners, plane.Normal, center, 0))
        {
            // A foot on the diagonal lies in both halves; the first one has already set the
            // plane's gap, so a plane gets one face point at most.
            if (plane.Gap <= TouchGap) continue; // from the other half of a rectangle
            scratch.Points.push_back({face.Plane, height - radius, center - plane.Normal * radius});
            scratch.Planes[face.Plane].Gap = height - radius;
            continue;
        }
        if (height < 0) continue;
        const Vec3 nearest = ClosestPoint(face.Corners, center), out = center - nearest;
        const float distance = Length(out);
        if (distance > reach || distance < 1e-6f) continue;
        // Where the same plane goes on behind the edge, there is no edge.
        const Vec3 foot = center - plane.Normal * height;
        // Steps a millimetre from the edge towards the foot of the center. On a floor of two
        // squares with the ball above the second, the first square's nearest point is on the
        // shared edge, the step lands in the second, and the edge is skipped.
        if (IsOverPlane(face.Plane, nearest + NormalizeOrZero(foot - nearest) * 1e-3f)) continue;
        const Vec3 normal = out / distance, onBall = center - normal * radius;
        // Faces that meet at a real edge or corner find the same point; within a millimetre it
        // counts once.
        const bool known = std::ranges::any_of(scratch.Points, [&](const Scratch::Point& point) {
            return Dot(point.OnBall - onBall, point.OnBall - onBall) < 1e-6f;
        });
        if (known) continue;
        scratch.Planes.push_back({normal, 0, distance - radius, true});
        scratch.Points.push_back({static_cast<int>(scratch.Planes.size()) - 1, distance - radius, onBall});
    }
    DropFalseDepths(center, radius);
}

/// A ball on a step reaches behind the step's side. That isn't depth: lifted by the width of a hair it is free.
void MeshContacts::DropFalseDepths(Vec3 center, float radius)
{
    std::vector<Scratch::Plane>& planes = scratch.Planes;
    const auto frees = [&](int deep, Vec3 shift) {
        const Scratch::Plane& plane = planes[deep];
        return std::ranges::all_of(scratch.Points, [&](const Scratch::Point& point) {
            if (point.Plane != deep) return true;
            // Taking the gap back off the ball's point gives the point on the mesh, which the
            // shifted ball must no longer cover.
            if (plane.Edge) return Distance(center + shift, point.OnBall - plane.Normal * point.Gap) >= radius;
            const Vec3 moved = point.OnBall + shift;
            return Dot(moved, plane.Normal) >= plane.Offset || !IsOverPlane(deep, moved);
        });
    };
    const auto isFalse = [&](const Scratch::Point& point) {
        if (point.Gap > -TrustedDepth) return false;
        return std::ranges::any_of(planes, [&](const Scratch::Plane& way) {
            // Only touched planes that are less deep may disprove a point, so the shallowest touch
            // always stays. An upward plane at gap -0.002 lifts the ball by 0.0021; a point 0.3
            // deep in a side that ends 0.001 above it then clears that side and is dropped.
            return way.Gap > point.Gap && way.Gap <= TouchGap &&
                   frees(point.Plane, way.Normal * (std::max(0.0f, -way.Gap) + 1e-4f));
        });
    };
    for (const Scratch::Point& point : scratch.Points)
        if (!isFalse(point)) scratch.Touches.push_back({planes[point.Plane].Normal, point.OnBall, point.Gap});
}

MeshContacts::Kept& MeshContacts::Keep(Vec3 normal, const btCollisionObjectWrapper& piece,
                                       const btCollisionObjectWrapper& mesh)
{
    Kept* nearest = nullptr;
    // Takes the closest direction within about 26 degrees, so a manifold can follow a normal that
    // turns slowly. `Used` keeps two groups of one step from writing into the same manifold.
    for (Kept& old : kept)
        if (!old.Used && Dot(old.Normal, normal) > (nearest ? Dot(nearest->Normal, normal) : 0.9f)) nearest = &old;
    if (!nearest)
        nearest =
            &kept.emplace_back(m_dispatcher->getNewManifold(piece.getCollisionObject(), mesh.getCollisionObject()));
    nearest->Normal = normal;
    nearest->Used = true;
    return *nearest;
}

void MeshContacts::Publish(const btCollisionObjectWrapper& piece, const btCollisionObjectWrapper& mesh)
{
    for (Kept& old : kept)
        old.Used = false;
    for (auto first = scratch.Touches.begin(); first != scratch.Touches.end();)
    {
        // The normal is captured by value since the partition moves the touches around. The first
        // touch matches itself, so each round takes at least one and the loop ends.
        const auto end = std::partition(first, scratch.Touches.end(), [normal = first->Normal](const MeshTouch& touch) {
            return Dot(touch.Normal, normal) > 0.9999f;
        });
        Publish(std::span(first, end), piece, mesh);
        first = end;
    }
    std::erase_if(kept, [&](const Kept& old) {
        if (!old.Used) m_dispatcher->releaseManifold(old.Manifold);
        return !old.Used;
    });
}

void MeshContacts::Publish(std::span<const MeshTouch> group, const btCollisionObjectWrapper& piece,
                           const btCollisionObjectWrapper& mesh)
{
    const btTransform& toWorld = mesh.getWorldTransform();
    // In a compound the wrapper's transform is the child's, but a manifold's local points belong
    // to the body's space.
    const btTransform& pieceBody = piece.getCollisionObject()->getWorldTransform();
    const btTransform& meshBody = mesh.getCollisionObject()->getWorldTransform();
    btPersistentManifold& manifold = *Keep(group[0].Normal, piece, mesh).Manifold;
    // Copied first, because the new points overwrite the same slots.
    btManifoldPoint old[4];
    const int oldCount = manifold.getNumContacts();
    for (int i = 0; i < oldCount; i++)
        old[i] = manifold.getContactPoint(i);

    int chosen[4];
    const int count = ChooseFour(group, group[0].Normal, chosen);
    manifold.setNumContacts(count);
    for (int i = 0; i < count; i++)
    {
        const MeshTouch& touch = group[chosen[i]];
        const btVector3 normal = toWorld.getBasis() * ToBullet(touch.Normal);
        // The normal points from the mesh to the piece, so at a gap of -0.02 the mesh's point lies
        // 0.02 further out than the piece's.
        const btVector3 onPiece = toWorld * ToBullet(touch.OnPiece), onMesh = onPiece - normal * touch.Gap;
        btManifoldPoint contact(pieceBody.invXform(onPiece), meshBody.invXform(onMesh), normal, touch.Gap);
        contact.m_positionWorldOnA = onPiece;
        contact.m_positionWorldOnB = onMesh;
        contact.m_index0 = piece.m_index;
        contact.m_index1 = mesh.m_index;
        complete(contact, piece, mesh);
        btScalar nearest = btScalar(0.02 * 0.02);
        for (int k = 0; k < oldCount; k++)
        {
            // Compared in the piece's body space, squared, within 2 cm. The closest old point
            // hands on its impulses, from which the solver starts warm; a point without a match
            // starts at zero.
            const btScalar distance = old[k].m_localPointA.distance2(contact.m_localPointA);
            if (distance >= nearest) continue;
            nearest = distance;
            contact.m_appliedImpulse = old[k].m_appliedImpulse;
            contact.m_appliedImpulseLateral1 = old[k].m_appliedImpulseLateral1;
            contact.m_appliedImpulseLateral2 = old[k].m_appliedImpulseLateral2;
            contact.m_lifeTime = old[k].m_lifeTime;
        }
        manifold.getContactPoint(i) = contact;
    }
}

} // namespace Engine
