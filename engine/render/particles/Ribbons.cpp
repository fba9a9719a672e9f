/*
 * Builds bands as pairs of vertices that share a point and differ in the sign of their half width;
 * the ribbon vertex shader moves them apart, so the points need no view here. Bands gather in the
 * same lists until Clear.
 */
#include "engine/render/particles/Ribbons.h"

#include "engine/core/Gradient.h"

namespace Engine
{

void Ribbons::Clear()
{
    vertices.clear();
    triangles.clear();
}

void Ribbons::Add(std::span<const Vec3> points, float width, float endWidth, const Gradient& colors)
{
    const std::size_t count = points.size();
    if (count < 2) return;
    const auto first = static_cast<std::uint32_t>(vertices.size());
    for (std::size_t i = 0; i < count; i++)
    {
        const Vec3 before = i > 0 ? NormalizeOrZero(points[i] - points[i - 1]) : Vec3();
        const Vec3 after = i + 1 < count ? NormalizeOrZero(points[i + 1] - points[i]) : Vec3();
        // An end has one neighbour and takes its direction alone, since the missing one counts as
        // zero.
        const Vec3 along = NormalizeOrZero(before + after);
        const float part = static_cast<float>(i) / static_cast<float>(count - 1);
        const float side = Lerp(width, endWidth, part) / 2;
        const Color32 color = ToColor32(colors.Evaluate(part));
        vertices.push_back({points[i], {part, 0}, color, along, -side});
        vertices.push_back({points[i], {part, 1}, color, along, side});
    }
    // Starting at `first` keeps bands apart. Three points give vertices 0 to 5 and two quads, at
    // corners 0 and 2.
    for (std::uint32_t corner = first; corner + 2 < vertices.size(); corner += 2)
        for (const std::uint32_t next : {0u, 1u, 2u, 2u, 1u, 3u})
            triangles.push_back(corner + next);
}

const GlGeometry& Ribbons::Upload()
{
    geometry.Set(vertices, triangles);
    return geometry;
}

} // namespace Engine
