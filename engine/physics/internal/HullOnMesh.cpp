/*
 * Finds where a convex piece touches a mesh, or nearly does, and the way out at each place. Find
 * brings the piece's corners and sides into the mesh's space, collects the triangles around it as
 * faces, then holds corners against faces and clips the faces' edges to the piece. The corner pass
 * must run first, because it fills in the Inwards that the edge pass reads. The lists are members
 * that each call overwrites, so one object can serve only one call at a time.
 */
#include "engine/physics/internal/HullOnMesh.h"

#include "engine/physics/Physics.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Engine
{

namespace
{

constexpr float TouchGap = Physics::ContactOffset;
constexpr float SamePlace = 1e-4f, ProbeStep = 1e-3f;

/// No step takes a large piece farther into a mesh, so what lies deeper is no way out. Otherwise the top of a tower
/// that has sunk into its own foot would climb out again.
constexpr float LargePiece = 1, DeepestEntry = 0.3f;

} // namespace

void HullOnMesh::Find(const MeshShape& mesh, const btConvexPolyhedron& hull, const btTransform& pose,
                      const Movement& moved, std::vector<MeshTouch>& touches)
{
    center = FromBullet(pose.getOrigin());
    movement = moved;
    corners.clear();
    for (int i = 0; i < hull.m_vertices.size(); i++)
        corners.push_back(FromBullet(pose * hull.m_vertices[i]));
    sides.clear();
    for (int i = 0; i < hull.m_faces.size(); i++)
    {
        const btScalar* plane = hull.m_faces[i].m_plane;
        const Vec3 normal = FromBullet(pose.getBasis() * btVector3(plane[0], plane[1], plane[2]));
        // The offset comes from a corner that has been moved already, which saves moving the
        // plane's own.
        sides.push_back({normal, Dot(normal, corners[hull.m_faces[i].m_indices[0]])});
    }
    // About the width of the largest ball inside: a radius of 0.2 gives 0.4 and the gap, while 0.6
    // gives more than 1 and so falls back to 0.3.
    thickness = 2 * static_cast<float>(hull.m_radius) + TouchGap;
    if (thickness > LargePiece) thickness = DeepestEntry;
    CollectFaces(mesh);
    FindCornersOnFaces(touches);
    FindSidesOnEdges(touches);
}

void HullOnMesh::CollectFaces(const MeshShape& mesh)
{
    faces.clear();
    Box box = Box::Nothing();
    for (const Vec3 corner : corners)
        box.Encapsulate(corner);
    box.Min -= Vec3(TouchGap);
    box.Max += Vec3(TouchGap);
    int last = -1;
    mesh.InBox(box, [&](int index, const Triangle& triangle) {
        // Triangles 2n and 2n + 1 may form a rectangle, but only if they were reported one right
        // after the other: 7 after 6 is tried, 7 after 4 isn't.
        AddTriangle(triangle, index % 2 == 1 && std::exchange(last, index) == index - 1);
        last = index;
        return true;
    });
}

void HullOnMesh::AddTriangle(const Triangle& triangle, bool endsPair)
{
    const Vec3 cross = triangle.Outwards();
    const float area = Length(cross);
    // A triangle without area has no normal, and dividing by 0 would spoil it.
    if (area <= 0) return;
    const Vec3 normal = cross / area;
    const float offset = Dot(triangle.A, normal);
    // Joining the two removes their diagonal, which would otherwise be treated as an edge of the
    // mesh.
    if (endsPair && !faces.empty() && faces.back().Count == 3 && Dot(faces.back().Normal, normal) > 0.9999f)
    {
        // (a, b, c) and (a, c, d), or mirrored (a, c, b) and (a, d, c).
        Face& first = faces.back();
        if (first.Corners[0] == triangle.A && first.Corners[2] == triangle.B)
        {
            first.Corners[first.Count++] = triangle.C;
            return;
        }
        if (first.Corners[0] == triangle.A && first.Corners[1] == triangle.C)
        {
            // From (a, c, b) and (a, d, c) this makes (a, d, c, b), which keeps the corners in the
            // same turning order.
            first = {normal, offset, 4, {triangle.A, triangle.B, triangle.C, first.Corners[2]}, {}};
            return;
        }
    }
    faces.push_back({normal, offset, 3, {triangle.A, triangle.B, triangle.C}, {}});
}

float HullOnMesh::Doubt(Vec3 point, Vec3 out, float depth) const
{
    // How far this point of the piece went against `out` in the step, its turning included. Of two
    // ways equally deep, the one it moved against gets the smaller doubt; the gap added below
    // keeps the divisor above 0.
    const float came = -Dot(movement.Way + Cross(movement.Turn, point - center), out);
    return depth / (std::max(came, 0.0f) + TouchGap);
}

float HullOnMesh::Beside(const Face& face, Vec3 point)
{
    float beside = 0;
    // The farthest that the point lies outside any one edge; 0 when it is over the face or on its
    // rim.
    for (int i = 0; i < face.Count; i++)
        beside = std::max(beside, Dot(face.Corners[i] - point, face.Inwards[i]));
    return beside;
}

void HullOnMesh::FindCornersOnFaces(std::vector<MeshTouch>& touches)
{
    constexpr float slack = 0.02f;
    meetings.clear();
    for (int i = 0; i < static_cast<int>(faces.size()); i++)
    {
        Face& face = faces[i];
        // Beside needs these, so they are filled in before the corners are looked at.
        for (int k = 0; k < face.Count; k++)
            face.Inwards[k] = NormalizeOrZero(Cross(face.Normal, face.Corners[(k + 1) % face.Count] - face.Corners[k]));
        for (int k = 0; k < static_cast<int>(corners.size()); k++)
        {
            const float height = Dot(corners[k], face.Normal) - face.Offset;
            if (std::abs(height) > thickness) continue;
            const float beside = Beside(face, corners[k]);
            // Corners slightly outside are kept as well, since IsWayOut needs them to recognise an
            // inner corner of the mesh.
            if (beside >= slack) continue;
            const Vec3 inwards = height < 0 ? face.Normal : -face.Normal;
            meetings.push_back({k, i, height, beside, Doubt(corners[k], inwards, std::abs(height))});
        }
    }
    // Only now, with all meetings known, can those of one corner be compared.
    for (const Meeting& meeting : meetings)
        if (meeting.Height < TouchGap && IsWayOut(meeting))
            touches.push_back({faces[meeting.Face].Normal, corners[meeting.Corner], meeting.Height});
}

/// Whether the corner lies over the face, or in an inner corner of the mesh and so a little outside of both its faces;
/// and whether no other face is nearer.
bool HullOnMesh::IsWayOut(const Meeting& meeting) const
{
    constexpr float shallow = 0.0005f;
    bool isOver = meeting.Beside <= SamePlace;
    for (const Meeting& other : meetings)
    {
        if (other.Corner != meeting.Corner || &other == &meeting) continue;
        // In an inner corner, the distance outside one face equals the depth behind the other. A
        // corner 0.002 under the floor and 0.003 behind the wall has Beside 0.003 at the floor and
        // Height -0.003 at the wall, which add up to 0.
        const bool isPocket = meeting.Beside > SamePlace && std::abs(other.Height + meeting.Beside) < SamePlace;
        if (isPocket || (other.Beside > SamePlace && std::abs(meeting.Height + other.Beside) < SamePlace))
        {
            isOver |= isPocket;
            // The two faces of an inner corner aren't rivals: both may push.
            continue;
        }
        // Only a face that the corner lies over can be a better way out, and a touch shallower
        // than `shallow` stands whatever the others say.
        if (other.Beside > SamePlace || meeting.Height > -shallow) continue;
        if (other.Doubt < meeting.Doubt) return false;
    }
    return isOver;
}

void HullOnMesh::FindSidesOnEdges(std::vector<MeshTouch>& touches)
{
    for (const Face& face : faces)
    {
        // One side of the piece with the whole face beyond it is enough to rule that face out.
        const bool isOutside = std::ranges::any_of(sides, [&](const Side& side) {
            for (int i = 0; i < face.Count; i++)
                if (Dot(face.Corners[i], side.Normal) - side.Offset < TouchGap) return false;
            return true;
        });
        if (isOutside) continue;
        for (int i = 0; i < face.Count; i++)
            MeetEdge(face, i, touches);
    }
}

void HullOnMesh::MeetEdge(const Face& face, int from, std::vector<MeshTouch>& touches)
{
    const Vec3 start = face.Corners[from], way = face.Corners[(from + 1) % face.Count] - start;
    Edge edge{face, NormalizeOrZero(way), -face.Inwards[from], {}, nullptr, nullptr};

    // The part of the edge that lies in the piece, or nearly.
    float first = 0, last = 1;
    for (const Side& side : sides)
    {
        // Heights of the edge's start and, with `rise` added, of its end over the side. From 1
        // with a rise of -4 the edge comes in at 0.25 of its way. The divisions run only when the
        // signs differ, so `rise` isn't 0 there.
        const float height = Dot(start, side.Normal) - side.Offset - TouchGap, rise = Dot(way, side.Normal);
        if (height > 0 && height + rise > 0) return;
        if (height > 0 && -height / rise > first) first = -height / rise, edge.Entry = &side;
        if (height + rise > 0 && -height / rise < last) last = -height / rise, edge.Exit = &side;
    }
    if (first >= last) return;
    edge.Ends[0] = start + way * first;
    edge.Ends[1] = start + way * last;

    const Vec3 out = FindWayOut(edge);
    if (out == Vec3(0)) return;
    const float lowest = Lowest(out);
    for (const Vec3 end : edge.Ends)
    {
        // With the end at height 1 along `out` and the piece's lowest corner at 0.98, the gap is
        // -0.02, and the touch lies at 0.98.
        const float gap = lowest - Dot(end, out);
        // Probed a little inwards from the end, so that faces which merely meet the edge's end
        // don't count.
        const Vec3 inside = end + edge.Direction * (&end == edge.Ends ? ProbeStep : -ProbeStep);
        if (gap < TouchGap && IsOuterEdge(edge, inside)) touches.push_back({out, end + out * gap, gap});
    }
}

/// Against one of the piece's sides that look towards the mesh, or past an edge of the piece; 0 when there is none.
Vec3 HullOnMesh::FindWayOut(const Edge& edge) const
{
    constexpr float aslant = 0.05f, along = 0.7f;
    float least = std::numeric_limits<float>::max(), depth = 0;
    Vec3 found{0};
    bool isFree = false;
    // Keeps the least doubtful direction that leads away from the face and its edge and not along
    // the edge. If a refused one would have been less doubtful and the piece is already clear
    // along it, nothing touches here.
    const auto consider = [&](Vec3 out, float deep) {
        const float doubt = Doubt(edge.Ends[0], out, deep);
        if (doubt >= least) return;
        if (Dot(out, edge.Owner.Normal) > -aslant && Dot(out, edge.Outwards) > -aslant &&
            std::abs(Dot(out, edge.Direction)) < along)
            least = doubt, depth = deep, found = out;
        else
            isFree |= deep < 0;
    };
    for (const Side& side : sides)
        consider(-side.Normal, side.Offset - std::min(Dot(edge.Ends[0], side.Normal), Dot(edge.Ends[1], side.Normal)));
    if (edge.Entry && edge.Exit)
    {
        // At right angles to both the mesh's edge and the line in which the two sides meet.
        // Parallel sides give 0, which isn't considered.
        Vec3 across = NormalizeOrZero(Cross(edge.Direction, Cross(edge.Entry->Normal, edge.Exit->Normal)));
        if (Dot(across, edge.Owner.Normal + edge.Outwards) < 0) across = -across;
        if (across != Vec3(0)) consider(across, Dot(edge.Ends[0], across) - Lowest(across));
    }
    return isFree || depth > thickness ? Vec3(0) : found;
}

float HullOnMesh::Lowest(Vec3 up) const
{
    float lowest = std::numeric_limits<float>::max();
    for (const Vec3 corner : corners)
        lowest = std::min(lowest, Dot(corner, up));
    return lowest;
}

/// Whether the mesh ends behind the edge there, and neither goes on in the same plane nor rises.
bool HullOnMesh::IsOuterEdge(const Edge& edge, Vec3 point) const
{
    const Vec3 beyond = point + edge.Outwards * ProbeStep;
    return std::ranges::none_of(faces, [&](const Face& other) {
        if (&other == &edge.Owner || std::abs(Dot(point, other.Normal) - other.Offset) > SamePlace) return false;
        // In the same plane, the mesh goes on if a point just past the edge is still on the other
        // face.
        if (Dot(other.Normal, edge.Owner.Normal) > 0.9999f) return Beside(other, beyond) <= 0;
        // A face looking back against Outwards rises there, as the next riser does at the back of
        // a stair's tread; the one below its front edge looks outwards and leaves that edge an
        // outer one.
        return Dot(other.Normal, edge.Outwards) < -0.1f && Beside(other, point) <= SamePlace;
    });
}

} // namespace Engine
