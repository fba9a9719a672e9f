#pragma once

#include "engine/core/Gradient.h"
#include "engine/render/Renderer.h"
#include "engine/render/particles/Ribbons.h"

#include <optional>
#include <vector>

namespace Engine
{

/// Draws a band through points, always with its broad side to the viewer: arcs of flight, for one. Fewer than two
/// points draw nothing. Casts no shadow.
class LineRenderer : public Renderer
{
public:
    LineRenderer() { Settings.CastsShadows = false; }

    /// In the world, or with IsLocal in the space of the object.
    std::vector<Vec3> Points;
    bool IsLocal = false;

    float Width = 0.1f;

    /// At the last point; none is the same width all along.
    std::optional<float> EndWidth;

    /// From the first point to the last.
    Gradient Colors;

    Box WorldBounds() const override;

    bool HasContent() const override { return Points.size() >= 2; }

protected:
    BuiltInShader DefaultShader() const override { return BuiltInShader::Line; }

    void AddTo(DrawList& list) override;

    std::uint64_t ShapeVersion() const override { return 0; }

private:
    Ribbons ribbons;

    BOOST_DESCRIBE_CLASS(LineRenderer, (Renderer), (Points, IsLocal, Width, EndWidth, Colors), (), ())
};

} // namespace Engine
