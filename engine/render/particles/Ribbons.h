#pragma once

#include "engine/core/Math.h"
#include "engine/render/gl/GlGeometry.h"

#include <cstdint>
#include <span>
#include <vector>

namespace Engine
{

struct Gradient;

/// Bands through points that turn their broad side to the viewer by themselves. Kept for their memory: clear, add,
/// draw.
class Ribbons
{
public:
    void Clear();

    void Add(std::span<const Vec3> points, float width, float endWidth, const Gradient& colors);

    /// Brings what was added to the device, for drawing.
    const GlGeometry& Upload();

private:
    std::vector<RibbonVertex> vertices;
    std::vector<std::uint32_t> triangles;
    GlGeometry geometry;
};

} // namespace Engine
