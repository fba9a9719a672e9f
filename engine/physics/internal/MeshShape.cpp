/*
 * Shows a baked surface to Bullet at a size of its own. Lookups go through the unscaled tree, and
 * the triangles and bounds are scaled on their way out.
 */
#include "engine/physics/internal/MeshShape.h"

namespace Engine
{

MeshShape::MeshShape(std::shared_ptr<const CollisionMesh> mesh, Vec3 scale)
    : mesh(std::move(mesh)), scale(scale), inverse(Vec3(1) / scale), mirrored(scale.x * scale.y * scale.z < 0)
{
    m_shapeType = FAST_CONCAVE_MESH_PROXYTYPE; // Bullet takes the type for shapes of our own for a distance field
}

void MeshShape::processAllTriangles(btTriangleCallback* callback, const btVector3& min, const btVector3& max) const
{
    InBox(Box{FromBullet(min), FromBullet(max)}, [&](int triangle, const Triangle& corners) {
        btVector3 points[3] = {ToBullet(corners.A), ToBullet(corners.B), ToBullet(corners.C)};
        callback->processTriangle(points, 0, triangle);
        return true;
    });
}

void MeshShape::getAabb(const btTransform& pose, btVector3& min, btVector3& max) const
{
    const Box& bounds = mesh->Surface()->Bounds();
    // A negative factor swaps the ends: 1 to 3 times -2 gives -2 to -6, so they are sorted again
    // below.
    const Vec3 a = bounds.Min * scale, b = bounds.Max * scale;
    btTransformAabb(ToBullet(Min(a, b)), ToBullet(Max(a, b)), 0, pose, min, max);
}

} // namespace Engine
