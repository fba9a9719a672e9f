#pragma once

#include "engine/physics/Collider.h"

namespace Engine
{

class Mesh;

/// The surface of a mesh, solid from outside; or its convex hull, which is all that a trigger or a body moved by forces
/// can use. A mesh whose data was baked before (CollisionMesh::Bake) costs nothing.
class MeshCollider : public Collider
{
public:
    const std::shared_ptr<Mesh>& GetMesh() const { return mesh; }

    bool IsConvex() const { return convex; }

    void SetMesh(std::shared_ptr<Mesh> value);
    void SetConvex(bool value);

protected:
    std::unique_ptr<btCollisionShape> MakeShape(Vec3 scale, bool moves, Vec3& center) const override;

private:
    std::shared_ptr<Mesh> mesh;
    bool convex = false;

    BOOST_DESCRIBE_CLASS(MeshCollider, (Collider), (), (), (mesh, convex))
};

} // namespace Engine
