/*
 * Makes chosen objects glow: it draws them into a smaller texture, blurs that and lays the light
 * over the picture. For each picture AddPasses decides whether there is anything to do and adds
 * two passes. DrawSources runs before the transparents and leaves the blurred light and a mask in
 * the context's FrameData, where Composite finds them after the transparents. The on/off switch is
 * shared through the Application, not kept per feature.
 */
#include "game/lighting/bloom/SelectiveBloomFeature.h"

#include "engine/host/Application.h"
#include "engine/render/Material.h"
#include "engine/render/Passes.h"
#include "engine/render/PipelineSettings.h"
#include "engine/render/camera/Camera.h"
#include "game/lighting/bloom/SelectiveBloomSource.h"

#include <algorithm>

namespace KV
{

namespace
{

/// The numbered passes of the shader.
enum ShaderPass
{
    // Used as pass indices from 0 to 4, so the order must match the passes in the shader.
    DepthPass,
    FirstDownsamplePass,
    DownsamplePass,
    UpsamplePass,
    CompositePass
};

struct Switch
{
    bool IsOn = true;
};

/// What the first pass of a picture leaves for the second.
struct FrameData
{
    std::shared_ptr<RenderTexture> Bloom, Mask; // the mask is coarse: it tells where there is any light at all
};

void TellScreenSize(Vec2 size)
{
    static const ShaderId screen("_ScreenParams"), scaled("_ScaledScreenParams"), screenSize("_ScreenSize");
    const Vec4 params(size.x, size.y, 1 + 1 / size.x, 1 + 1 / size.y);
    Shader::SetGlobal(screen, params);
    Shader::SetGlobal(scaled, params);
    Shader::SetGlobal(screenSize, Vec4(size.x, size.y, 1 / size.x, 1 / size.y));
}

TextureFormat BlurFormat()
{
    return Supports(TextureFormat::Rgb11F, TextureUse::Blend) ? TextureFormat::Rgb11F : TextureFormat::Color;
}

} // namespace

bool SelectiveBloomFeature::IsEnabled()
{
    return Application::Current().Shared<Switch>().IsOn;
}

void SelectiveBloomFeature::SetEnabled(bool value)
{
    Application::Current().Shared<Switch>().IsOn = value;
}

void SelectiveBloomFeature::AddPasses(PassList& passes)
{
    if (!IsEnabled() || !Shader || passes.Camera().Kind != CameraKind::Game) return;
    if (!SelectiveBloomSource::HasActiveSources() || !SelectiveBloomSource::IsAnyVisible(passes.View())) return;
    if (!material || material->Shader != Shader) material = std::make_shared<Material>("Bloom", Shader);
    static const ShaderId scatter("_SelectiveBloomScatter"), threshold("_SelectiveBloomThreshold"),
        clamp("_SelectiveBloomSourceClamp");
    material->Values.Set(scatter, Scatter);
    material->Values.Set(threshold, Threshold);
    material->Values.Set(clamp, SourceClamp);
    passes.Add("Selective Bloom Source", PassPoint::BeforeTransparents,
               [this](PassContext& context) { DrawSources(context); });
    passes.Add("Selective Bloom Composite", PassPoint::AfterTransparents,
               [this](PassContext& context) { Composite(context); });
}

int SelectiveBloomFeature::EffectiveBlurLevels() const
{
    // With BlurLevels 5 an eighth-size source gets 4. The clamp comes last and leaves at least 1,
    // which DrawSources needs, as it reads down.back().
    const int smaller = SourceResolution == SelectiveBloomSourceResolution::Eighth ? 1 : 0;
    return std::clamp(BlurLevels - smaller, 1, 5);
}

void SelectiveBloomFeature::DrawSources(PassContext& context)
{
    const IVec2 full(context.Picture().Width(), context.Picture().Height());
    const IVec2 size = Max(IVec2(1), full / static_cast<int>(SourceResolution));
    const std::shared_ptr<RenderTexture> source = context.TakeTexture(size.x, size.y, context.Picture().Format(), true);
    source->Clear({0, 0, 0, 0});
    // The scene's depth goes in before the sources, so that those behind nearer things can be
    // hidden.
    context.Copy(context.Depth(), *source, *material, DepthPass);
    // Shaders that use the screen size must see the small one while they draw here. These are
    // globals, so the full size has to be put back before later passes.
    TellScreenSize(Vec2(size));
    context.DrawRenderers(PipelineSettings::Current().RenderingLayer(SelectiveBloomSource::RenderingLayerName));
    TellScreenSize(Vec2(full));

    const int levels = EffectiveBlurLevels();
    const auto take = [&](int level) {
        // From a 480 by 270 source, level 0 is 240 by 135 and level 1 is 120 by 67; tiny sources
        // stop at 1 pixel.
        const IVec2 half = Max(IVec2(1), IVec2(size.x >> (level + 1), size.y >> (level + 1)));
        return context.TakeTexture(half.x, half.y, BlurFormat());
    };
    std::vector<std::shared_ptr<RenderTexture>> down;
    for (int level = 0; level < levels; level++)
    {
        down.push_back(take(level));
        if (level == 0)
            context.Copy(source, *down[0], *material, FirstDownsamplePass);
        else
            context.Copy(down[level - 1], *down[level], *material, DownsamplePass);
    }
    // One halving beyond the last blur level: with 5 levels the same source gives a mask of 7 by
    // 4.
    const std::shared_ptr<RenderTexture> mask = take(levels);
    context.Copy(down.back(), *mask, *material, DownsamplePass);

    static const ShaderId high("_SelectiveBloomHighTexture");
    std::shared_ptr<RenderTexture> bloom = down.back();
    // Starts one above the smallest, which is already in bloom: 3 down to 0 with 5 levels. With a
    // single level nothing runs and down[0] is the result.
    for (int level = levels - 2; level >= 0; level--)
    {
        // A new texture, as down[level] is read in the same pass and can't be the target too.
        const std::shared_ptr<RenderTexture> up = take(level);
        // Engine:: is needed because the feature's own member Shader hides the class.
        Engine::Shader::SetGlobal(high, down[level]);
        context.Copy(bloom, *up, *material, UpsamplePass);
        bloom = up;
    }
    context.Record<FrameData>() = {bloom, mask};
}

/// A quad for each point of the mask, and only those near light cover anything.
void SelectiveBloomFeature::Composite(PassContext& context) const
{
    static const ShaderId bloom("_SelectiveBloomTexture"), mask("_SelectiveBloomMask"),
        params("_SelectiveBloomCompositeParams");
    const FrameData& data = context.Record<FrameData>();
    if (!data.Mask) return; // the sources couldn't be drawn
    const IVec2 grid(data.Mask->Width(), data.Mask->Height());
    ShaderValues own;
    own.Set(bloom, data.Bloom);
    own.Set(mask, data.Mask);
    own.Set(params, Vec4(static_cast<float>(grid.x), static_cast<float>(grid.y), Intensity, 0));
    // Two triangles for each point and no mesh: a mask of 7 by 4 makes 28 quads, so 168 vertices.
    context.DrawVertices(grid.x * grid.y * 6, *material, CompositePass, &own);
}

} // namespace KV
