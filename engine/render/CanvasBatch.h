#pragma once

#include "engine/render/CanvasVertex.h"
#include "engine/render/Renderer.h"
#include "engine/render/gl/GlGeometry.h"
#include "engine/render/shader/ShaderValues.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

namespace Engine
{

/// Triangles that controls and text draw with, in one material. The device gets them again only after a change:
///
///     batch->Set(vertices, triangles);
///     Graphics::Current().Screen = {background, batch};     // drawn over the cameras, in this order
class CanvasBatch
{
public:
    /// None draws the texture in the colours of the vertices. Its shader gets these, the texture as _BaseMap, and the
    /// Shape and Style of the vertices.
    std::shared_ptr<Engine::Material> Material;

    /// Nothing outside is drawn. In the units of the vertices.
    std::optional<Rect> Clip;

    void SetTexture(std::shared_ptr<Texture> texture);

    /// For the material's shader.
    void SetValue(ShaderId id, Vec4 value) { values.Set(id, value); }

    /// Three indices a triangle; the sides don't matter.
    void Set(std::span<const CanvasVertex> vertices, std::span<const std::uint32_t> triangles);

    bool IsEmpty() const { return triangles.empty(); }

    /// Around all vertices.
    const Box& Bounds() const { return bounds; }

    /// For drawing.
    const GlGeometry& Geometry();

    const ShaderValues& Values() const { return values; }

private:
    std::vector<CanvasVertex> vertices;
    std::vector<std::uint32_t> triangles;
    ShaderValues values;
    GlGeometry geometry;
    Box bounds;
    bool isStale = true;
};

/// Shows batches in the world, among what a camera sees through: as markers over vehicles are. Their units are those of
/// the object.
class CanvasRenderer : public Renderer
{
public:
    std::vector<std::shared_ptr<CanvasBatch>> Batches;

    Box WorldBounds() const override;

    bool HasContent() const override { return !Batches.empty(); }

protected:
    void AddTo(DrawList& list) override;

    BuiltInShader DefaultShader() const override { return BuiltInShader::Canvas; }

    std::uint64_t ShapeVersion() const override { return 0; } // controls cast no shadows
};

} // namespace Engine
