#pragma once

#include "engine/data/Asset.h"
#include "engine/render/RenderFeature.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Engine
{

/// How pictures are made, for all cameras.
class PipelineSettings : public Asset
{
public:
    using Asset::Asset;

    /// The size of the world's picture against that of the window. Controls always have the full size.
    float RenderScale = 1;

    bool HasSunShadows = true;

    /// From the camera; 0 means no shadows.
    float ShadowDistance = 150;

    /// The part of that distance over which they fade.
    float ShadowBorder = 0.1f;
    int ShadowCascadeCount = 1; // stored only

    std::vector<std::shared_ptr<RenderFeature>> Features;

    /// Names of the rendering layers, lowest bit first.
    std::vector<std::string> RenderingLayers{"Default"};

    /// The bit of a rendering layer; 0 when none is called so.
    std::uint32_t RenderingLayer(std::string_view name) const;

    /// Those in use. They may be replaced and changed at any time.
    static PipelineSettings& Current();
    static void SetCurrent(std::shared_ptr<PipelineSettings> settings);

private:
    BOOST_DESCRIBE_CLASS(PipelineSettings, (Asset),
                         (RenderScale, HasSunShadows, ShadowDistance, ShadowBorder, ShadowCascadeCount, Features,
                          RenderingLayers),
                         (), ())
};

} // namespace Engine
