#pragma once

#include "engine/data/Asset.h"
#include "engine/data/Marks.h"
#include "engine/render/shader/Shader.h"
#include "game/common/UsingEngine.h"

#include <memory>

namespace KV
{

/// The light that walls, ground and rooms of a level throw on each other. World units, seconds, and milliseconds of
/// work for budgets.
class VoxelGIConfig : public Asset
{
public:
    using Asset::Asset;

    bool IsEnabled = true;

    /// While a level is lit, everything that names the first shader is drawn by the second.
    std::shared_ptr<Shader> SourceShader, LitShader;

    float CellSize = 0.5f;        // a brick of 4 × 4 × 4 cells has one light
    Vec3 VolumePadding = Vec3(4); // around the level's content

    // What is worked out:
    int RaysPerCell = 16; // of each brick
    float MaxRayDistance = 16;
    int InitialBounces = 2;
    int FilterIterations = 2;
    float SunBounce = 1, SkyIntensity = 1;
    float OcclusionRadius = 1.5f;

    // How it is shown: see Lighting/Voxels.glsl.
    float Intensity = 1;
    float ColorBleed = 0.3f;
    float ShadowDarkening = 0.5f;
    float OcclusionStrength = 1, OcclusionContrast = 2, DirectOcclusion = 0;
    float IrradianceNormalOffset = 1, OcclusionNormalOffset = 0.25f;
    float EdgeFade = 2;

    // When and how fast:
    float PollInterval = 0.25f;
    float SettleDelay = 0.3f;                       // after the last change
    float UpdateMargin = 8;                         // changes that are nearer to each other are worked on as one
    float LoadingBudget = 25, BackgroundBudget = 2; // in each frame
    float ReadinessTimeout = 10;
    bool UseAllCoresWhileLoading = true;
    bool LogTimings = true;

    static void Mark(Marks<VoxelGIConfig>& marks);

private:
    BOOST_DESCRIBE_CLASS(VoxelGIConfig, (Asset),
                         (IsEnabled, SourceShader, LitShader, CellSize, VolumePadding, RaysPerCell, MaxRayDistance,
                          InitialBounces, FilterIterations, SunBounce, SkyIntensity, OcclusionRadius, Intensity,
                          ColorBleed, ShadowDarkening, OcclusionStrength, OcclusionContrast, DirectOcclusion,
                          IrradianceNormalOffset, OcclusionNormalOffset, EdgeFade, PollInterval, SettleDelay,
                          UpdateMargin, LoadingBudget, BackgroundBudget, ReadinessTimeout, UseAllCoresWhileLoading,
                          LogTimings),
                         (), ())
};

} // namespace KV
