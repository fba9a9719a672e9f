#pragma once

#include "engine/async/Cancellation.h"
#include "game/lighting/voxels/VoxelGIConfig.h"
#include "game/lighting/voxels/VoxelGIPacer.h"
#include "game/lighting/voxels/VoxelGISceneTracker.h"
#include "game/lighting/voxels/VoxelGIVolume.h"

namespace KV
{

/// Lights one level: all of it behind the load screen, then again what has changed, beside the frame. An update gives
/// the same light as a fresh build would.
class VoxelGIRuntime : public Living
{
public:
    VoxelGIRuntime(std::shared_ptr<VoxelGIConfig> config, Scene scene, std::function<bool()> isSceneHidden);
    ~VoxelGIRuntime() override;

    /// False when there is nothing to light, or when it was disposed meanwhile.
    Task<bool> BuildAsync(Progress progress);

    /// From now on it follows what happens in the level. While `IsPaused`, changes gather.
    void StartUpdates();

    /// Lets go of everything; shaders show the plain ambient light again.
    void Dispose();

    bool IsPaused = false;

    /// For tests and tools: null until the build has begun.
    const std::shared_ptr<VoxelGIVolume>& Volume() const { return volume; }

private:
    bool TryCreateVolume();
    Task<> UpdateLoopAsync(Token token);
    Task<bool> UpdateAsync(Token token);

    /// Works out everything that depends on these cells, which fill whole bricks.
    Task<bool> SolveAsync(std::vector<VoxelGIRegion> regions, float budget, Progress progress, Token token);
    void AddShapeSteps(std::vector<VoxelGIStep>& steps, const VoxelGIRegion& region);
    void AddLightSteps(std::vector<VoxelGIStep>& steps, const std::vector<VoxelGIRegion>& regions) const;
    std::vector<VoxelGIRegion> MergeRegions(const std::vector<Box>& boxes) const;
    void RestoreWorkers();

    const std::shared_ptr<VoxelGIConfig> config;
    const Scene scene;
    const std::function<bool()> isSceneHidden;
    VoxelGISceneTracker tracker;
    std::shared_ptr<VoxelGIPacer> pacer = std::make_shared<VoxelGIPacer>();
    std::shared_ptr<VoxelGIVolume> volume;
    CancellationSource lifetime;
    int restoredWorkers = -1; // none to restore
    bool isDisposed = false;
};

} // namespace KV
