/*
 * Owns the voxel light of one level scene at a time. Loading releases the previous runtime, builds
 * a new one and starts its updates if the build succeeds; unloading the scene or disposing the
 * feature releases it. Visibility and debug view are remembered here and outlast a runtime.
 */
#include "game/lighting/voxels/VoxelGILevelFeature.h"

#include "engine/async/Combine.h"
#include "engine/core/Log.h"
#include "engine/host/Application.h"
#include "engine/scene/Scenes.h"
#include "game/core/scenes/ScenesManager.h"

namespace KV
{

VoxelGILevelFeature::VoxelGILevelFeature(std::shared_ptr<VoxelGIConfig> config, const ScenesManager& scenesManager)
    : config(std::move(config)), scenesManager(scenesManager),
      unloading(Scenes::Current().Unloaded.Subscribe([this](const Scene& unloaded) {
          if (unloaded == scene) ReleaseRuntime();
      }))
{}

Task<> VoxelGILevelFeature::LoadAsync(Scene levelScene, Progress progress)
{
    // Comes before the checks, so that a level without this light doesn't keep the last one's.
    ReleaseRuntime();
    scene = levelScene;
    if (!config->IsEnabled || !levelScene.IsValid() || !Application::Current().Display().CanDraw()) co_return;
    VoxelGIVolume::SetDebug(!isVisible, debugView);
    const auto isHidden = [this, levelScene] { return !scenesManager.IsSceneActive(levelScene); };
    const auto built = std::make_shared<VoxelGIRuntime>(config, levelScene, isHidden);
    // Stored before the wait, so that an unload or another load can release it during the build;
    // the local pointer keeps the object alive until then.
    runtime = built;
    built->IsPaused = !isVisible;
    const Outcome<bool> outcome = co_await Settle(built->BuildAsync(std::move(progress)));
    if (outcome.IsFailed()) Log::Exception(outcome.Failure());
    // Whoever replaced or released the runtime has disposed this one already, and the present one
    // belongs to another load.
    if (runtime != built) co_return; // it was released meanwhile
    if (outcome.HasValue() && outcome.Value())
        built->StartUpdates();
    else
        ReleaseRuntime();
}

void VoxelGILevelFeature::ReleaseRuntime()
{
    // The member is emptied before Dispose runs, so a repeated call finds nothing to release.
    if (const std::shared_ptr<VoxelGIRuntime> released = std::exchange(runtime, nullptr)) released->Dispose();
}

void VoxelGILevelFeature::SetVisible(bool value)
{
    isVisible = value;
    VoxelGIVolume::SetDebug(!isVisible, debugView);
    if (runtime) runtime->IsPaused = !isVisible;
}

void VoxelGILevelFeature::SetDebugView(VoxelGIDebugView value)
{
    debugView = value;
    VoxelGIVolume::SetDebug(!isVisible, debugView);
}

void VoxelGILevelFeature::Dispose()
{
    unloading.Reset();
    ReleaseRuntime();
}

} // namespace KV
