/*
 * Builds the triangles of boxes, lines, pictures and letters by appending to shared lists of
 * vertices and indices. Most shapes go through AddQuad, while AddPart cuts a polygon and makes a
 * fan of it. Round corners and soft edges are not made of triangles: each vertex carries its place
 * within the shape and a style, from which the canvas's shader works out the distance to the edge.
 * Texture has to be set before AddLetter, which reads its size.
 */
#include "engine/ui/CanvasMesh.h"

#include "engine/render/Texture.h"

namespace Engine
{

namespace
{

// What the last number of a vertex's style means to the canvas's shader.
constexpr float Plain = 0, Pictured = 1, Lettered = 2;

/// What lies to the right of an edge, or to its left with -1 for `side`.
std::vector<CanvasMesh::Corner> CutLeftOf(float edge, float side, const std::vector<CanvasMesh::Corner>& corners)
{
    std::vector<CanvasMesh::Corner> kept;
    for (std::size_t i = 0; i < corners.size(); i++)
    {
        // The last corner is joined to the first, so the closing side is cut like the others.
        const CanvasMesh::Corner &a = corners[i], &b = corners[(i + 1) % corners.size()];
        const float insideA = (a.Place.x - edge) * side, insideB = (b.Place.x - edge) * side;
        if (insideA >= 0) kept.push_back(a);
        if ((insideA < 0) == (insideB < 0)) continue;
        // One end is inside and the other outside, so the divisor can't be 0. With the edge at 3,
        // a at 2 and b at 6, the distances are -1 and 3, and the share is 0.25, which lands on 3.
        const float share = insideA / (insideA - insideB);
        kept.push_back({Lerp(a.Place, b.Place, share), Lerp(a.Color, b.Color, share)});
    }
    return kept;
}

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
    // Half the size is passed without the margin, so the shader still finds the edge where the box
    // ends: a width of 10 with a softness of 4 gets a margin of 3 and a quad 16 wide, but half
    // stays 5.
    AddQuad({place.Min - margin, place.Max + margin}, {}, ToColor32(top + beyond), ToColor32(bottom - beyond),
            {look.Radius, look.Softness, look.Border, Plain}, place.Size() / 2);
}

void CanvasMesh::AddLine(Vec2 from, Vec2 to, float width, Color color)
{
    const float length = Length(to - from);
    // A line without length has no direction, so any will do; its box is then as wide as high and
    // fully rounded, which makes a dot.
    const Vec2 along = length > 0 ? (to - from) / length : Vec2(1, 0), across(-along.y, along.x);
    const std::size_t first = Vertices.size();
    AddBox({Vec2(-width / 2), {length + width / 2, width / 2}}, color, {.Radius = width / 2});
    for (std::size_t i = first; i < Vertices.size(); i++)
    {
        const Vec3 flat = Vertices[i].Position;
        // Only positions are turned. Shape stays as it was for the flat box, so the round ends are
        // still measured along the line and across it. From (0, 0) to (0, 10), a flat (10, 1)
        // becomes (-1, 10).
        Vertices[i].Position = Vec3(from + along * flat.x + across * flat.y, 0);
    }
}

void CanvasMesh::AddPicture(const Rect& place, const Rect& part, Color color, float radius)
{
    const Color32 shade = ToColor32(color);
    AddQuad(place, part, shade, shade, {radius, 0, 0, Pictured}, place.Size() / 2);
}

void CanvasMesh::AddPart(const Rect& box, float radius, std::vector<Corner> corners)
{
    // Only left and right are cut here. What reaches above, below or into the round corners is
    // hidden by the shader, because Shape is measured from the middle of the whole box.
    corners = CutLeftOf(box.Min.x, 1, CutLeftOf(box.Max.x, -1, corners));
    const auto first = static_cast<std::uint32_t>(Vertices.size());
    const Vec2 center = box.Center(), half = box.Size() / 2;
    for (const Corner& corner : corners)
        Vertices.push_back({Vec3(corner.Place, 0),
                            {},
                            ToColor32(corner.Color),
                            Vec4(corner.Place.x - center.x, corner.Place.y - center.y, half.x, half.y),
                            {radius, 0, 0, Plain}});
    // A fan around the first corner covers the shape only because it is convex, and cutting keeps
    // it so. Five corners give three triangles; fewer than three give none.
    for (std::uint32_t i = 2; i < corners.size(); i++)
        Triangles.insert(Triangles.end(), {first, first + i - 1, first + i});
}

void CanvasMesh::AddLetter(const Rect& place, const Rect& part, Color color, float grow, float softness)
{
    const Color32 shade = ToColor32(color);
    const Vec2 pixels = Texture ? Vec2(IVec2(Texture->Width(), Texture->Height())) : Vec2(1);
    const std::size_t first = Vertices.size();
    AddQuad(place, part, shade, shade, {grow, softness, 0, Lettered}, {});
    // Replaces the place that AddQuad stored with one in pixels of the texture, the unit of `grow`
    // and `softness`: 0.25 across a width of 512 becomes 128.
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
    // Indices count from the vertices already there, so a second quad uses 4, 5, 6 and 4, 6, 7.
    Triangles.insert(Triangles.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
}

void CanvasMesh::Clear()
{
    Vertices.clear();
    Triangles.clear();
    // Texture and material go as well, so whoever draws has to set them anew each time.
    Texture = nullptr;
    Material = nullptr;
}

} // namespace Engine
