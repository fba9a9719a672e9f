#pragma once

#include "engine/core/Event.h"
#include "engine/inject/All.h"
#include "engine/inject/Scope.h"
#include "engine/scene/Scene.h"
#include "game/common/AsyncOperationLocker.h"
#include "game/effects/VoxelParticlePool.h"
#include "game/levels/ILevelLoadFeature.h"
#include "game/levels/ResolvedLevelSetup.h"

namespace KV
{

class LevelEntryPoint;

/// Knows the scene of the level that is there.
class ILevelSceneProvider
{
public:
    virtual ~ILevelSceneProvider() = default;

    /// Not valid while there is no level.
    virtual const Scene& GetScene() const = 0;

    /// Just before the level's scene is unloaded.
    Event<Scene> SceneUnloading;
};

/// Puts a new level in the place of the present one. At most one is there at a time.
class LevelLoader : public Living, public ILevelSceneProvider
{
public:
    LevelLoader(Scope& scope, All<ILevelLoadFeature> features, VoxelParticlePool& debris);

    const Scene& GetScene() const override { return scene; }

    /// How the level is played that is there or being loaded.
    const std::optional<LevelModeType>& ModeType() const { return modeType; }

    /// False when it couldn't, or when another load is running; the log says why, and nothing half loaded remains.
    Task<bool> TryLoadLevelAsync(ResolvedLevelSetup setup, Progress progress = {});

    bool IsLoading() const { return isLoading; }

    /// True when the level of this moment is gone. One that is still being loaded ends, too.
    Task<bool> TryUnloadCurrentLevelAsync();

    /// Until the subscription ends, a battle that starts by itself waits, as it does while a level is loaded.
    Subscription HoldStart();

private:
    static constexpr double WaitLevelInitTime = 0.3; // seconds in which a new level settles
    static constexpr float UnloadedProgress = 0.1f, SceneLoadedProgress = 0.8f;

    Task<bool> LoadAsync(ResolvedLevelSetup setup, Progress progress);
    Task<bool> LoadSceneAsync(ResolvedLevelSetup setup, Progress progress);
    Task<> LoadFeaturesAsync(Progress progress);
    Task<> UnloadAsync();

    Scope& currentScope;
    All<ILevelLoadFeature> features;
    VoxelParticlePool& debris;
    Scene mainScene;
    Scene scene;
    std::optional<LevelModeType> modeType;
    Ref<LevelEntryPoint> entryPoint;
    AsyncOperationLocker loadingLocker;
    bool isLoading = false;
};

} // namespace KV
