#include "engine/ui/CanvasPainter.h"

#include "engine/host/Application.h"
#include "engine/render/CanvasBatch.h"
#include "engine/render/Material.h"
#include "engine/render/Shader.h"
#include "engine/ui/Graphic.h"

#include <algorithm>

namespace Engine
{

namespace
{

/// So few that one changed text costs little, so many that there are few draws.
constexpr std::size_t MostPieces = 100;

// Boxes are drawn by their distance from the edge: Shape holds the place from the middle and half the size, Style the
// radius of the corners, how soft the edge is, the width of a border, and 1 where there is a picture. For letters the
// last one is 2: the texture's opacity tells how far the edge is, Shape holds the place in it in pixels, and Style
// begins with how far the letter grows.
constexpr std::string_view Look = R"(
#pragma texture _BaseMap white
#pragma vector _ClipArea 0 0 1e9 1e9
#pragma vector _ClipEdge 0 0 0 0
#pragma blend alpha

float Edge(vec2 place, vec2 size, float radius)
{
    vec2 corner = abs(place) - size + radius;
    return length(max(corner, 0.0)) + min(max(corner.x, corner.y), 0.0) - radius;
}

vec4 Surface(Fragment f)
{
    vec4 color = f.Color;
    float edge = Edge(f.Shape.xy, f.Shape.zw, min(f.Style.x, min(f.Shape.z, f.Shape.w)));
    float pixel = max(fwidth(f.Shape.x), fwidth(f.Shape.y));
    float soft = max(f.Style.y, pixel);
#ifdef PICTURED
    vec4 picture = f.Style.w > 0.5 ? texture(_BaseMap, f.Coordinates) : vec4(1.0);
#else
    const vec4 picture = vec4(1.0);
#endif
    if (f.Style.w > 1.5)
    {
        float inside = (picture.a * 255.0 - 128.0) * (6.0 / 127.0) + f.Style.x;
        color.a *= clamp(0.5 + inside / soft, 0.0, 1.0);
    }
    else
    {
        color *= picture;
        color.a *= clamp(0.5 - edge / soft, 0.0, 1.0);
        if (f.Style.z > 0.0) color.a *= clamp(0.5 + (edge + f.Style.z) / pixel, 0.0, 1.0);
    }
    float clip = Edge(f.World.xy - _ClipArea.xy, _ClipArea.zw, _ClipEdge.x);
    color.a *= clamp(-clip / max(_ClipEdge.y, 1.0), 0.0, 1.0);
    return color;
}
)";

/// Kept by the application, so that all canvases draw with them. Where the processor draws, reading a picture takes
/// more time than all the rest, so large boxes have a shader that doesn't.
struct CanvasLooks
{
    std::shared_ptr<Material> Pictured = Make("Canvas", "#define PICTURED\n");
    std::shared_ptr<Material> Plain = Make("CanvasBoxes", "");

    static std::shared_ptr<Material> Make(const char* name, const char* definition)
    {
        return std::make_shared<Material>(name, std::make_shared<Shader>(name, definition + std::string(Look)));
    }
};

/// A box from this size on, in square units, is worth a draw of its own.
constexpr float LargeArea = 100 * 100;

void SetClip(CanvasBatch& batch, const CanvasClip& clip)
{
    static const ShaderId area("_ClipArea"), edge("_ClipEdge");
    const bool isWhole = clip == CanvasClip();
    batch.Clip = isWhole ? std::optional<Rect>() : clip.Area;
    const Vec2 center = clip.Area.Center(), half = clip.Area.Size() / 2;
    const bool isPlain = clip.Radius <= 0 && clip.Softness <= 0;
    batch.SetValue(area, isPlain ? Vec4(0, 0, 1e9f, 1e9f) : Vec4(center.x, center.y, half.x, half.y));
    batch.SetValue(edge, Vec4(clip.Radius, clip.Softness, 0, 0));
}

} // namespace

const std::vector<std::shared_ptr<CanvasBatch>>& CanvasPainter::Paint(const CanvasWalk& walk)
{
    std::swap(groups, previous);
    previousCount = std::exchange(count, 0);
    walk.Each([&](const CanvasWalk::Item& item) {
        const Graphic& graphic = *item.Graphic;
        if (item.State.Alpha <= 0) return;
        const CanvasMesh& mesh = item.Graphic->Refresh();
        if (mesh.Triangles.empty()) return;
        const Vec2 size = graphic.Element().Size();
        Group& group = GroupFor(mesh, item.State.Clip, size.x * size.y >= LargeArea);
        group.Pieces.push_back(
            {graphic.InstanceId(), graphic.Edition(), graphic.Element().Version(), item.State.Alpha});
        group.Sources.push_back({&mesh, &graphic.Element().LocalToWorld()});
    });

    batches.clear();
    for (std::size_t i = 0; i < count; i++)
    {
        Group& group = groups[i];
        const bool isKnown = i < previousCount;
        if (isKnown) std::swap(group.Batch, previous[i].Batch);
        if (!isKnown || !LooksAlike(group, previous[i])) Fill(group, walk.ToSheet);
        batches.push_back(group.Batch);
    }
    return batches;
}

CanvasPainter::Group& CanvasPainter::GroupFor(const CanvasMesh& mesh, const CanvasClip& clip, bool isLarge)
{
    const bool isPlain = isLarge && !mesh.Texture;
    Group* last = count ? &groups[count - 1] : nullptr;
    const bool fits = last && last->Pieces.size() < MostPieces && last->Clip == clip && last->Look == mesh.Material &&
                      (!mesh.Texture || !last->Picture || mesh.Texture == last->Picture) &&
                      !(isPlain && last->Picture) && !(mesh.Texture && last->IsPlain);
    if (!fits)
    {
        if (count == groups.size()) groups.emplace_back();
        last = &groups[count++];
        last->Pieces.clear();
        last->Sources.clear();
        last->Picture = nullptr;
        last->IsPlain = false;
        last->Look = mesh.Material;
        last->Clip = clip;
    }
    if (mesh.Texture) last->Picture = mesh.Texture;
    last->IsPlain |= isPlain;
    return *last;
}

bool CanvasPainter::LooksAlike(const Group& a, const Group& b)
{
    return a.Picture == b.Picture && a.Look == b.Look && a.Clip == b.Clip && a.Pieces == b.Pieces;
}

void CanvasPainter::Fill(Group& group, const Matrix4& toSheet)
{
    vertices.clear();
    triangles.clear();
    for (std::size_t i = 0; i < group.Pieces.size(); i++)
    {
        const auto first = static_cast<std::uint32_t>(vertices.size());
        const Matrix4 place = toSheet * *group.Sources[i].Place;
        const float alpha = group.Pieces[i].Alpha;
        for (CanvasVertex vertex : group.Sources[i].Mesh->Vertices)
        {
            vertex.Position = TransformPoint(place, vertex.Position);
            vertex.Color.a = static_cast<std::uint8_t>(static_cast<float>(vertex.Color.a) * alpha + 0.5f);
            vertices.push_back(vertex);
        }
        for (const std::uint32_t index : group.Sources[i].Mesh->Triangles)
            triangles.push_back(first + index);
    }
    if (!group.Batch) group.Batch = std::make_shared<CanvasBatch>();
    const CanvasLooks& looks = Application::Current().Shared<CanvasLooks>();
    group.Batch->Material = group.Look ? group.Look : group.Picture ? looks.Pictured : looks.Plain;
    SetClip(*group.Batch, group.Clip);
    group.Batch->SetTexture(group.Picture);
    group.Batch->Set(vertices, triangles);
}

} // namespace Engine
