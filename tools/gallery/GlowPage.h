/*
 * Draws chosen renderers into a quarter-size texture, blurs that through smaller ones and adds the
 * result to the picture. Two passes share the work: the first leaves its light and mask in a
 * record of the pass context and the second reads them there, so they have to run in that order.
 * The mask lets the second pass drop dark cells before a pixel of them is shaded. A page with a
 * wall and a bright cube behind it shows the picture with or without the effect.
 */
#pragma once

#include "engine/render/Passes.h"
#include "engine/render/particles/ParticleRenderer.h"
#include "engine/render/shader/Shader.h"
#include "tools/gallery/Stage.h"

namespace Gallery
{

/// Lets chosen renderers shine beyond their edges: draws them small, blurs that, and adds it to the picture where there
/// is any light.
class Glow final : public RenderFeature
{
public:
    static constexpr std::uint32_t Layer = 1 << 5;

    Glow() : material(std::make_shared<Material>("Glow", std::make_shared<Shader>("Glow", Text))) {}

    // These decide only whether the passes are added. What the source pass draws is chosen by
    // Layer, so a renderer that shall glow needs both.
    std::vector<Ref<Renderer>> Sources;
    int Passes = 0; // that have run

    void AddPasses(PassList& passes) override
    {
        const auto isSeen = [&](const Ref<Renderer>& source) {
            return source && source->IsActive() && source->HasContent() && passes.View().Sees(source->WorldBounds());
        };
        // Null, inactive, empty and unseen sources don't count. With none left no pass is added,
        // and Passes stands still.
        if (std::ranges::none_of(Sources, isSeen)) return;
        passes.Add("Glow source", PassPoint::BeforeTransparents, [this](PassContext& context) { DrawSource(context); });
        passes.Add("Glow", PassPoint::AfterTransparents, [this](PassContext& context) { Add(context); });
    }

private:
    struct Blurred
    {
        // For a picture of 1920 by 1080, Light has 240 by 135 pixels and Mask 60 by 33.
        std::shared_ptr<RenderTexture> Light, Mask;
    };

    void DrawSource(PassContext& context)
    {
        Passes++;
        const int width = std::max(1, context.Picture().Width() / 4),
                  height = std::max(1, context.Picture().Height() / 4);
        // Divisors count from the quarter-size picture. A side that would come out as 0 is held at
        // 1.
        const auto take = [&](int divisor, bool hasDepth = false) {
            return context.TakeTexture(std::max(1, width / divisor), std::max(1, height / divisor),
                                       TextureFormat::Rgba16F, hasDepth);
        };
        const std::shared_ptr<RenderTexture> source = take(1, true), half = take(2), quarter = take(4), light = take(2),
                                             mask = take(8);
        source->Clear({0, 0, 0, 0});
        // Brings in the scene's depth before the renderers are drawn, so that their parts behind
        // nearer things leave no light.
        context.Copy(context.Depth(), *source, *material, 0);
        context.DrawRenderers(Layer);
        context.Copy(source, *half, *material, 1);
        context.Copy(half, *quarter, *material, 1);
        context.Copy(quarter, *light, *material, 1);
        context.Copy(quarter, *mask, *material, 1);
        context.Record<Blurred>() = {light, mask};
    }

    void Add(PassContext& context)
    {
        Passes++;
        static const ShaderId light("_Light"), mask("_Mask"), grid("_Grid");
        const Blurred& blurred = context.Record<Blurred>();
        const Vec2 cells(IVec2(blurred.Mask->Width(), blurred.Mask->Height()));
        ShaderValues own;
        own.Set(light, blurred.Light);
        own.Set(mask, blurred.Mask);
        own.Set(grid, Vec4(cells.x, cells.y, 0, 0));
        // Six vertices for each cell of the mask: 60 by 33 cells make 11880. The shader works out
        // their places from the index and the grid.
        context.DrawVertices(ToInt32(cells.x * cells.y) * 6, *material, 2, &own);
    }

