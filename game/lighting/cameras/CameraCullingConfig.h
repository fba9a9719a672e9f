#pragma once

#include "engine/data/Asset.h"
#include "engine/data/Marks.h"
#include "engine/scene/LayerMask.h"
#include "game/common/UsingEngine.h"

#include <vector>

namespace KV
{

struct LayerCullingData
{
    LayerMask Layers = LayerMask::None();
    float Distance = 0; // 0: as far as everything else

    BOOST_DESCRIBE_CLASS(LayerCullingData, (), (Layers, Distance), (), ())
};

/// How far the player sees.
class CameraCullingConfig : public Asset
{
public:
    using Asset::Asset;

    float FarClipBias = 1; // times what the camera or the scene says
    float MaxFarClipDistance = 5000;
    bool UseCullingLayers = false;
    std::vector<LayerCullingData> Layers; // a later entry for the same layer wins

    static void Mark(Marks<CameraCullingConfig>& marks)
    {
        marks[&CameraCullingConfig::FarClipBias].AtLeast(0.01);
        marks[&CameraCullingConfig::MaxFarClipDistance].AtLeast(1);
    }

private:
    BOOST_DESCRIBE_CLASS(CameraCullingConfig, (Asset), (FarClipBias, MaxFarClipDistance, UseCullingLayers, Layers), (),
                         ())
};

} // namespace KV
