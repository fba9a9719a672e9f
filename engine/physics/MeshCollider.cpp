/*
 * Gives a collider its shape from a mesh, either as the convex hull or as the surface, out of the
 * form that CollisionMesh::Bake remembers with the mesh data.
 */
#include "engine/physics/MeshCollider.h"

#include "engine/core/Log.h"
#include "engine/physics/Physics.h"
#include "engine/physics/internal/HullFeatures.h"
#include "engine/physics/internal/MeshShape.h"
#include "engine/physics/internal/PhysicsWorld.h"
#include "engine/render/Mesh.h"

namespace Engine
{

void MeshCollider::SetMesh(std::shared_ptr<Mesh> value)
{
    // Unlike SetConvex this has no test for an equal value, so setting the same mesh again also
    // asks for a new shape.
    mesh = std::move(value);
    ShapeChanged();
}

void MeshCollider::SetConvex(bool value)
{
    if (convex == value) return;
    convex = value;
    ShapeChanged();
}

std::unique_ptr<btCollisionShape> MeshCollider::MakeShape(Vec3 scale, bool moves, Vec3& center) const
{
    // One zero in the scale is enough to make the product 0: a mesh flattened to (1, 0, 1) has no
    // shape.
    if (!mesh || scale.x * scale.y * scale.z == 0) return nullptr;
    const std::shared_ptr<const MeshData> data = mesh->Data();
    if (!data)
    {
        Log::Error("The mesh \"" + mesh->Name() + "\" can't be collided with, because it has no data left to read.",
                   this);
        return nullptr;
    }
    if (moves && !convex && !Physics::Current().world->WasWarned(*this))
        Log::Warning("A trigger or a moving body can't use a concave mesh; it counts as its hull.", this);
    const auto baked = CollisionMesh::Bake(data, convex || moves);
    if (const HullFeatures* hull = baked->Hull())
    {
        center = hull->Center * scale;
        return hull->MakeShape(scale);
    }
    // With neither hull nor surface the result is null, and the collider has no shape.
    if (baked->Surface()) return std::make_unique<MeshShape>(baked, scale);
    return nullptr;
}

} // namespace Engine
