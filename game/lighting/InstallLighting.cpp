/*
 * Registers the lighting types and sets up the lighting services of the run. InstallLighting makes
 * the game's pipeline current, then loads the configs and adds the services for graphics warmup,
 * voxel light and camera culling to the container. RegisterLightingTypes is a separate step and
 * covers the config types that are loaded here, apart from the pipeline's own.
 */
#include "game/lighting/InstallLighting.h"

#include "engine/data/Assets.h"
#include "engine/render/PipelineSettings.h"
#include "game/lighting/bloom/SelectiveBloomFeature.h"
#include "game/lighting/bloom/SelectiveBloomSource.h"
#include "game/lighting/cameras/CameraCullingSystem.h"
#include "game/lighting/cameras/CameraRenderTextureTarget.h"
#include "game/lighting/cameras/CameraShadowParametersOverride.h"
#include "game/lighting/cameras/FrameholdCameraDrawDistanceController.h"
#include "game/lighting/cameras/OverrideCameraFarClipDistanceBehaviour.h"
#include "game/lighting/voxels/RemoteVoxelGIConfigLoader.h"
#include "game/lighting/voxels/VoxelGILevelFeature.h"
#include "game/lighting/warmup/GraphicsStateWarmup.h"

namespace KV
{

void RegisterLightingTypes(TypeRegistry& types)
{
    types.Add<CameraCullingConfig>();
    types.Add<CameraRenderTextureTarget>();
    types.Add<CameraShadowParametersOverride>();
    types.Add<FrameholdCameraDrawDistanceController>();
    types.Add<OverrideCameraFarClipDistanceBehaviour>();
    types.Add<GraphicsStateWarmupConfig>();
    types.Add<SelectiveBloomFeature>();
    types.Add<SelectiveBloomSource>();
    types.Add<VoxelGIConfig>();
}

void UseGamePipeline()
{
    // Set globally rather than in the container: the bloom feature reads its rendering layer from
    // PipelineSettings::Current().
    PipelineSettings::SetCurrent(Assets::Current().Load<PipelineSettings>("Configs/Pipeline"));
}

void InstallLighting(Builder& root)
{
    UseGamePipeline();
    root.Add<GraphicsStateWarmup>()
        .With(Assets::Current().Load<GraphicsStateWarmupConfig>("Configs/GraphicsStateWarmup"))
        .As<IGameEntryPointLoadable>();
    root.Add<GraphicsStateWarmupBarrier>().As<IGameEntryPointLoadable>();
    // Loaded once and handed to both the container and the level feature, so that they share one
    // object and not two whose values could differ.
    const auto light = Assets::Current().Load<VoxelGIConfig>("Configs/VoxelGI");
    root.Use(light);
    root.Add<RemoteVoxelGIConfigLoader>().As<IGameEntryPointLoadable>();
    root.Add<VoxelGILevelFeature>().With(light).As<ILevelLoadFeature>();
    root.Add<CameraCullingSystem>().With(Assets::Current().Load<CameraCullingConfig>("Configs/CameraCulling"));
}

} // namespace KV
