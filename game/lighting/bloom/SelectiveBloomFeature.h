#pragma once

#include "engine/render/RenderFeature.h"
#include "engine/render/shader/Shader.h"
#include "game/common/UsingEngine.h"

#include <boost/describe/enum.hpp>
#include <memory>

namespace Engine
{
class Material;
class PassContext;
} // namespace Engine

namespace KV
{

/// How much smaller than the picture the glowing things are drawn.
enum class SelectiveBloomSourceResolution
{
    Quarter = 4,
    Eighth = 8 // about four times cheaper, and softer
};
BOOST_DESCRIBE_ENUM(SelectiveBloomSourceResolution, Quarter, Eighth)

/// A glow around what lies below a SelectiveBloomSource, and around nothing else. It costs nothing in pictures without
/// any.
///
/// The sources are drawn once more in a small picture, which is blurred down and up again and added to the large one:
/// there only where it holds any light. Lighting/Bloom.shader has the numbered passes for that.
class SelectiveBloomFeature final : public RenderFeature
{
public:
    using RenderFeature::RenderFeature;

    std::shared_ptr<Engine::Shader> Shader;
    float Intensity = 1;
    float Scatter = 0.7f;  // 0 keeps the glow tight around the source, 1 spreads it wide
    float Threshold = 0;   // only what is brighter glows, in linear light
    float SourceClamp = 2; // the brightest light that counts: particles on top of each other are far above 1
    int BlurLevels = 3;    // each doubles the radius
    SelectiveBloomSourceResolution SourceResolution = SelectiveBloomSourceResolution::Quarter;

    /// The developers' switch, for all features of this run.
    static bool IsEnabled();
    static void SetEnabled(bool value);

    void AddPasses(PassList& passes) override;

private:
    int EffectiveBlurLevels() const;
    void DrawSources(PassContext& context);
    void Composite(PassContext& context) const;

    std::shared_ptr<Material> material;

    BOOST_DESCRIBE_CLASS(SelectiveBloomFeature, (RenderFeature),
                         (Shader, Intensity, Scatter, Threshold, SourceClamp, BlurLevels, SourceResolution), (), ())
};

} // namespace KV
