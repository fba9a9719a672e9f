/*
 * Holds canvas triangles until they are drawn and hands them to the draw list. Set only copies
 * data and marks it stale; Geometry uploads it when it is next asked for, which happens as
 * CanvasRenderer adds its batches to a list.
 */
#include "engine/render/CanvasBatch.h"

#include "engine/core/Errors.h"
#include "engine/render/DrawList.h"
#include "engine/scene/Transform.h"

namespace Engine
{

void CanvasBatch::SetTexture(std::shared_ptr<Texture> texture)
{
    static const ShaderId baseMap("_BaseMap");
    values.Set(baseMap, std::move(texture));
}

void CanvasBatch::Set(std::span<const CanvasVertex> newVertices, std::span<const std::uint32_t> newTriangles)
{
    // Checked before anything is assigned, so a throw leaves the old triangles and bounds in
    // place.
    for (const std::uint32_t index : newTriangles)
        if (index >= newVertices.size()) throw ArgumentOutOfRangeError("triangles", std::to_string(index));
    vertices.assign(newVertices.begin(), newVertices.end());
    triangles.assign(newTriangles.begin(), newTriangles.end());
    // Starting from Nothing keeps the origin out of the bounds unless a vertex is there.
    bounds = vertices.empty() ? Box{} : Box::Nothing();
    for (const CanvasVertex& vertex : vertices)
        bounds.Encapsulate(vertex.Position);
    isStale = true;
}

const GlGeometry& CanvasBatch::Geometry()
{
    if (isStale || !geometry) geometry.Set(vertices, triangles);
    isStale = false;
    return geometry;
}

Box CanvasRenderer::WorldBounds() const
{
    Box all = Box::Nothing();
    for (const std::shared_ptr<CanvasBatch>& batch : Batches)
        if (!batch->IsEmpty()) all.Encapsulate(batch->Bounds());
    // Without triangles in a batch there is nothing to transform, so the result is a plain empty
    // box.
    return all.IsNothing() ? Box{} : TransformBox(GetTransform().LocalToWorld(), all);
}

void CanvasRenderer::AddTo(DrawList& list)
{
    for (const std::shared_ptr<CanvasBatch>& batch : Batches)
        if (!batch->IsEmpty()) list.Add(*this, *batch, GetTransform().LocalToWorld());
}

} // namespace Engine
