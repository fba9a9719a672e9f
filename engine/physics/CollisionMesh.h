#pragma once

#include "engine/core/Math.h"

#include <memory>

namespace Engine
{

class MeshData;
class MeshTree;
struct HullFeatures;

/// The solid form of sealed mesh data, for MeshColliders: the surface itself, or its convex hull. It reads the data in
/// place and keeps it alive.
class CollisionMesh
{
public:
    /// Callable in jobs, also while the world steps. The result is remembered as long as the data lives, so a collider
    /// that is given baked data costs nothing.
    static std::shared_ptr<const CollisionMesh> Bake(const std::shared_ptr<const MeshData>& data, bool convex);
    static bool IsBaked(const MeshData& data, bool convex);

    ~CollisionMesh();

    /// Exactly one of the two is there; none when the mesh has no solid form.
    const MeshTree* Surface() const { return surface.get(); }

    const HullFeatures* Hull() const { return hull.get(); }

private:
    CollisionMesh(const MeshData& data, bool convex);

    std::unique_ptr<const MeshTree> surface;
    std::unique_ptr<const HullFeatures> hull;
};

} // namespace Engine
