#pragma once

#include <boost/describe/class.hpp>
#include <cstdint>

namespace Engine
{

/// How a renderer takes part in the picture, apart from its shape and materials.
struct RendererSettings
{
    bool CastsShadows = true;
    bool ReceivesShadows = true;

    /// Bits of the rendering layers, by which passes choose what to draw. PipelineSettings gives them names.
    std::uint32_t RenderingLayers = 1;

    /// Transparent things are drawn by sorting layer, then by order, then from far to near.
    int SortingLayer = 0;
    int SortingOrder = 0;

    bool operator==(const RendererSettings&) const = default;
    BOOST_DESCRIBE_CLASS(RendererSettings, (),
                         (CastsShadows, ReceivesShadows, RenderingLayers, SortingLayer, SortingOrder), (), ())
};

} // namespace Engine
