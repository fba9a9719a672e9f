#pragma once

#include "engine/physics/CollisionMesh.h"
#include "engine/physics/internal/BulletTypes.h"
#include "engine/physics/internal/MeshTree.h"

namespace Engine
{

/// A thin view of a baked surface with a size of its own. Its space is that of the collider's object without its scale.
class MeshShape final : public btConcaveShape
{
public:
    MeshShape(std::shared_ptr<const CollisionMesh> mesh, Vec3 scale);

    Triangle At(int triangle) const
    {
        const Triangle corners = mesh->Surface()->At(triangle);
        if (mirrored) return {corners.A * scale, corners.C * scale, corners.B * scale};
        return {corners.A * scale, corners.B * scale, corners.C * scale};
    }

    /// visit(triangle, corners) for each one near the box, until it says false.
    template <class Visit>
    void InBox(const Box& box, Visit visit) const
    {
        const Vec3 a = box.Min * inverse, b = box.Max * inverse;
        mesh->Surface()->InBox(Box{Min(a, b), Max(a, b)}, [&](int triangle) { return visit(triangle, At(triangle)); });
    }

    /// visit(triangle, corners) for each one near the way of a box of half size `half`; see MeshTree::Along.
    template <class Visit>
    void Along(Vec3 from, Vec3 way, Vec3 half, float& reach, Visit visit) const
    {
        mesh->Surface()->Along(from * inverse, way * inverse, Abs(half * inverse), reach, [&](int triangle) {
            visit(triangle, At(triangle));
            return true;
        });
    }

    /// visit(corners) for those that may lie nearer to the point than the root of `distance2`; see MeshTree::Near.
    template <class Visit>
    void Nearest(Vec3 point, float& distance2, Visit visit) const
    {
        // An uneven scale bends the tree's distances: it looks as far as the smallest factor asks for.
        const float most = std::max({std::abs(inverse.x), std::abs(inverse.y), std::abs(inverse.z)});
        float treeDistance2 = std::numeric_limits<float>::max();
        mesh->Surface()->Near(point * inverse, treeDistance2, [&](int triangle) {
            visit(At(triangle));
            treeDistance2 = distance2 * most * most;
            return true;
        });
    }

    void processAllTriangles(btTriangleCallback* callback, const btVector3& min, const btVector3& max) const override;
    void getAabb(const btTransform& pose, btVector3& min, btVector3& max) const override;

    void setLocalScaling(const btVector3&) override {}

    const btVector3& getLocalScaling() const override { return one; }

    void calculateLocalInertia(btScalar, btVector3& inertia) const override { inertia.setZero(); }

    const char* getName() const override { return "Mesh"; }

private:
    std::shared_ptr<const CollisionMesh> mesh;
    Vec3 scale, inverse;
    bool mirrored;
    btVector3 one = btVector3(1, 1, 1);
};

} // namespace Engine
