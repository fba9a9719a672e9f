/*
 * Turns the points of a line into ribbon triangles for the draw list, and gives the box around
 * them.
 */
#include "engine/render/particles/LineRenderer.h"

#include "engine/render/DrawList.h"
#include "engine/scene/Transform.h"

namespace Engine
{

Box LineRenderer::WorldBounds() const
{
    if (Points.empty()) return {};
    Box bounds = Box::Nothing();
    for (const Vec3 point : Points)
        bounds.Encapsulate(point);
    if (IsLocal) bounds = TransformBox(GetTransform().LocalToWorld(), bounds);
    // The band may turn to any side, so half its greater width is added all round: widths 0.1 and
    // 0.4 give 0.2.
    const Vec3 reach(std::max(Width, EndWidth.value_or(0)) / 2);
    return {bounds.Min - reach, bounds.Max + reach};
}

void LineRenderer::AddTo(DrawList& list)
{
    static const Matrix4 world;
    // Rebuilt at each call, so changed points need no notice.
    ribbons.Clear();
    ribbons.Add(Points, Width, EndWidth.value_or(Width), Colors);
    list.Add(*this, VertexKind::Ribbons, ribbons.Upload(), IsLocal ? GetTransform().LocalToWorld() : world);
}

} // namespace Engine
