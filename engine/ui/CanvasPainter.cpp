#include "engine/ui/CanvasPainter.h"

#include "engine/host/Application.h"
#include "engine/render/CanvasBatch.h"
#include "engine/render/Material.h"
#include "engine/render/shader/Shader.h"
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
#pragma vector _InnerMask 0 0 1e9 1e9
#pragma vector _OuterMask 0 0 1e9 1e9
#pragma vector _MaskEdges 0 0 0 0
#pragma blend alpha

float Edge(vec2 place, vec2 size, float radius)
{
    vec2 corner = abs(place) - size + radius;
    return length(max(corner, 0.0)) + min(max(corner.x, corner.y), 0.0) - radius;
}

float Inside(vec2 place, vec4 mask, vec2 edge)
{
    return clamp(-Edge(place - mask.xy, mask.zw, edge.x) / max(edge.y, 1.0), 0.0, 1.0);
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
        // Where letters are small, an outline ends within the six pixels that the texture knows around them.
        float grown = min(f.Style.x, 6.0 - soft * 0.5);
        float inside = (picture.a * 255.0 - 128.0) * (6.0 / 127.0) + grown;
        color.a *= clamp(0.5 + inside / soft, 0.0, 1.0);
    }
    else
    {
        color *= picture;
        color.a *= clamp(0.5 - edge / soft, 0.0, 1.0);
        if (f.Style.z > 0.0) color.a *= clamp(0.5 + (edge + f.Style.z) / pixel, 0.0, 1.0);
    }
#ifdef MASKED
    color.a *= Inside(f.World.xy, _InnerMask, _MaskEdges.xy) * Inside(f.World.xy, _OuterMask, _MaskEdges.zw);
#endif
    return color;
}
)";

/// Kept by the application, so that all canvases draw with them. Where the processor draws, reading a picture takes
/// more time than all the rest, and masks take a third, so whatever does without has a shader that doesn't.
class CanvasLooks
{
public:
    const std::shared_ptr<Material>& For(bool isPictured, bool isMasked) const { return looks[isPictured][isMasked]; }

private:
    static std::shared_ptr<Material> Make(const char* name, const char* definitions)
    {
        return std::make_shared<Material>(name, std::make_shared<Shader>(name, definitions + std::string(Look)));
    }

    std::shared_ptr<Material> looks[2][2] = {
        {Make("CanvasBoxes", ""), Make("MaskedCanvasBoxes", "#define MASKED\n")},
        {Make("Canvas", "#define PICTURED\n"), Make("MaskedCanvas", "#define PICTURED\n#define MASKED\n")}};
};

/// A box from this size on, in square units, is worth a draw of its own.
constexpr float LargeArea = 100 * 100;

/// Of a long list, only what its window shows is drawn.
bool IsOutside(const Graphic& graphic, const Rect& window)
{
    const auto [min, max] = graphic.Extent();
    const Box place = TransformBox(graphic.Element().LocalToWorld(), {Vec3(min, 0), Vec3(max, 0)});
    return !window.Intersects({place.Min.XY(), place.Max.XY()});
}

void SetClip(CanvasBatch& batch, const CanvasClip& clip)
{
    static const ShaderId inner("_InnerMask"), outer("_OuterMask"), edges("_MaskEdges");
    const auto place = [](const Rect& area) {
        const Vec2 center = area.Center(), half = area.Size() / 2;
        return Vec4(center.x, center.y, half.x, half.y);
    };
    const auto& [in, out] = clip.Edges;
    batch.Clip = clip == CanvasClip() ? std::optional<Rect>() : clip.Area;
    batch.SetValue(inner, place(in.Area));
    batch.SetValue(outer, place(out.Area));
    batch.SetValue(edges, Vec4(in.Radius, in.Softness, out.Radius, out.Softness));
}

} // namespace

const std::vector<std::shared_ptr<CanvasBatch>>& CanvasPainter::Paint(const CanvasWalk& walk)
{
    std::swap(groups, previous);
    const std::size_t knownCount = std::exchange(previousCount, 0);
    count = 0;
    walk.Each([&](const CanvasWalk::Item& item) {
        const Graphic& graphic = *item.Graphic;
        if (item.State.Alpha <= 0) return;
        const CanvasMesh& mesh = item.Graphic->Refresh();
        const CanvasClip& clip = item.State.Clip;
        if (mesh.Triangles.empty() || (clip != CanvasClip() && IsOutside(graphic, clip.Area))) return;
        const Vec2 size = graphic.Element().Size();
        Group& group = GroupFor(mesh, clip, size.x * size.y >= LargeArea);
        group.Pieces.push_back(
            {graphic.InstanceId(), graphic.Edition(), graphic.Element().Version(), item.State.Alpha});
        group.Sources.push_back({&mesh, &graphic.Element().LocalToWorld()});
    });

    batches.clear();
    for (std::size_t i = 0; i < count; i++)
    {
        Group& group = groups[i];
        const bool isKnown = i < knownCount;
        if (isKnown) std::swap(group.Batch, previous[i].Batch);
        if (!isKnown || !LooksAlike(group, previous[i])) Fill(group, walk.ToSheet);
        batches.push_back(group.Batch);
    }
    previousCount = count;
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
    const bool isMasked = group.Clip.Edges != CanvasClip().Edges;
    group.Batch->Material =
        group.Look ? group.Look : Application::Current().Shared<CanvasLooks>().For(group.Picture != nullptr, isMasked);
    SetClip(*group.Batch, group.Clip);
    group.Batch->SetTexture(group.Picture);
    group.Batch->Set(vertices, triangles);
}

} // namespace Engine
