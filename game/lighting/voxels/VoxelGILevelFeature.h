#pragma once

#include "engine/inject/Roles.h"
#include "game/levels/ILevelLoadFeature.h"
#include "game/lighting/voxels/VoxelGIRuntime.h"

namespace KV
{

class ScenesManager;

/// Lights each level while it loads, and as long as it stands. A level can do without: what fails is logged, and it is
/// played in plain ambient light.
class VoxelGILevelFeature : public Living, public ILevelLoadFeature, public IDisposable
{
public:
    VoxelGILevelFeature(std::shared_ptr<VoxelGIConfig> config, const ScenesManager& scenesManager);

    Task<> LoadAsync(Scene levelScene, Progress progress) override;

    // Switches for developers.
    bool IsVisible() const { return isVisible; }

    void SetVisible(bool value);

    VoxelGIDebugView DebugView() const { return debugView; }

    void SetDebugView(VoxelGIDebugView value);

    void Dispose() override;

private:
    void ReleaseRuntime();

    const std::shared_ptr<VoxelGIConfig> config;
    const ScenesManager& scenesManager;
    std::shared_ptr<VoxelGIRuntime> runtime;
    Scene scene;
    bool isVisible = true;
    VoxelGIDebugView debugView = VoxelGIDebugView::Lit;
    Subscription unloading;
};

} // namespace KV
