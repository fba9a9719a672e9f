#include "engine/physics/internal/MeshContacts.h"

#include "engine/physics/Physics.h"
#include "engine/physics/internal/HullFeatures.h"
#include "engine/physics/internal/TriangleSweep.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace Engine
{

namespace
{

constexpr float TouchGap = Physics::ContactOffset;
constexpr float TrustedDepth = 0.004f; // a plane that is in deeper has to prove itself
constexpr float SamePlane = 0.001f;

/// Whether the point's foot lies inside the triangle's sides, give or take `slack`.
bool IsOverTriangle(const Triangle& triangle, Vec3 normal, Vec3 point, float slack)
{
    const Vec3 corners[3] = {triangle.A, triangle.B, triangle.C};
    for (int i = 0; i < 3; i++)
    {
        const Vec3 inwards = NormalizeOrZero(Cross(normal, corners[(i + 1) % 3] - corners[i]));
        if (Dot(point - corners[i], inwards) < -slack) return false;
    }
    return true;
}

void Clip(const std::vector<Vec3>& polygon, Vec3 inwards, float offset, std::vector<Vec3>& rest)
{
    rest.clear();
    for (std::size_t i = 0; i < polygon.size(); i++)
    {
        const Vec3 from = polygon[i], to = polygon[(i + 1) % polygon.size()];
        const float a = Dot(from, inwards) - offset, b = Dot(to, inwards) - offset;
        if (a >= 0) rest.push_back(from);
        if ((a > 0 && b < 0) || (a < 0 && b > 0)) rest.push_back(from + (to - from) * (a / (a - b)));
    }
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
    const bool swapped = a->getCollisionShape()->getShapeType() == FAST_CONCAVE_MESH_PROXYTYPE;
    const btCollisionObjectWrapper& piece = swapped ? *b : *a;
    const btCollisionObjectWrapper& ground = swapped ? *a : *b;
    const auto& mesh = static_cast<const MeshShape&>(*ground.getCollisionShape());
    const btTransform pose = ground.getWorldTransform().inverseTimes(piece.getWorldTransform());

    scratch.Planes.clear();
    scratch.Points.clear();
    scratch.Faces.clear();
    if (piece.getCollisionShape()->getShapeType() == SPHERE_SHAPE_PROXYTYPE)
    {
        const float radius = static_cast<const btSphereShape*>(piece.getCollisionShape())->getRadius();
        FindBallContacts(mesh, FromBullet(pose.getOrigin()), radius);
        DropFalseDepths(radius, FromBullet(pose.getOrigin()));
    }
    else if (const auto* hull =
                 static_cast<const btPolyhedralConvexShape*>(piece.getCollisionShape())->getConvexPolyhedron())
    {
        FindHullContacts(mesh, *hull, pose);
        DropFalseDepths(0, {});
    }
    Publish(piece, ground);
}

int MeshContacts::PlaneOf(Vec3 normal, float offset)
{
    for (std::size_t i = 0; i < scratch.Planes.size(); i++)
    {
        const Scratch::Plane& plane = scratch.Planes[i];
        if (!plane.Edge && std::abs(plane.Offset - offset) < SamePlane && Dot(plane.Normal, normal) > 0.9999f)
            return static_cast<int>(i);
    }
    scratch.Planes.push_back({normal, offset, std::numeric_limits<float>::max(), false});
    return static_cast<int>(scratch.Planes.size()) - 1;
}

void MeshContacts::Add(int plane, Vec3 onPiece, float gap)
{
    for (const Scratch::Point& point : scratch.Points)
        if (point.Plane == plane && Dot(point.OnPiece - onPiece, point.OnPiece - onPiece) < 1e-8f) return;
    scratch.Points.push_back({plane, gap, onPiece});
    scratch.Planes[plane].Gap = std::min(scratch.Planes[plane].Gap, gap);
}

bool MeshContacts::IsOverPlane(int plane, Vec3 point) const
{
    return std::ranges::any_of(scratch.Faces, [&](const Scratch::Face& face) {
        return face.Plane == plane && IsOverTriangle(face.Corners, scratch.Planes[plane].Normal, point, 1e-5f);
    });
}

void MeshContacts::FindBallContacts(const MeshShape& mesh, Vec3 center, float radius)
{
    const float reach = radius + TouchGap;
    mesh.InBox(Box{center - Vec3(reach), center + Vec3(reach)}, [&](int, const Triangle& triangle) {
        const Vec3 cross = triangle.Outwards();
        const float area = Length(cross);
        if (area <= 0) return true;
        const Vec3 normal = cross / area;
        const float height = Dot(center - triangle.A, normal);
        if (height > reach || height < -radius) return true;
        scratch.Faces.push_back({PlaneOf(normal, Dot(triangle.A, normal)), triangle});
        return true;
    });

    const std::size_t faceCount = scratch.Faces.size();
    for (std::size_t i = 0; i < faceCount; i++)
    {
        const Scratch::Face face = scratch.Faces[i];
        const Scratch::Plane plane = scratch.Planes[face.Plane];
        const float height = Dot(center, plane.Normal) - plane.Offset;
        if (IsOverTriangle(face.Corners, plane.Normal, center, 0))
        {
            Add(face.Plane, center - plane.Normal * radius, height - radius);
            continue;
        }
        if (height < 0) continue;
        const Vec3 nearest = ClosestPoint(face.Corners, center), out = center - nearest;
        const float distance = Length(out);
        if (distance > reach || distance < 1e-6f) continue;
        // Where the same plane goes on behind the edge, there is no edge.
        const Vec3 foot = center - plane.Normal * height;
        if (IsOverPlane(face.Plane, nearest + NormalizeOrZero(foot - nearest) * 1e-3f)) continue;
        const Vec3 normal = out / distance, onPiece = center - normal * radius;
        const bool known = std::ranges::any_of(scratch.Points, [&](const Scratch::Point& point) {
            return Dot(point.OnPiece - onPiece, point.OnPiece - onPiece) < 1e-6f;
        });
        if (known) continue;
        scratch.Planes.push_back({normal, 0, distance - radius, true});
        scratch.Points.push_back({static_cast<int>(scratch.Planes.size()) - 1, distance - radius, onPiece});
    }
}

void MeshContacts::FindHullContacts(const MeshShape& mesh, const btConvexPolyhedron& hull, const btTransform& pose)
{
    Vec3 low(std::numeric_limits<float>::max()), high = -low;
    scratch.Polygon.clear();
    std::vector<Vec3>& corners = scratch.Polygon;
    for (int i = 0; i < hull.m_vertices.size(); i++)
    {
        corners.push_back(FromBullet(pose * hull.m_vertices[i]));
        low = Min(low, corners.back());
        high = Max(high, corners.back());
    }
    mesh.InBox(Box{low - Vec3(TouchGap), high + Vec3(TouchGap)}, [&](int, const Triangle& triangle) {
        const Vec3 cross = triangle.Outwards();
        const float area = Length(cross);
        if (area <= 0) return true;
        const Vec3 normal = cross / area;
        const float offset = Dot(triangle.A, normal);
        float nearest = std::numeric_limits<float>::max(), farthest = -nearest;
        for (const Vec3& corner : corners)
        {
            const float height = Dot(corner, normal) - offset;
            nearest = std::min(nearest, height);
            farthest = std::max(farthest, height);
        }
        if (nearest > TouchGap || farthest <= 0) return true;
        scratch.Faces.push_back({PlaneOf(normal, offset), triangle});
        return true;
    });

    int lastPlane = -1;
    for (const Scratch::Face& face : scratch.Faces)
    {
        const Vec3 normal = scratch.Planes[face.Plane].Normal;
        const float offset = scratch.Planes[face.Plane].Offset;
        if (std::exchange(lastPlane, face.Plane) != face.Plane) FindSideAgainst(normal, hull, pose);
        scratch.Polygon = scratch.Side;
        const Vec3 ends[3] = {face.Corners.A, face.Corners.B, face.Corners.C};
        for (int i = 0; i < 3 && !scratch.Polygon.empty(); i++)
        {
            const Vec3 inwards = Cross(normal, ends[(i + 1) % 3] - ends[i]);
            Clip(scratch.Polygon, inwards, Dot(ends[i], inwards), scratch.Clipped);
            scratch.Polygon.swap(scratch.Clipped);
        }
        for (const Vec3& corner : scratch.Polygon)
            if (const float gap = Dot(corner, normal) - offset; gap < TouchGap) Add(face.Plane, corner, gap);
    }
}

void MeshContacts::FindSideAgainst(Vec3 normal, const btConvexPolyhedron& hull, const btTransform& pose)
{
    const btVector3 inPiece = ToBullet(normal) * pose.getBasis();
    btScalar least = std::numeric_limits<btScalar>::max();
    const btFace* against = nullptr;
    for (int i = 0; i < hull.m_faces.size(); i++)
    {
        const btFace& side = hull.m_faces[i];
        const btScalar cosine = btVector3(side.m_plane[0], side.m_plane[1], side.m_plane[2]).dot(inPiece);
        if (cosine < least) least = cosine, against = &side;
    }
    scratch.Side.clear();
    for (int i = 0; i < against->m_indices.size(); i++)
        scratch.Side.push_back(FromBullet(pose * hull.m_vertices[against->m_indices[i]]));
}

/// A crate on a step reaches far behind the step's side. That isn't depth: lifted by the width of a hair it is free.
void MeshContacts::DropFalseDepths(float ballRadius, Vec3 ballCenter)
{
    std::vector<Scratch::Plane>& planes = scratch.Planes;
    const auto frees = [&](int deep, Vec3 shift) {
        const Scratch::Plane& plane = planes[deep];
        return std::ranges::all_of(scratch.Points, [&](const Scratch::Point& point) {
            if (point.Plane != deep) return true;
            if (ballRadius > 0 && plane.Edge)
            {
                const Vec3 edge = point.OnPiece - plane.Normal * point.Gap;
                return Distance(ballCenter + shift, edge) >= ballRadius;
            }
            const Vec3 moved = point.OnPiece + shift;
            return Dot(moved, plane.Normal) >= plane.Offset || !IsOverPlane(deep, moved);
        });
    };
    int dropped[32], count = 0;
    for (int deep = 0; deep < static_cast<int>(planes.size()) && count < 32; deep++)
    {
        if (planes[deep].Gap > -TrustedDepth) continue;
        for (const Scratch::Plane& way : planes)
        {
            if (way.Gap <= planes[deep].Gap || way.Gap > TouchGap) continue;
            if (!frees(deep, way.Normal * (std::max(0.0f, -way.Gap) + 1e-4f))) continue;
            dropped[count++] = deep;
            break;
        }
    }
    std::erase_if(scratch.Points, [&](const Scratch::Point& point) {
        return std::find(dropped, dropped + count, point.Plane) != dropped + count;
    });
}

MeshContacts::Kept& MeshContacts::Keep(const Scratch::Plane& plane, const btCollisionObjectWrapper& piece,
                                       const btCollisionObjectWrapper& mesh)
{
    for (Kept& old : kept)
    {
        const float slack = plane.Edge ? 0.5f : 0.001f;
        if (!old.Used && Dot(old.Normal, plane.Normal) > 1 - slack &&
            (plane.Edge || std::abs(old.Offset - plane.Offset) < SamePlane))
        {
            old.Used = true;
            return old;
        }
    }
    btPersistentManifold* manifold =
        m_dispatcher->getNewManifold(piece.getCollisionObject(), mesh.getCollisionObject());
    return kept.emplace_back(Kept{manifold, plane.Normal, plane.Offset, true});
}

void MeshContacts::Publish(const btCollisionObjectWrapper& piece, const btCollisionObjectWrapper& mesh)
{
    for (Kept& old : kept)
        old.Used = false;
    const btTransform& toWorld = mesh.getWorldTransform();
    const btTransform& pieceBody = piece.getCollisionObject()->getWorldTransform();
    const btTransform& meshBody = mesh.getCollisionObject()->getWorldTransform();

    std::vector<Scratch::Point>& points = scratch.Points;
    std::ranges::sort(points, {}, [](const Scratch::Point& point) { return std::pair(point.Plane, point.Gap); });
    for (std::size_t first = 0; first < points.size();)
    {
        std::size_t end = first;
        while (end < points.size() && points[end].Plane == points[first].Plane)
            end++;
        const std::span<const Scratch::Point> group(points.data() + first, end - first);
        const Scratch::Plane& plane = scratch.Planes[points[first].Plane];
        first = end;

        Kept& keeper = Keep(plane, piece, mesh);
        keeper.Normal = plane.Normal;
        keeper.Offset = plane.Offset;
        btPersistentManifold& manifold = *keeper.Manifold;
        btManifoldPoint old[4];
        const int oldCount = manifold.getNumContacts();
        for (int i = 0; i < oldCount; i++)
            old[i] = manifold.getContactPoint(i);

        int chosen[4];
        const int count = ChooseFour(group, plane.Normal, chosen);
        manifold.setNumContacts(count);
        const btVector3 normal = toWorld.getBasis() * ToBullet(plane.Normal);
        for (int i = 0; i < count; i++)
        {
            const Scratch::Point& point = group[chosen[i]];
            const btVector3 onPiece = toWorld * ToBullet(point.OnPiece), onMesh = onPiece - normal * point.Gap;
            btManifoldPoint contact(pieceBody.invXform(onPiece), meshBody.invXform(onMesh), normal, point.Gap);
            contact.m_positionWorldOnA = onPiece;
            contact.m_positionWorldOnB = onMesh;
            contact.m_index0 = piece.m_index;
            contact.m_index1 = mesh.m_index;
            complete(contact, piece, mesh);
            btScalar nearest = btScalar(0.02 * 0.02);
            for (int k = 0; k < oldCount; k++)
            {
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

    std::erase_if(kept, [&](const Kept& old) {
        if (!old.Used) m_dispatcher->releaseManifold(old.Manifold);
        return !old.Used;
    });
}

} // namespace Engine
