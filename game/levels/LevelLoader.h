#pragma once

#include "engine/core/Event.h"
#include "engine/inject/Scope.h"
#include "engine/scene/Scene.h"
#include "game/core/startup/EntryPointLoadRunner.h"
#include "game/effects/VoxelParticlePool.h"
#include "game/levels/ILevelSetupProvider.h"

namespace KV
{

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
    LevelLoader(Scope& scope, VoxelParticlePool& debris);

    const Scene& GetScene() const override { return scene; }

    /// False when it couldn't, or when another load is running; the log says why, and nothing half loaded remains.
    Task<bool> TryLoadLevelAsync(ResolvedLevelSetup setup, Progress progress = {});

    bool IsLoading() const { return isLoading; }

    /// True when the level of this moment is gone. One that is still being loaded ends, too.
    Task<bool> TryUnloadCurrentLevelAsync();

private:
    static constexpr double WaitLevelInitTime = 0.3; // seconds in which a new level settles
    static constexpr float UnloadedProgress = 0.1f, SceneLoadedProgress = 0.8f;

    Task<bool> LoadAsync(ResolvedLevelSetup setup, Progress progress);
    Task<bool> LoadSceneAsync(std::string name, Progress progress);
    Task<> UnloadAsync();

    Scope& currentScope;
    VoxelParticlePool& debris;
    Scene mainScene;
    Scene scene;
    bool isLoading = false;
};

} // namespace KV
