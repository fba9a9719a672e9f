#pragma once

#include "engine/render/camera/CameraView.h"
#include "engine/render/shader/EngineGlsl.h"

#include <cstdint>
#include <vector>

namespace Engine
{

class CanvasBatch;
class GlGeometry;
class GraphicsStateCollection;
class Material;
class Renderer;
class ShaderValues;
enum class TextureFormat;

/// What one picture shows: renderers add their shapes, then these are sorted and drawn. Kept from frame to frame for
/// its memory.
class DrawList
{
public:
    void Begin(const CameraView& newView);

    const CameraView& View() const { return view; }

    /// Adds the shape once for each material of the renderer. `own` are values for this shape alone. What is passed
    /// here must last until it is drawn.
    void Add(const Renderer& renderer, VertexKind kind, const GlGeometry& geometry, const Matrix4& model,
             const ShaderValues* own = nullptr);

    /// Batches of one renderer stay in their order.
    void Add(const Renderer& renderer, CanvasBatch& batch, const Matrix4& model);

    void Sort();

    /// Solid things, or those that let something through, as far as they are on one of the rendering layers.
    void DrawSolid(std::uint32_t renderingLayers = ~0u) const { Draw(solid, renderingLayers); }

    void DrawTransparent(std::uint32_t renderingLayers = ~0u) const { Draw(transparent, renderingLayers); }

    /// All solid things with one material: for shadows.
    void DrawWith(Material& material) const;

    /// Notes how everything in it is drawn.
    void Record(GraphicsStateCollection& states, TextureFormat target) const;

    int Renderers() const { return renderers; }

    int Draws() const { return static_cast<int>(items.size()); }

    int Triangles() const;

private:
    struct Place
    {
        std::uint64_t Key;
        int Item; // among equals, the first one added comes first

        auto operator<=>(const Place&) const = default;
    };

    struct Item
    {
        Material* Material; // held by its renderer
        const GlGeometry* Geometry;
        const Matrix4* Model;
        const ShaderValues* Own; // of this draw alone, or null
        VertexKind Kind;
        std::uint32_t RenderingLayers;
        bool IsMirrored, ReceivesShadows;
    };

    void Draw(const std::vector<Place>& order, std::uint32_t renderingLayers) const;
    static void Draw(const Item& item, Engine::Material& material);
    void Add(const Renderer& renderer, Item item, Engine::Material* material);

    CameraView view;
    int renderers = 0;
    std::vector<Item> items;
    std::vector<Place> solid, transparent;
};

} // namespace Engine
