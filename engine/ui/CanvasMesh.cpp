#include "engine/ui/CanvasMesh.h"

#include "engine/render/Texture.h"

namespace Engine
{

namespace
{

// What the last number of a vertex's style means to the canvas's shader.
constexpr float Plain = 0, Pictured = 1, Lettered = 2;

} // namespace

void CanvasMesh::AddBox(const Rect& place, Color color, const BoxLook& look)
{
    AddBox(place, color, color, look);
}

void CanvasMesh::AddBox(const Rect& place, Color top, Color bottom, const BoxLook& look)
{
    if (top.a <= 0 && bottom.a <= 0) return; // there only to be touched
    // The edge fades half inside, half outside, and even a hard one needs a pixel for that.
    const Vec2 margin(look.Softness / 2 + 1);
    const Vec2 size = place.Size() + margin * 2;
    const float share = size.y > 0 ? margin.y / size.y : 0;
    const Color beyond = (top - bottom) * share; // the colours are those of the box's own edges
    AddQuad({place.Min - margin, place.Max + margin}, {}, ToColor32(top + beyond), ToColor32(bottom - beyond),
            {look.Radius, look.Softness, look.Border, Plain}, place.Size() / 2);
}

void CanvasMesh::AddPicture(const Rect& place, const Rect& part, Color color, float radius)
{
    const Color32 shade = ToColor32(color);
    AddQuad(place, part, shade, shade, {radius, 0, 0, Pictured}, place.Size() / 2);
}

void CanvasMesh::AddLetter(const Rect& place, const Rect& part, Color color, float grow, float softness)
{
    const Color32 shade = ToColor32(color);
    const Vec2 pixels = Texture ? Vec2(IVec2(Texture->Width(), Texture->Height())) : Vec2(1);
    const std::size_t first = Vertices.size();
    AddQuad(place, part, shade, shade, {grow, softness, 0, Lettered}, {});
    for (std::size_t i = first; i < Vertices.size(); i++)
        Vertices[i].Shape = Vec4(Vertices[i].Coordinates.x * pixels.x, Vertices[i].Coordinates.y * pixels.y, 0, 0);
}

void CanvasMesh::AddQuad(const Rect& place, const Rect& part, Color32 top, Color32 bottom, Vec4 style, Vec2 half)
{
    const auto first = static_cast<std::uint32_t>(Vertices.size());
    const Vec2 center = place.Center();
    for (int corner = 0; corner < 4; corner++) // from the bottom left clockwise
    {
        const bool isRight = corner >= 2, isTop = corner == 1 || corner == 2;
        const Vec2 point(isRight ? place.Max.x : place.Min.x, isTop ? place.Max.y : place.Min.y);
        const Vec2 picture(isRight ? part.Max.x : part.Min.x, isTop ? part.Max.y : part.Min.y);
        Vertices.push_back({Vec3(point, 0), picture, isTop ? top : bottom,
                            Vec4(point.x - center.x, point.y - center.y, half.x, half.y), style});
    }
    Triangles.insert(Triangles.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
}

void CanvasMesh::Clear()
{
    Vertices.clear();
    Triangles.clear();
    Texture = nullptr;
    Material = nullptr;
}

} // namespace Engine
