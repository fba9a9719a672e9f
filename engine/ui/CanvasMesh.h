#pragma once

#include "engine/render/CanvasVertex.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace Engine
{

class Material;
class Texture;

/// How a box looks; measures in the element's units.
struct BoxLook
{
    float Radius = 0;   // of its corners
    float Border = 0;   // 0 fills it, otherwise only a frame of this width is drawn, inside the edge
    float Softness = 0; // over how much the edge fades, as in a shadow
};

/// The triangles of one element, in its own space. Components that implement IMeshEffect may edit them.
class CanvasMesh
{
public:
    std::vector<CanvasVertex> Vertices;
    std::vector<std::uint32_t> Triangles;

    /// What pictures are cut from; boxes and letters need none.
    std::shared_ptr<Engine::Texture> Texture;

    /// In place of the canvas's own; it gets vertices, texture and colour as they stand.
    std::shared_ptr<Engine::Material> Material;

    /// One colour, or one for the top and one for the bottom.
    void AddBox(const Rect& place, Color color, const BoxLook& look = {});
    void AddBox(const Rect& place, Color top, Color bottom, const BoxLook& look);

    /// With round ends, so that lines of one opaque colour join to curves.
    void AddLine(Vec2 from, Vec2 to, float width, Color color);

    /// The part of the texture, with round corners if asked.
    void AddPicture(const Rect& place, const Rect& part, Color color, float radius = 0);

    struct Corner
    {
        Vec2 Place;
        Engine::Color Color;
    };

    /// What lies of a convex shape between the left and the right edge of a box, without the box's round corners.
    void AddPart(const Rect& box, float radius, std::vector<Corner> corners);

    /// A distance field that lies in the texture's opacity. `grow` widens the shape and `softness` fades its edge, both
    /// in pixels of the texture.
    void AddLetter(const Rect& place, const Rect& part, Color color, float grow = 0, float softness = 0);

    void Clear();

private:
    void AddQuad(const Rect& place, const Rect& part, Color32 top, Color32 bottom, Vec4 style, Vec2 middle);
};

/// Beside a graphic on the same element: changes its triangles before they are drawn.
class IMeshEffect
{
public:
    virtual void Edit(CanvasMesh& mesh) = 0;

protected:
    ~IMeshEffect() = default;
};

} // namespace Engine
