/*
 * Collects what one camera view draws, orders it and sends it to the device. Begin empties the
 * list, the Add overloads make one item for each material and a sort key for it, and Sort must run
 * before Draw for the order to hold. Items keep plain pointers to geometry, matrix, values and
 * material, so these must outlive the last use of the list.
 */
#include "engine/render/DrawList.h"

#include "engine/render/CanvasBatch.h"
#include "engine/render/Graphics.h"
#include "engine/render/Renderer.h"
#include "engine/render/gl/GlGeometry.h"
#include "engine/render/shader/GraphicsStates.h"
#include "engine/render/shader/Shader.h"
#include "engine/render/shader/ShaderProgram.h"

#include <algorithm>
#include <bit>

namespace Engine
{

namespace
{

/// Sorts like the float itself.
std::uint32_t Sortable(float value)
{
    // Negative floats grow in bits as they fall in value, so all their bits are flipped; others
    // get the top bit to come after them. -2, -1 and 1 become 0x3FFFFFFF, 0x407FFFFF and
    // 0xBF800000.
    const auto bits = std::bit_cast<std::uint32_t>(value);
    return bits & 0x80000000u ? ~bits : bits | 0x80000000u;
}

std::uint64_t Sortable16(int value)
{
    // Clamping keeps the value in 16 bits, so it can't spill into the neighbouring part of the
    // key. -1 becomes 32767 and 0 becomes 32768.
    return static_cast<std::uint64_t>(std::clamp(value, -32768, 32767) + 32768);
}

} // namespace

void DrawList::Begin(const CameraView& newView)
{
    view = newView;
    items.clear();
    renderers = 0;
    solid.clear();
    transparent.clear();
}

void DrawList::Add(const Renderer& renderer, VertexKind kind, const GlGeometry& geometry, const Matrix4& model,
                   const ShaderValues* own)
{
    // A negative determinant means that the matrix mirrors, which turns the winding of the
    // triangles around.
    const Item item{
        .Geometry = &geometry, .Model = &model, .Own = own, .Kind = kind, .IsMirrored = Determinant(model) < 0};
    renderers++;
    if (renderer.Materials.empty()) Add(renderer, item, nullptr);
    // The whole geometry is drawn once with each material.
    for (const std::shared_ptr<Engine::Material>& material : renderer.Materials)
        Add(renderer, item, material.get());
}

void DrawList::Add(const Renderer& renderer, CanvasBatch& batch, const Matrix4& model)
{
    const Item item{.Geometry = &batch.Geometry(), .Model = &model, .Own = &batch.Values(), .Kind = VertexKind::Canvas};
    Add(renderer, item, batch.Material.get());
}

void DrawList::Add(const Renderer& renderer, Item item, Engine::Material* material)
{
    if (!material) material = Graphics::Current().Plain(renderer.DefaultShader()).get();
    const RendererSettings& settings = renderer.Settings;
    item.Material = material;
    item.RenderingLayers = settings.RenderingLayers;
    item.ReceivesShadows = settings.ReceivesShadows;
    // An index rather than a pointer, since `items` may move its contents as it grows.
    const int number = static_cast<int>(items.size());
    items.push_back(item);

    const Vec3 middle = renderer.WorldBounds().Center();
    // Depth along the view direction, taken at the middle of the bounds, not the straight distance
    // to the camera.
    const std::uint64_t distance = Sortable(Dot(middle - view.Position, view.Forward()));
    // The layer fills the top 16 bits, the order the next 16 and the depth the low 32. Subtracting
    // the depth from the largest value turns it around, so far items get smaller keys. A material
    // without a shader counts as solid.
    if (material->Shader && material->Shader->IsTransparent()) // by layer, by order, then from far to near
        transparent.push_back({Sortable16(settings.SortingLayer) << 48 | Sortable16(settings.SortingOrder) << 32 |
                                   (0xffffffffu - distance),
                               number});
    else // equal materials together, near ones first
        solid.push_back({static_cast<std::uint64_t>(material->InstanceId()) << 32 | distance, number});
}

void DrawList::Sort()
{
    std::ranges::sort(solid);
    std::ranges::sort(transparent);
}

void DrawList::Draw(const std::vector<Place>& order, std::uint32_t renderingLayers) const
{
    for (const Place& place : order)
    {
        const Item& item = items[static_cast<std::size_t>(place.Item)];
        if (item.RenderingLayers & renderingLayers) Draw(item, *item.Material);
    }
}

void DrawList::DrawWith(Engine::Material& material) const
{
    // Takes solid items only, whatever their rendering layers, and ignores their own materials.
    for (const Place& place : solid)
        Draw(items[static_cast<std::size_t>(place.Item)], material);
}

void DrawList::Draw(const Item& item, Engine::Material& material)
{
    const std::shared_ptr<Shader>& named =
        material.Shader ? material.Shader : Graphics::Current().Shader(BuiltInShader::Lit);
    Shader& shader = named->StandIn ? *named->StandIn : *named;
    ShaderProgram& program = shader.ProgramFor(item.Kind);
    program.Use(item.Own, &material.Values);
    program.SetModel(*item.Model, item.ReceivesShadows);
    GlDevice::Find()->Use(shader.StateFor(item.Kind), item.IsMirrored);
    item.Geometry->Draw();
}

void DrawList::Record(GraphicsStateCollection& states, TextureFormat target) const
{
    for (const Item& item : items)
        if (const std::shared_ptr<Shader>& named = item.Material->Shader)
        {
            const std::shared_ptr<Shader>& shader = named->StandIn ? named->StandIn : named;
            states.Add({shader, item.Kind, target,
                        shader->ProgramFor(item.Kind).TexturesFrom(item.Own, &item.Material->Values)});
        }
}

int DrawList::Triangles() const
{
    int count = 0;
    // Geometry with several materials counts once for each of them, as it is drawn that often.
    for (const Item& item : items)
        count += item.Geometry->TriangleCount();
    return count;
}

} // namespace Engine