    // Pass 1 weighs the middle twice and four diagonal neighbours once, hence the division by 6.
    // Pass 2 makes two triangles for each mask cell: in a grid 60 wide, index 13 is cell 2, corner
    // 1, which lies at 3/60 across and -0.9 in clip space. A cell is lit if it or one of its eight
    // neighbours has light, as the wider Light texture can shine across a cell's edge. All corners
    // of a dark cell fall on one point outside the view, so it costs no pixels.
    static constexpr std::string_view Text = R"(
uniform sampler2D _Light;
uniform sampler2D _Mask;
uniform vec4 _Grid;

#pragma pass 0
#pragma depth write
vec4 Pixel(vec2 coordinates)
{
#ifndef VERTEX
    gl_FragDepth = texture(_Source, coordinates).r;
#endif
    return vec4(0.0);
}

#pragma pass 1
vec4 Pixel(vec2 coordinates)
{
    vec2 pixel = 1.0 / vec2(textureSize(_Source, 0));
    vec4 sum = texture(_Source, coordinates) * 2.0;
    for (int i = 0; i < 4; i++)
        sum += texture(_Source, coordinates + pixel * vec2(i < 2 ? -1.0 : 1.0, (i & 1) == 0 ? -1.0 : 1.0));
    return sum / 6.0;
}

#pragma pass 2
#pragma blend add
#pragma vertices
void Vertex(int index, out vec4 position, out vec2 coordinates)
{
    int cell = index / 6, corner = index - cell * 6;
    ivec2 place = ivec2(cell - cell / int(_Grid.x) * int(_Grid.x), cell / int(_Grid.x));
    bool isLit = false;
    for (int i = 0; i < 9; i++)
    {
        ivec2 near = clamp(place + ivec2(i - i / 3 * 3 - 1, i / 3 - 1), ivec2(0), ivec2(_Grid.xy) - 1);
        isLit = isLit || dot(texelFetch(_Mask, near, 0).rgb, vec3(1.0)) > 0.0;
    }
    ivec2 edge = ivec2(corner == 1 || corner == 2 || corner == 4 ? 1 : 0, corner == 2 || corner > 3 ? 1 : 0);
    coordinates = vec2(place + edge) / _Grid.xy;
    position = isLit ? vec4(coordinates * 2.0 - 1.0, 0.0, 1.0) : vec4(2.0, 2.0, 2.0, 1.0);
}

vec4 Pixel(vec2 coordinates)
{
    return vec4(texture(_Light, coordinates).rgb, 1.0);
}
)";

    std::shared_ptr<Material> material;
};

/// A burning ball beside a wall, half hidden by it.
class GlowPage
{
public:
    GlowPage()
    {
        stage.AddMesh("Wall", MakeBoxes("Wall", {{{-4, -4, 0}, {4, 8, 1}, Plain({60, 70, 90})}}));
        // Seen from x = 0, the wall's edge at x = 0 hides the cube from -0.8 to 0 and leaves the
        // rest, up to 1.2, in view.
        ball = &stage.AddMesh("Ball", MakeBoxes("Ball", {{{-1, -1, -1}, {2, 2, 2}, Plain({255, 170, 60})}}),
                              {0.2f, 0, 2.5f});
        MeshRenderer& renderer = *ball->Get<MeshRenderer>();
        renderer.Materials = {Graphics::Current().Plain(BuiltInShader::Unlit)};
        // Adds to the layers it already has, so the cube keeps its place in the ordinary picture.
        renderer.Settings.RenderingLayers |= Glow::Layer;
        glow->Sources = {renderer};
        stage.camera.Background = Color{0.02f, 0.02f, 0.05f};
        stage.LookAt({0, 0, -14}, {});
    }

    Picture Draw(bool withGlow = true)
    {
        // The list belongs to the shared settings. Emptying it first keeps a second call from
        // adding the glow twice.
        Graphics::Current().Settings->Features.clear();
        if (withGlow) Graphics::Current().Settings->Features.push_back(glow);
        return stage.Draw();
    }

    Stage stage;
    std::shared_ptr<Glow> glow = std::make_shared<Glow>();
    SceneObject* ball;
};

} // namespace Gallery
