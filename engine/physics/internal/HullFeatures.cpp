/*
 * Works out the polyhedron of a hull once and stretches copies of it to size. Around finds the
 * hull and moves it so that its balance point is the origin, keeping the way it moved in Center.
 * MakeShape and BoxShape both rely on Scale, which fills a copy from the unscaled original, so
 * repeated resizing adds up no errors.
 */
#include "engine/physics/internal/HullFeatures.h"

#include "engine/physics/internal/BulletTypes.h"

#include <LinearMath/btConvexHullComputer.h>
#include <vector>

namespace Engine
{

namespace
{

/// Of a solid that is as heavy everywhere: that of its pyramids over all faces, whose common top is any point inside.
btVector3 BalancePointOf(const btConvexPolyhedron& hull)
{
    const btVector3 top = hull.m_vertices[0];
    btVector3 sum(0, 0, 0);
    btScalar volume = 0;
    for (int i = 0; i < hull.m_faces.size(); i++)
    {
        const btAlignedObjectArray<int>& corners = hull.m_faces[i].m_indices;
        const btVector3 a = hull.m_vertices[corners[0]] - top;
        for (int k = 2; k < corners.size(); k++)
        {
            const btVector3 b = hull.m_vertices[corners[k - 1]] - top, c = hull.m_vertices[corners[k]] - top;
            // Six times the pyramid's signed volume. The factor and the sign cancel out in the
            // division at the end, and a pyramid balances at a quarter of the sum of its corners,
            // the top being 0.
            const btScalar part = a.dot(b.cross(c));
            sum += (a + b + c) * (part / 4);
            volume += part;
        }
    }
    return std::abs(volume) > 0 ? top + sum / volume : top;
}

void MoveBack(btConvexPolyhedron& hull, const btVector3& way)
{
    for (int i = 0; i < hull.m_vertices.size(); i++)
        hull.m_vertices[i] -= way;
    for (int i = 0; i < hull.m_faces.size(); i++)
    {
        btScalar(&plane)[4] = hull.m_faces[i].m_plane;
        // A plane holds n · x + d = 0, so d changes against the corners: a face at x = 3 has d =
        // -3, and moved back by 1 it has d = -2.
        plane[3] += btVector3(plane[0], plane[1], plane[2]).dot(way);
    }
    hull.m_localCenter -= way;
    hull.mC -= way;
}

} // namespace

std::unique_ptr<HullFeatures> HullFeatures::Around(std::span<const Vec3> points)
{
    if (points.size() < 4) return nullptr;
    btConvexHullComputer computer;
    computer.compute(&points[0].x, sizeof(Vec3), static_cast<int>(points.size()), 0, 0);
    if (computer.vertices.size() < 4 || computer.faces.size() < 4) return nullptr;

    btConvexHullShape shape(&computer.vertices[0].x(), computer.vertices.size(), sizeof(btVector3));
    shape.setMargin(0);
    shape.initializePolyhedralFeatures();
    // Bullet joins triangles that lie in one plane, so a hull that passed the test above may have
    // too few faces now.
    if (!shape.getConvexPolyhedron() || shape.getConvexPolyhedron()->m_faces.size() < 4) return nullptr;
    auto hull = std::make_unique<HullFeatures>();
    hull->Polyhedron = *shape.getConvexPolyhedron();
    const btVector3 center = BalancePointOf(hull->Polyhedron);
    MoveBack(hull->Polyhedron, center);
    hull->Center = FromBullet(center);
    return hull;
}

void HullFeatures::Scale(btConvexPolyhedron& copy, Vec3 scale) const
{
    // No factor may be 0, as the normals are multiplied by the inverse.
    const btVector3 factors = ToBullet(scale), inverse = btVector3(1, 1, 1) / factors;
    const bool mirrored = scale.x * scale.y * scale.z < 0;
    for (int i = 0; i < copy.m_vertices.size(); i++)
        copy.m_vertices[i] = Polyhedron.m_vertices[i] * factors;
    for (int i = 0; i < copy.m_uniqueEdges.size(); i++)
        copy.m_uniqueEdges[i] = (Polyhedron.m_uniqueEdges[i] * factors).normalized();
    for (int i = 0; i < copy.m_faces.size(); i++)
    {
        const btFace& own = Polyhedron.m_faces[i];
        btFace& face = copy.m_faces[i];
        // Normals stretch the other way round: at scale (2, 1, 1), (0.707, 0.707, 0) becomes
        // (0.447, 0.894, 0).
        const btVector3 normal = (btVector3(own.m_plane[0], own.m_plane[1], own.m_plane[2]) * inverse).normalized();
        for (int axis = 0; axis < 3; axis++)
            face.m_plane[axis] = normal[axis];
        // Reads the copy's corners, which must have been scaled before.
        face.m_plane[3] = -normal.dot(copy.m_vertices[own.m_indices[0]]);
        // Mirroring turns the order of corners round; reading them backwards restores it.
        for (int k = 0, last = own.m_indices.size() - 1; k <= last; k++)
            face.m_indices[k] = own.m_indices[mirrored ? last - k : k];
    }
    // What was found inside the hull still lies there: looking for it anew takes more time than any sweep.
    const btVector3 sizes = factors.absolute();
    copy.m_localCenter = Polyhedron.m_localCenter * factors;
    copy.m_extents = Polyhedron.m_extents * sizes;
    // The ball inside can only grow as far as the smallest factor lets it.
    copy.m_radius = Polyhedron.m_radius * sizes[sizes.minAxis()];
    copy.mC = Polyhedron.mC * factors;
    copy.mE = Polyhedron.mE * sizes;
}

std::unique_ptr<btConvexHullShape> HullFeatures::MakeShape(Vec3 scale) const
{
    btConvexPolyhedron scaled = Polyhedron;
    Scale(scaled, scale);
    auto shape =
        std::make_unique<btConvexHullShape>(&scaled.m_vertices[0].x(), scaled.m_vertices.size(), sizeof(btVector3));
    shape->setMargin(0);
    // Bullet copies the polyhedron, so the local one may go.
    shape->setPolyhedralFeatures(scaled);
    return shape;
}

const HullFeatures& BoxShape::Unit()
{
    static const std::unique_ptr<HullFeatures> unit = [] {
        std::vector<Vec3> corners;
        // Each bit of `i` picks the sign on one axis: 5 gives (1, -1, 1).
        for (int i = 0; i < 8; i++)
            corners.emplace_back(i & 1 ? 1 : -1, i & 2 ? 1 : -1, i & 4 ? 1 : -1);
        return HullFeatures::Around(corners);
    }();
    return *unit;
}

BoxShape::BoxShape(Vec3 halfSize) : btBoxShape(btVector3(1, 1, 1))
{
    setMargin(0);
    btConvexPolyhedron faces = Unit().Polyhedron;
    // Must come before Resize, which writes into the polyhedron made here.
    setPolyhedralFeatures(faces);
    Resize(halfSize);
}

void BoxShape::Resize(Vec3 halfSize)
{
    setImplicitShapeDimensions(ToBullet(halfSize));
    // The unit box reaches from -1 to 1, so the half size is itself the scale.
    Unit().Scale(*m_polyhedron, halfSize);
}

} // namespace Engine
