#include "engine/physics/internal/HullFeatures.h"

#include "engine/physics/internal/BulletTypes.h"

#include <LinearMath/btConvexHullComputer.h>
#include <vector>

namespace Engine
{

std::unique_ptr<HullFeatures> HullFeatures::Around(std::span<const Vec3> points)
{
    if (points.size() < 4) return nullptr;
    btConvexHullComputer computer;
    computer.compute(&points[0].x, sizeof(Vec3), static_cast<int>(points.size()), 0, 0);
    if (computer.vertices.size() < 4 || computer.faces.size() < 4) return nullptr;

    btConvexHullShape shape(&computer.vertices[0].x(), computer.vertices.size(), sizeof(btVector3));
    shape.setMargin(0);
    shape.initializePolyhedralFeatures();
    if (!shape.getConvexPolyhedron() || shape.getConvexPolyhedron()->m_faces.size() < 4) return nullptr;
    auto hull = std::make_unique<HullFeatures>();
    hull->Polyhedron = *shape.getConvexPolyhedron();
    return hull;
}

btConvexPolyhedron HullFeatures::Scaled(Vec3 scale) const
{
    btConvexPolyhedron scaled = Polyhedron;
    const btVector3 factors = ToBullet(scale), inverse = btVector3(1, 1, 1) / factors;
    const bool mirrored = scale.x * scale.y * scale.z < 0;
    for (int i = 0; i < scaled.m_vertices.size(); i++)
        scaled.m_vertices[i] *= factors;
    for (int i = 0; i < scaled.m_uniqueEdges.size(); i++)
        scaled.m_uniqueEdges[i] = (scaled.m_uniqueEdges[i] * factors).normalized();
    for (int i = 0; i < scaled.m_faces.size(); i++)
    {
        btFace& face = scaled.m_faces[i];
        const btVector3 normal = (btVector3(face.m_plane[0], face.m_plane[1], face.m_plane[2]) * inverse).normalized();
        for (int axis = 0; axis < 3; axis++)
            face.m_plane[axis] = normal[axis];
        face.m_plane[3] = -normal.dot(scaled.m_vertices[face.m_indices[0]]);
        if (mirrored)
            for (int first = 0, last = face.m_indices.size() - 1; first < last; first++, last--)
                face.m_indices.swap(first, last);
    }
    // What was found inside the hull still lies there: looking for it anew takes more time than any sweep.
    const btVector3 sizes = factors.absolute();
    scaled.m_localCenter *= factors;
    scaled.m_extents *= sizes;
    scaled.m_radius *= sizes[sizes.minAxis()];
    scaled.mC *= factors;
    scaled.mE *= sizes;
    return scaled;
}

std::unique_ptr<btConvexHullShape> HullFeatures::MakeShape(Vec3 scale) const
{
    btConvexPolyhedron scaled = Scaled(scale);
    auto shape =
        std::make_unique<btConvexHullShape>(&scaled.m_vertices[0].x(), scaled.m_vertices.size(), sizeof(btVector3));
    shape->setMargin(0);
    shape->setPolyhedralFeatures(scaled);
    return shape;
}

std::unique_ptr<btBoxShape> MakeBoxShape(Vec3 halfSize)
{
    static const std::unique_ptr<HullFeatures> unit = [] {
        std::vector<Vec3> corners;
        for (int i = 0; i < 8; i++)
            corners.emplace_back(i & 1 ? 1 : -1, i & 2 ? 1 : -1, i & 4 ? 1 : -1);
        return HullFeatures::Around(corners);
    }();
    auto shape = std::make_unique<btBoxShape>(ToBullet(halfSize));
    shape->setMargin(0);
    btConvexPolyhedron scaled = unit->Scaled(halfSize);
    shape->setPolyhedralFeatures(scaled);
    return shape;
}

} // namespace Engine
