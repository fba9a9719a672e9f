/*
 * Draws the mesh that a MeshFilter on the same object names. All methods go through FindMesh, so a
 * mesh exchanged in the filter shows up at once, and the world bounds are worked out again only
 * when ShapeVersion has changed.
 */
#include "engine/render/MeshRenderer.h"

#include "engine/render/DrawList.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace Engine
{

Mesh* MeshRenderer::FindMesh() const
{
    if (!filter) filter = Get<MeshFilter>();
    const MeshFilter* found = filter.Get();
    return found ? found->Mesh.get() : nullptr;
}

bool MeshRenderer::HasContent() const
{
    const Mesh* mesh = FindMesh();
    return mesh && !mesh->IsEmpty();
}

std::uint64_t MeshRenderer::ShapeVersion() const
{
    const Mesh* mesh = FindMesh();
    // The mesh's version takes the upper half: 3 with a transform at 5 gives 0x300000005. No mesh
    // gives 0.
    return mesh ? std::uint64_t{mesh->Version()} << 32 | GetTransform().Version() : 0;
}

Box MeshRenderer::WorldBounds() const
{
    const std::uint64_t version = ShapeVersion();
    if (version != boundsVersion)
    {
        const Mesh* mesh = FindMesh();
        bounds = mesh ? TransformBox(GetTransform().LocalToWorld(), mesh->Bounds()) : Box{};
        boundsVersion = version;
    }
    return bounds;
}

void MeshRenderer::AddTo(DrawList& list)
{
    // Requires a mesh, which HasContent tells.
    Mesh& mesh = *FindMesh();
    list.Add(*this, mesh.IsVoxels() ? VertexKind::Voxels : VertexKind::Mesh, mesh.Geometry(),
             GetTransform().LocalToWorld());
}

} // namespace Engine
